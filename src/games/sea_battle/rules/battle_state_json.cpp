/*
 * Builds a BattleState from the JSON answer to a game request. BattleState::fromJson finds the
 * game object in the answer, reads its plain fields, and hands the players, shots, sector origins
 * and the user's own fleet to the helpers above it. These accept several spellings of the same
 * data: other keys, a value in the answer or in the game, a list or an object, JSON packed into a
 * text. Sizes and coordinates go through within(), so a value beyond the limits ends the whole
 * reading with a JsonError instead of giving a half-filled state.
 */
#include "battle_state.h"

#include "services/games/game_answer.h"
#include "utils/json.h"

#include <QJsonDocument>

namespace {

using Keys = std::initializer_list<const char *>;

// What is beyond these is no game, and could only stall the window.
constexpr qsizetype mostPlayers = 4;
constexpr int longestSide = 50;                 // of a board: four sectors in a row with water between them
constexpr qsizetype mostShots = longestSide * longestSide;

// Null counts as missing throughout, so a key sent with null gives the default and not an error.
bool isAbsent(const QJsonValue &value)
{
    return value.isUndefined() || value.isNull();
}

// Under the first key that has a value, which must then be a number.
std::optional<qint64> numberAt(const QJsonObject &json, Keys keys)
{
    // Three outcomes: a number is returned, a missing value gives nullopt, and anything else
    // throws. The message names the first key, even if the value stood under a later one.
    const QJsonValue value = json::firstOf(json, keys);
    const auto number = gameAnswer::number(value);
    if (!number && !isAbsent(value))
        throw JsonError(QStringLiteral("\"%1\" is no number").arg(QLatin1String(*keys.begin())));
    return number;
}

// Both ends are allowed. The comparison is made in 64 bits, before the narrowing: 4294967297 would
// otherwise turn into 1 and pass.
int within(qint64 least, qint64 number, qint64 most)
{
    if (number < least || number > most)
        throw JsonError(QStringLiteral("No sea battle has %1 there").arg(number));
    return int(number);
}

std::optional<int> sideAt(const QJsonObject &json, const char *key)
{
    // A missing side stays nullopt, so that BoardGeometry::forPlayers can choose its own default.
    const std::optional<qint64> side = numberAt(json, {key});
    return side ? std::optional(within(sectorSide, *side, longestSide)) : std::nullopt;
}

qint64 requiredAt(const QJsonObject &json, const char *key)
{
    // Called for its check alone; the number itself is read by the next line.
    json::requiredNumber(json, key);
    return numberAt(json, {key}).value_or(0);
}

QPoint requiredCell(const QJsonObject &json)
{
    // The bounds are those of the longest board, 0 to 49, because the size of this one isn't known
    // here.
    return {within(0, requiredAt(json, "x"), longestSide - 1), within(0, requiredAt(json, "y"), longestSide - 1)};
}

QJsonArray atMost(qsizetype most, const QJsonArray &list)
{
    // A list that is too long throws; it isn't cut, which would silently drop shots or ships.
    within(0, list.size(), most);
    return list;
}

QJsonArray listAt(const QJsonObject &json, const char *key)
{
    // A missing list reads as an empty one, but a value of another type is an error.
    const QJsonValue value = json[QLatin1String(key)];
    if (!value.isArray() && !isAbsent(value))
        throw JsonError(QStringLiteral("\"%1\" is no list").arg(QLatin1String(key)));
    return value.toArray();
}

// The first key that has a value, in either object.
QJsonValue firstIn(const QJsonObject &one, const QJsonObject &other, Keys keys)
{
    // The order of the keys outranks that of the objects: the first key in `other` wins over the
    // second key in `one`.
    for (const char *key : keys) {
        if (json::has(one, key) || json::has(other, key))
            return (json::has(one, key) ? one : other)[QLatin1String(key)];
    }
    return QJsonValue::Undefined;
}

// Undefined for a text that holds no JSON.
QJsonValue decoded(const QString &text)
{
    // The brackets let a bare value parse as well as an object or a list. Exactly one element must
    // come out: an empty text gives none and "1,2" gives two, and both end as Undefined.
    const QJsonArray list = QJsonDocument::fromJson('[' + text.toUtf8() + ']').array();
    return list.size() == 1 ? list.first() : QJsonValue::Undefined;
}

// Sector numbers by user.
QHash<qint64, int> sectorTable(const QJsonValue &sectors)
{
    QHash<qint64, int> table;
    // Pairs come in either direction, and the small numbers 0 to 3 tell which side is the sector.
    // {"17": 2} puts user 17 in sector 2, and {"0": 17} puts user 17 in sector 0. If both sides
    // are that small, the key is taken as the sector.
    const auto isSector = [](qint64 number) { return number >= 0 && number <= 3; };
    const QJsonObject pairs = sectors.toObject();
    for (auto pair = pairs.begin(); pair != pairs.end(); ++pair) {
        const auto key = json::looseInt(pair.key()), value = json::looseInt(pair.value());
        if (key && value && isSector(*value) && !isSector(*key))
            table.insert(*key, int(*value));
        else if (key && value)
            table.insert(*value, int(*key));
    }
    // Qt converts a value of the wrong kind to an empty container, so at most one of the two loops
    // has anything to do.
    const QJsonArray list = sectors.toArray();
    for (int place = 0; place < list.size(); ++place) {
        const QJsonValue entry = list[place];
        const auto user = gameAnswer::number(entry["user_id"]);
        const auto sector = gameAnswer::number(json::firstOf(entry.toObject(), {"quadrant", "sector", "index"}));
        // A plain number is a user whose sector is the place in the list: [17, 25] gives 17 sector
        // 0 and 25 sector 1. Entries that can't be read are skipped but still use up their place.
        if (const auto plain = gameAnswer::number(entry))
            table.insert(*plain, place);
        else if (user && sector)
            table.insert(*user, int(*sector));
    }
    return table;
}

QList<BattlePlayer> playersOf(const QJsonObject &game)
{
    QList<BattlePlayer> players = json::allRecords<BattlePlayer>(atMost(mostPlayers, listAt(game, "players")));
    // Stable, so that players with equal join orders, such as the default 0, stay as they were
    // sent.
    std::ranges::stable_sort(players, {}, &BattlePlayer::joinOrder);
    const QHash<qint64, int> sectors = sectorTable(game["sectors"]);
    for (BattlePlayer &player : players) {
        // The player's own record wins and the table only fills gaps. The test is for a missing
        // value, so sector 0 counts as given.
        if (!player.quadrant && sectors.contains(player.userId))
            player.quadrant = sectors[player.userId];
    }
    return players;
}

QJsonValue placementAmongPlayers(const QJsonObject &game)
{
    for (const QJsonObject &player : json::objects(game["players"].toArray())) {
        const QJsonValue found = json::firstOf(player, {"placement", "placement_json", "ships", "my_placement"});
        // An object with "ships" is complete as it is. Any other value is taken for the ships
        // themselves and wrapped together with that player's quadrant, so that placementOf sees
        // one shape.
        if (found.toObject().contains(u"ships"))
            return found;
        if (!isAbsent(found))
            return QJsonObject{{"ships", found}, {"quadrant", player["quadrant"]}};
    }
    return QJsonValue::Undefined;
}

// The user's fleet: a list of ships, or an object that holds one.
QJsonValue placementOf(const QJsonObject &answer, const QJsonObject &game)
{
    QJsonValue record = firstIn(answer, game, {"my_board", "me", "my_placement", "placement", "my_ships", "your_ships"});
    if (isAbsent(record))
        record = placementAmongPlayers(game);
    // Text can occur at two levels: the whole record here, and its "ships" below.
    if (record.isString())
        record = decoded(record.toString());
    // For an ordinary list toString() is empty, decoded() then gives Undefined, and the record
    // goes back unchanged.
    const QJsonValue ships = decoded(record["ships"].toString());
    if (ships.isUndefined())
        return record;
    // Only "ships" is replaced; readPlacement still needs the quadrant and the neutral ship beside
    // it.
    QJsonObject copy = record.toObject();
    copy["ships"] = ships;
    return copy;
}

PlacedShip shipOf(const QJsonObject &json, Keys lengthKeys, int usualLength)
{
    const QPoint end = requiredCell(json);
    const qint64 length = numberAt(json, lengthKeys).value_or(usualLength);
    // The longest ship comes first in fleetLengths, so the length must be 1 to 4.
    return {end.x(), end.y(), within(1, length, fleetLengths.first()), json::isTrue(json["horizontal"], true)};
}

void readPlacement(BattleState &state, const QJsonObject &answer, const QJsonObject &game)
{
    const QJsonValue placement = placementOf(answer, game);
    const QJsonObject record = placement.toObject();
    const QJsonArray ships = placement.isArray() ? placement.toArray() : listAt(record, "ships");
    // Seven ships and one more make eight the most that is accepted.
    for (const QJsonObject &ship : json::objects(atMost(fleetLengths.size() + 1, ships)))      // with the neutral one
        state.myShips << shipOf(ship, {"len", "length"}, 1);
    // A bare list has no room for a quadrant or a neutral ship, so there is nothing more to read.
    if (!placement.isObject())
        return;
    state.myQuadrant = numberAt(record, {"quadrant", "sector"});
    QJsonValue neutral = json::firstOf(record, {"neutral_ship", "neutral"});
    if (isAbsent(neutral))
        neutral = firstIn(game, answer, {"my_neutral_ship"});
    if (neutral.isObject())
        state.myNeutralShip = shipOf(neutral.toObject(), {"len"}, 2);
}

// None when one of them is malformed.
QList<QPoint> originsOf(const QJsonValue &list)
{
    // Origins are read as pairs like [12, 0] or as objects with x and y.
    QList<QPoint> origins;
    for (const QJsonValue entry : atMost(mostPlayers, list.toArray())) {
        const auto x = gameAnswer::number(entry.isArray() ? entry[0] : entry["x"]);
        const auto y = gameAnswer::number(entry.isArray() ? entry[1] : entry["y"]);
        // Dropping one entry would shift the numbers of the sectors after it. An empty result
        // makes forPlayers use its fixed layout instead.
        if (!x || !y)
            return {};
        // The highest origin is 42, so that the eight cells of a sector still end within a side of
        // 50.
        origins << QPoint(within(0, *x, longestSide - sectorSide), within(0, *y, longestSide - sectorSide));
    }
    return origins;
}

} // namespace

BattlePlayer BattlePlayer::fromJson(const QJsonObject &json)
{
    // Only the user id is required. The fallbacks differ on purpose of meaning: alive and accepted
    // are true unless told otherwise, ready is false.
    return {.userId = requiredAt(json, "user_id"),
            .joinOrder = int(numberAt(json, {"join_order"}).value_or(0)),
            .alive = json::isTrue(json["is_alive"], true),
            .accepted = json::isTrue(json["accepted"], true),
            .ready = json::isTrue(json["is_ready"]),
            .quadrant = numberAt(json, {"quadrant", "sector", "quadrant_index"})};
}

BattleShot BattleShot::fromJson(const QJsonObject &json)
{
    BattleShot shot{requiredCell(json)};
    // Without a text here the shot keeps the default result of its type.
    shot.result = json["result"].toString(shot.result);
    shot.ownerUserId = numberAt(json, {"owner_user_id"});
    return shot;
}

BattleState BattleState::fromJson(const QJsonObject &answer)
{
    if (json::has(answer, "game") && !answer["game"].isObject())
        throw JsonError(QStringLiteral("\"game\" is no object"));
    const QJsonObject game = gameAnswer::game(answer);
    BattleState state;
    state.status = game["status"].toString(state.status);
    // A battle without a mode is secret; with one, only the exact text "secret" makes it so.
    state.secretMode = !json::has(game, "mode") || game["mode"].toString() == u"secret";
    state.neutralShips = json::isTrue(game["neutral_ships"], true);
    state.players = playersOf(game);
    state.shots = json::allRecords<BattleShot>(atMost(mostShots, listAt(game, "shots")));
    state.currentTurnUserId = numberAt(game, {"current_turn_user_id"});
    state.winnerId = numberAt(game, {"winner_id"});
    state.geometry = BoardGeometry::forPlayers(sideAt(game, "board_width"), sideAt(game, "board_height"),
                                               originsOf(firstIn(game, answer, {"sector_origins"})));
    readPlacement(state, answer, game);
    return state;
}

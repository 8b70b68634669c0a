#include "erudit_state.h"

#include "texts/interface_text.h"
#include "utils/json.h"
#include "utils/shown_name.h"

namespace {

// What is beyond these is no game, and could only stall the window.
constexpr qsizetype mostPlayers = 4;
constexpr qsizetype mostLetters = 7;            // on a rack, and so in a move
constexpr qsizetype mostWords = 1 + mostLetters;            // along a move, and across each of its letters
constexpr qsizetype mostTiles = EruditTile::largestBoard * EruditTile::largestBoard;
constexpr qint64 highestScore = 1'000'000;

int scoreOf(const QJsonObject &json)
{
    const qint64 score = json::intAt(json, "score").value_or(0);
    if (score < -highestScore || score > highestScore)
        throw JsonError(QStringLiteral("Nobody has %1 points").arg(score));
    return int(score);
}

QJsonValue ofType(const QJsonObject &json, const char *key, QJsonValue::Type type)
{
    const QJsonValue value = json.value(QLatin1String(key));
    if (json::has(json, key) && value.type() != type)
        throw JsonError(QStringLiteral("\"%1\" is of the wrong type").arg(QLatin1String(key)));
    return value;
}

QJsonArray listAt(const QJsonObject &json, const char *key, qsizetype most)
{
    const QJsonArray list = ofType(json, key, QJsonValue::Array).toArray();
    if (list.size() > most)
        throw JsonError(QStringLiteral("No word game has %1 \"%2\"").arg(list.size()).arg(QLatin1String(key)));
    return list;
}

std::optional<qint64> wholePartAt(const QJsonObject &json, const char *key)
{
    return json::numberAt(json, key) ? json::looseInt(json.value(QLatin1String(key))) : std::nullopt;
}

QStringList rackOf(const QJsonObject &game)
{
    QStringList rack;
    for (const QJsonValue letter : listAt(game, "my_rack", mostLetters)) {
        if (!letter.isString() || letter.toString().size() > EruditTile::longestLetter)
            throw JsonError(QStringLiteral("The rack holds more than letters"));
        rack.append(letter.toString().toUpper());
    }
    return rack;
}

int bagCountOf(const QJsonObject &game)
{
    const QJsonValue count = json::firstOf(game, {"bag_count", "bag_remaining", "letters_left", "bag_size"});
    if (!count.isUndefined())
        return int(json::looseInt(count).value_or(0));
    const QJsonValue bag = game.value("bag");
    return int(bag.isArray() ? bag.toArray().size() : json::looseInt(bag).value_or(0));
}

int boardSizeOf(const QJsonObject &game, qsizetype players)
{
    const qint64 size = json::intAt(game, "board_size").value_or(players <= 2 ? 11 : players == 3 ? 13 : 15);
    if (size < 1 || size > EruditTile::largestBoard)
        throw JsonError(QStringLiteral("No board has %1 cells a side").arg(size));
    return int(size);
}

} // namespace

bool EruditPlayer::isRobot() const
{
    return name == fixedText<"eruditRobot">();
}

EruditPlayer EruditPlayer::fromJson(const QJsonObject &json)
{
    return {.userId = json::requiredStrictInt(json, "user_id"),
            .joinOrder = int(json::intAt(json, "join_order").value_or(0)),
            .accepted = json::isTrue(json.value("accepted")),
            .score = scoreOf(json),
            .rackCount = int(json::intAt(json, "rack_count").value_or(0)),
            .name = shownName(json::textAt(json, "name")),
            .avatarUrl = json::textAt(json, "avatar_url")};
}

EruditMoveWord EruditMoveWord::fromJson(const QJsonObject &json)
{
    const QString word = json::textAt(json, "word");
    if (word.size() > EruditTile::largestBoard)
        throw JsonError(QStringLiteral("No board has room for a word of %1 letters").arg(word.size()));
    return {word, scoreOf(json)};
}

const EruditPlayer *EruditState::player(std::optional<qint64> userId) const
{
    const auto found = std::find_if(players.begin(), players.end(), [&](const EruditPlayer &one) { return one.userId == userId; });
    return found == players.end() ? nullptr : &*found;
}

int EruditState::lastMoveScore() const
{
    int sum = 0;
    for (const EruditMoveWord &word : lastMoveWords)
        sum += word.score;
    return sum;
}

EruditState EruditState::fromJson(const QJsonObject &answer)
{
    const QJsonObject game = ofType(answer, "game", QJsonValue::Object).toObject(answer);
    const QJsonObject lastMove = ofType(game, "last_move", QJsonValue::Object).toObject();
    EruditState state;
    state.id = json::requiredStrictInt(game, "id");
    state.chatId = json::intAt(game, "chat_id").value_or(0);
    if (json::has(game, "status"))
        state.status = json::requiredText(game, "status");
    state.currentTurnUserId = json::intAt(game, "current_turn_user_id");
    state.winnerId = json::intAt(game, "winner_id");
    state.players = json::allRecords<EruditPlayer>(listAt(game, "players", mostPlayers));
    std::ranges::stable_sort(state.players, {}, &EruditPlayer::joinOrder);
    state.board = json::allRecords<EruditTile>(listAt(game, "board", mostTiles));
    state.rack = rackOf(game);
    state.bagCount = bagCountOf(game);
    state.lastMoveWords = json::allRecords<EruditMoveWord>(listAt(lastMove, "words", mostWords));
    state.lastMoveUserId = json::intAt(lastMove, "user_id");
    state.lastMoveTiles = json::allRecords<EruditTile>(listAt(lastMove, "tiles", mostLetters));
    state.passStreak = int(json::intAt(game, "pass_streak").value_or(0));
    state.boardSize = boardSizeOf(game, state.players.size());
    state.coins = wholePartAt(json::has(answer, "coins") ? answer : game, "coins");
    state.creatorId = wholePartAt(game, "creator_id");
    return state;
}

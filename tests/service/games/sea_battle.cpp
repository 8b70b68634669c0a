/*
 * Runs a sea battle on one shared board, where each player has a sector of 8 by 8 cells with open
 * water between the sectors. place() takes a fleet in sector coordinates, stores its cells in
 * board coordinates and keeps the sent records, so that dismiss() can lay the fleets out again.
 * shoot() first goes through the turn check of Table, then adds the cell to m_struck. Hits, sunk
 * ships and the targets still open are all worked out from that set. A miss passes the turn, and a
 * fleet wholly sunk takes its owner out.
 */
#include "sea_battle.h"

#include <QRandomGenerator>

#include <cstdlib>

namespace standin {

namespace {

const int sector = 8;

}

SeaBattle::SeaBattle(const QList<Id> &players, bool hasNeutralShips)
    : Table(players), m_hasNeutralShips(hasNeutralShips)
{
}

QList<SeaBattle::Cell> SeaBattle::origins() const
{
    // A player's index in players() picks the origin. Two players share a board 8 wide and 20
    // high; otherwise it is 20 by 20 with a sector in each corner. Rows 8 to 11 lie between the
    // sectors.
    return players().size() == 2 ? QList<Cell>{{0, 0}, {0, 12}} : QList<Cell>{{0, 0}, {12, 0}, {0, 12}, {12, 12}};
}

// Checks the whole fleet before it changes m_neutral or m_fleets, so a refused fleet leaves an
// earlier placement standing.
void SeaBattle::place(Id player, const QJsonArray &ships, bool takesNeutral)
{
    const int index = int(players().indexOf(player));
    if (index < 0)
        throw Refusal(403, "Ты не участник этой партии", {{"code", "not_a_player"}});
    QList<Ship> fleet;
    QList<int> lengths;
    QSet<Cell> taken;
    for (const QJsonValue value : ships) {
        Ship ship{value.toObject(), {}};
        const bool isFlat = value["horizontal"].toBool();
        const int x = value["x"].toInt(-1), y = value["y"].toInt(-1), length = value["len"].toInt();
        lengths << length;
        for (int i = 0; i < length; ++i) {
            const Cell cell{x + (isFlat ? i : 0), y + (isFlat ? 0 : i)};
            if (cell.first < 0 || cell.second < 0 || cell.first >= sector || cell.second >= sector)
                throw Refusal(422, "A ship lies outside the sector");
            // Covers the cell and its eight neighbours: near = 0 gives the offset (-1, -1), 4 the
            // cell itself, 8 gives (1, 1). As taken holds only the ships before this one, a ship
            // doesn't collide with itself.
            for (int near = 0; near < 9; ++near) {
                if (taken.contains({cell.first + near % 3 - 1, cell.second + near / 3 - 1}))
                    throw Refusal(422, "Ships touch each other");
            }
            ship.cells << cell;
        }
        for (Cell &cell : ship.cells) {
            // taken keeps sector coordinates, so this comes before the move to the board. For the
            // second of two players (3, 2) becomes (3, 14).
            taken << cell;
            cell = {cell.first + origins()[index].first, cell.second + origins()[index].second};
        }
        fleet << ship;
    }
    std::sort(lengths.begin(), lengths.end(), std::greater());
    if (lengths != QList<int>{4, 3, 2, 2, 1, 1, 1})
        throw Refusal(422, "The fleet is not complete");
    m_neutral.erase(player);                                // it may have been placed before
    if (m_hasNeutralShips && takesNeutral) {
        m_neutral[player] = neutralShip(index);
        // Must stay last: dismiss() and state() cut it off again with first(7).
        fleet << m_neutral[player];
    }
    m_fleets[player] = fleet;
}

// The board is made for those who are left, and their fleets move with their sectors.
void SeaBattle::dismiss(Id player)
{
    Table::dismiss(player);
    m_fleets.erase(player);
    m_neutral.erase(player);
    for (const Id other : players()) {
        if (!isPlaced(other))
            continue;
        QJsonArray ships;
        for (const Ship &ship : m_fleets[other].first(7))
            ships << ship.record;
        // The records are relative to the sector, so place() moves them to the new origin. Whether
        // there was a neutral ship is read before place() erases it; its spot is drawn anew.
        place(other, ships, m_neutral.contains(other));
    }
}

// Between the sectors, and not beside one. Each player's lies in a stretch of its own, so that none touch.
SeaBattle::Ship SeaBattle::neutralShip(int index) const
{
    QRandomGenerator &chance = *QRandomGenerator::global();
    const int stretch = width() / int(players().size());
    // With four players a stretch has 5 columns: the ship starts at offset 0 to 2 and ends at 3 at
    // most, so the last column stays empty. Rows 9 and 10 leave a row of water towards the sectors
    // on both sides.
    const int x = index * stretch + chance.bounded(stretch - 2), y = 9 + chance.bounded(2);
    const QJsonObject record{{"x", x}, {"y", y}, {"len", 2}, {"horizontal", true}};
    return {record, {{x, y}, {x + 1, y}}};
}

// Gives 0 for open water and, with three players, for the corner that nobody holds.
Id SeaBattle::ownerOfSector(const Cell &cell) const
{
    for (int i = 0; i < players().size(); ++i) {
        const Cell origin = origins()[i];
        if (cell.first >= origin.first && cell.first < origin.first + sector && cell.second >= origin.second
            && cell.second < origin.second + sector)
            return players()[i];
    }
    return 0;
}

bool SeaBattle::isSunk(const Ship &ship) const
{
    return std::all_of(ship.cells.begin(), ship.cells.end(), [&](const Cell &cell) { return m_struck.contains(cell); });
}

// Within one sector: only there ships keep their distance.
bool SeaBattle::isBesideSunkShip(const Cell &cell) const
{
    const Id sector = ownerOfSector(cell);
    if (sector == 0)
        return false;
    const auto touches = [&](const Cell &part) {
        return std::abs(part.first - cell.first) <= 1 && std::abs(part.second - cell.second) <= 1;
    };
    for (const auto &[owner, fleet] : m_fleets) {
        for (const Ship &ship : fleet) {
            // A neutral ship lies in no sector, so its owner here is 0 and it never matches.
            if (ownerOfSector(ship.cells.first()) == sector && isSunk(ship) && std::any_of(ship.cells.begin(), ship.cells.end(), touches))
                return true;
        }
    }
    return false;
}

// Unlike in the word game, the message is shown as it stands.
void SeaBattle::checkMayShoot(Id player) const
{
    static const QHash<QString, QString> sentences{
        {"game_not_active", "Бой не идёт"}, {"not_a_player", "Ты не участник этой партии"}, {"not_your_turn", "Сейчас не твой ход"}};
    try {
        checkTurn(player);
    } catch (const Refusal &refusal) {
        // Table puts the code into the message. Here the sentence takes that place, and the code
        // moves to a key of its own.
        const QString code = refusal.body["message"].toString();
        throw Refusal(refusal.status, sentences.value(code, code), {{"code", code}});
    }
}

QString SeaBattle::shoot(Id player, int x, int y)
{
    checkMayShoot(player);
    const Cell cell{x, y};
    if (x < 0 || y < 0 || x >= width() || y >= 20 || m_struck.contains(cell) || ownerOfSector(cell) == player || isBesideSunkShip(cell))
        throw Refusal(422, "Сюда стрелять нельзя");
    // Has to come before isSunk() below, which would otherwise miss the last hit on a ship.
    m_struck << cell;
    QString result = "miss";
    // A miss counts for the owner of the sector, if there is one. A hit counts for the owner of
    // the ship, which differs for a neutral ship out at sea.
    Id owner = ownerOfSector(cell);
    for (const auto &[id, fleet] : m_fleets) {
        for (const Ship &ship : fleet) {
            if (!ship.cells.contains(cell))
                continue;
            owner = id;
            result = isSunk(ship) ? "sunk" : "hit";
        }
    }
    m_shots << QJsonObject{{"x", x}, {"y", y}, {"result", result}, {"owner_user_id", owner == 0 ? QJsonValue() : owner}};
    // Only a miss passes the turn; after a hit the same player shoots again, unless leave() ends
    // the game or takes that player out.
    if (result == u"miss")
        passTurn();
    else if (isLeft(owner) && std::all_of(m_fleets[owner].begin(), m_fleets[owner].end(), [&](auto &s) { return isSunk(s); }))
        leave(owner);
    return result;
}

QList<std::pair<int, int>> SeaBattle::targets(Id player) const
{
    QSet<Cell> spared = m_struck;
    QSet<Id> waters;                                        // the owners of sectors with ships afloat; 0 = the open sea
    for (const auto &[owner, fleet] : m_fleets) {
        for (const Ship &ship : fleet) {
            if (owner != player && isLeft(owner) && !isSunk(ship))
                waters << ownerOfSector(ship.cells.first());
            for (const Cell &cell : owner == player || isSunk(ship) ? ship.cells : QList<Cell>()) {
                for (int near = 0; near < 9; ++near)
                    spared << Cell{cell.first + near % 3 - 1, cell.second + near / 3 - 1};
            }
        }
    }
    QList<Cell> cells;
    for (int place = 0; place < width() * 20; ++place) {
        const Cell cell{place % width(), place / width()};
        const Id owner = ownerOfSector(cell);
        // For owner 0 only the rows between the sectors count, since neutral ships lie there. That
        // leaves out an empty fourth corner and the water beside the sectors.
        if (waters.contains(owner) && !spared.contains(cell) && (owner != 0 || (cell.second >= sector && cell.second < 12)))
            cells << cell;
    }
    return cells;
}

bool SeaBattle::isAfloatAt(int x, int y) const
{
    return m_struck.contains({x, y}) && std::any_of(m_fleets.begin(), m_fleets.end(), [&](const auto &entry) {
        return std::any_of(entry.second.begin(), entry.second.end(), [&](const Ship &ship) {
            return ship.cells.contains({x, y}) && !isSunk(ship);
        });
    });
}

QJsonObject SeaBattle::state(Id viewer) const
{
    QJsonArray corners;
    for (const Cell &origin : origins())
        corners << QJsonArray{origin.first, origin.second};
    QJsonObject state{{"mode", "open"}, {"neutral_ships", m_hasNeutralShips}, {"board_width", width()},
                      {"board_height", 20}, {"sector_origins", corners}, {"shots", m_shots}};
    const auto fleet = m_fleets.find(viewer);
    if (fleet == m_fleets.end())
        return state;
    QJsonArray ships;
    for (const Ship &ship : fleet->second.first(7))
        ships << ship.record;
    QJsonObject placement{{"quadrant", players().indexOf(viewer)}, {"ships", ships}};
    if (const auto neutral = m_neutral.find(viewer); neutral != m_neutral.end())
        placement["neutral_ship"] = state["my_neutral_ship"] = neutral->second.record;
    state["my_placement"] = placement;
    return state;
}

QJsonObject SeaBattle::playerState(Id player) const
{
    return {{"is_alive", isLeft(player)}, {"is_ready", m_fleets.contains(player)}, {"quadrant", players().indexOf(player)}};
}

}

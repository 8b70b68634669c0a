/*
 * Lays out a random fleet and fires random shots for a player without a human. anyFleet() gives
 * the lengths and sector coordinates that SeaBattle::place() asks for. playAsRobot() fires a
 * single shot, so after a hit, which keeps the turn, it has to be called again.
 */
#include "sea_robot.h"

#include <QRandomGenerator>
#include <QRect>

namespace standin {

QJsonArray anyFleet()
{
    QRandomGenerator &chance = *QRandomGenerator::global();
    const QList<int> lengths{4, 3, 2, 2, 1, 1, 1};
    QJsonArray fleet;
    QList<QRect> taken;                                     // with the water around them
    for (int attempt = 1; fleet.size() < lengths.size(); ++attempt) {
        if (attempt % 500 == 0)                             // no room is left for the next one
            return anyFleet();
        const int length = lengths[fleet.size()];
        const bool isFlat = chance.bounded(2);
        const QRect ship(chance.bounded(8), chance.bounded(8), isFlat ? length : 1, isFlat ? 1 : length);
        if (!QRect(0, 0, 8, 8).contains(ship) || std::ranges::any_of(taken, [&](const QRect &other) { return other.intersects(ship); }))
            continue;
        // Grown by one cell on each side, so that a later ship may not even touch at a corner: a
        // flat ship of 3 at (2, 3) blocks columns 1 to 5 and rows 2 to 4.
        taken << ship.adjusted(-1, -1, 1, 1);
        fleet << QJsonObject{{"x", ship.x()}, {"y", ship.y()}, {"len", length}, {"horizontal", isFlat}};
    }
    return fleet;
}

void playAsRobot(SeaBattle &game, Id robot)
{
    const QList<std::pair<int, int>> targets = game.targets(robot);
    QList<std::pair<int, int>> likely;
    for (const auto &[x, y] : targets) {
        for (const auto &[left, down] : QList<std::pair<int, int>>{{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
            // A cell beside two such hits is added twice and so is drawn twice as often.
            if (game.isAfloatAt(x + left, y + down))
                likely << std::pair(x, y);
        }
    }
    const auto &choice = likely.isEmpty() ? targets : likely;
    const auto [x, y] = choice[QRandomGenerator::global()->bounded(int(choice.size()))];
    game.shoot(robot, x, y);
}

}

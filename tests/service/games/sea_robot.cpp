#include "sea_robot.h"

#include <QRandomGenerator>

namespace standin {

QJsonArray anyFleet()
{
    const int turn = QRandomGenerator::global()->bounded(4);
    const QList<std::array<int, 3>> ships{{0, 0, 4}, {5, 0, 3}, {0, 2, 2}, {3, 2, 2}, {6, 3, 1}, {1, 5, 1}, {4, 6, 1}};
    QJsonArray fleet;
    for (const auto &[x, y, length] : ships) {
        const int left = turn & 1 ? 8 - x - length : x;             // mirrored
        const bool isFlat = turn & 2;                               // or turned over the diagonal
        fleet << QJsonObject{{"x", isFlat ? left : y}, {"y", isFlat ? y : left}, {"len", length}, {"horizontal", isFlat}};
    }
    return fleet;
}

void playAsRobot(SeaBattle &game, Id robot)
{
    const QList<std::pair<int, int>> targets = game.targets(robot);
    QList<std::pair<int, int>> likely;
    for (const auto &[x, y] : targets) {
        for (const auto &[left, down] : QList<std::pair<int, int>>{{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
            if (game.isAfloatAt(x + left, y + down))
                likely << std::pair(x, y);
        }
    }
    const auto &choice = likely.isEmpty() ? targets : likely;
    const auto [x, y] = choice[QRandomGenerator::global()->bounded(int(choice.size()))];
    game.shoot(robot, x, y);
}

}

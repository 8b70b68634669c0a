#pragma once

#include "board_geometry.h"
#include "fleet.h"

struct BattlePlayer
{
    qint64 userId = 0;
    int joinOrder = 0;
    bool alive = true;
    bool accepted = true;
    bool ready = false;                     // the fleet is placed
    std::optional<int> quadrant;            // the number of the sector

    static BattlePlayer fromJson(const QJsonObject &json);
    bool operator==(const BattlePlayer &) const = default;
};

struct BattleShot
{
    QPoint cell;
    QString result = QStringLiteral("miss");                // or "hit", "sunk"
    std::optional<qint64> ownerUserId;                      // of the ship or sector that it struck

    static BattleShot fromJson(const QJsonObject &json);
    bool isMiss() const { return result == u"miss"; }
    bool hasSunk() const { return result == u"sunk"; }
    bool operator==(const BattleShot &) const = default;
};

// One sea battle as the service shows it to the user.
struct BattleState
{
    QString status = QStringLiteral("active");
    bool secretMode = true;
    bool neutralShips = true;
    QList<BattlePlayer> players;            // in the order of joining
    QList<BattleShot> shots;
    std::optional<qint64> currentTurnUserId;
    std::optional<qint64> winnerId;
    BoardGeometry geometry = BoardGeometry::forPlayers();
    QList<PlacedShip> myShips;              // within the sector
    std::optional<PlacedShip> myNeutralShip;                // on the board
    std::optional<int> myQuadrant;

    static BattleState fromJson(const QJsonObject &answer);                 // throws JsonError

    bool isActive() const { return status == u"active"; }
    bool isFinished() const { return status == u"finished"; }
    bool isCancelled() const { return status == u"cancelled"; }
    bool isInPlay() const { return isActive() || isFinished(); }
    bool isTurnOf(std::optional<qint64> userId) const { return isActive() && userId && currentTurnUserId == userId; }
    int indexOf(std::optional<qint64> userId) const;                        // among the players; -1 for a spectator
    const BattlePlayer *player(std::optional<qint64> userId) const;
    std::optional<int> quadrantOf(std::optional<qint64> userId) const;
    std::optional<int> myQuadrantResolved(std::optional<qint64> myUserId) const;
    bool awaitsFleetOf(std::optional<qint64> userId) const;
    bool wasShotAt(QPoint cell) const;

    bool operator==(const BattleState &) const = default;
};

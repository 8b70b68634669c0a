#pragma once

#include "services/games/game_answer.h"

#include <QDateTime>

// A running game of either type, as far as lists and marks need it.
struct TrackedGame
{
    qint64 id = 0;
    qint64 chatId = 0;
    QString status = QStringLiteral("active");
    QString type;                           // null while it isn't known
    std::optional<qint64> currentTurnUserId;
    std::optional<QDateTime> turnSince;
    QList<qint64> playerIds;                // in the order of joining
    bool invitedPending = false;            // the user is invited and hasn't accepted

    bool isActive() const { return status == u"active"; }
    bool isErudit() const { return type == gameAnswer::erudit; }
    bool isTurnOf(std::optional<qint64> userId) const { return isActive() && userId && currentTurnUserId == userId; }
    int currentTurnColorIndex() const { return currentTurnUserId ? int(playerIds.indexOf(*currentTurnUserId)) : -1; }

    bool operator==(const TrackedGame &) const = default;
};

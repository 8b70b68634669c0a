#pragma once

#include "erudit_tile.h"

#include <optional>

struct EruditPlayer
{
    qint64 userId = 0;
    int joinOrder = 0;
    bool accepted = false;
    int score = 0;
    int rackCount = 0;
    QString name;                               // both null when the game has none
    QString avatarUrl;

    bool isRobot() const;

    static EruditPlayer fromJson(const QJsonObject &json);
    bool operator==(const EruditPlayer &) const = default;
};

struct EruditMoveWord
{
    QString word;
    int score = 0;

    static EruditMoveWord fromJson(const QJsonObject &json);
    bool operator==(const EruditMoveWord &) const = default;
};

// One word game, as the service shows it to one person.
struct EruditState
{
    qint64 id = 0;
    qint64 chatId = 0;
    QString status = QStringLiteral("active");
    std::optional<qint64> currentTurnUserId;
    std::optional<qint64> winnerId;
    QList<EruditPlayer> players;                // in the order of joining
    EruditTiles board;
    QStringList rack;                           // the viewer's own
    int bagCount = 0;
    QList<EruditMoveWord> lastMoveWords;
    std::optional<qint64> lastMoveUserId;
    EruditTiles lastMoveTiles;
    int passStreak = 0;
    int boardSize = 11;
    std::optional<qint64> coins;                // the viewer's; without them nothing has a price
    std::optional<qint64> creatorId;

    bool isFinished() const { return status == u"finished" || status == u"cancelled"; }
    bool isGathering() const { return status == u"gathering"; }
    const EruditPlayer *player(std::optional<qint64> userId) const;     // null for who doesn't play
    int lastMoveScore() const;

    static EruditState fromJson(const QJsonObject &answer);             // one wrong type throws JsonError
    bool operator==(const EruditState &) const = default;
};

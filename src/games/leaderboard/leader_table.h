#pragma once

#include "services/games/leaderboard_service.h"

#include <QtQml/qqmlregistration.h>

// A player in the table of winners, or words between the players.
struct LeaderRow
{
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QString heading MEMBER heading CONSTANT)
    Q_PROPERTY(QString hint MEMBER hint CONSTANT)
    Q_PROPERTY(qint64 userId MEMBER userId CONSTANT)
    Q_PROPERTY(int number MEMBER number CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString title MEMBER title CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString line MEMBER line CONSTANT)
    Q_PROPERTY(QString rate MEMBER rate CONSTANT)
    Q_PROPERTY(bool isRateGood MEMBER isRateGood CONSTANT)
    Q_PROPERTY(bool isMe MEMBER isMe CONSTANT)

public:
    qint64 id = 0;                          // of the row: a player may have two
    QString heading;                        // of the section that it begins
    QString hint;                           // in place of a player
    qint64 userId = 0;                      // 0 = nobody
    int number = 0;
    QString name;
    QString title;                          // the name, but for the user
    QString avatarUrl;
    QString line;
    QString rate;
    bool isRateGood = false;
    bool isMe = false;

    bool operator==(const LeaderRow &) const = default;
};

// The podium is the friends' own, the user among them; only without any it is everybody's.
struct LeaderTable
{
    QList<LeaderRow> podium;                // from left to right: second, first, third
    QList<LeaderRow> rows;
    LeaderRow me;

    static LeaderTable of(const LeaderboardData &data, std::optional<qint64> myUserId);
};

#pragma once

#include <QDateTime>
#include <QJsonObject>

#include <functional>
#include <optional>

struct ActiveGame
{
    std::optional<qint64> id;
    QString type;
    std::optional<qint64> chatId;
    std::optional<qint64> turnUserId;

    bool operator==(const ActiveGame &) const = default;
};

// The words of a "last seen" line, from the interface texts.
struct LastSeenTexts
{
    QString online;
    QString offline;
    QString justNow;
    std::function<QString(int)> minutesAgo;
    std::function<QString(QString)> todayAt;
    std::function<QString(QString)> yesterdayAt;
    std::function<QString(QString)> date;
};

// A person's presence.
struct UserStatus
{
    qint64 userId = 0;
    bool online = false;
    bool isSmart = false;
    std::optional<QDateTime> lastSeenAt;
    QString device;                         // "desktop" for a computer; null = unknown
    std::optional<ActiveGame> activeGame;

    static UserStatus fromJson(const QJsonObject &json);       // throws JsonError unless "user_id" is an integer

    QString formatLastSeen(const LastSeenTexts &texts) const;

    bool operator==(const UserStatus &) const = default;
};

#pragma once

#include <QJsonObject>

#include <optional>

// Where a forwarded message came from.
struct ForwardedFrom
{
    qint64 userId = 0;                      // 0 = unknown
    QString userName;
    QString userAvatar;
    std::optional<qint64> messageId;
    std::optional<qint64> chatId;
    QString chatName;
    QString chatAvatar;
    QString chatType;
    bool isPrivateGroup = false;
    bool isSearchable = true;

    static ForwardedFrom fromJson(const QJsonObject &json);
    QJsonObject toJson() const;

    QString fullAvatarUrl() const;                      // null without one, or when the file is known to be gone
    QString fullChatAvatarUrl() const;

    bool isChannel() const { return chatType == QLatin1String("channel"); }
    bool isGroup() const { return chatType == QLatin1String("group"); }

    bool operator==(const ForwardedFrom &) const = default;
};

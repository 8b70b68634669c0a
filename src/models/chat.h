#pragma once

#include "message.h"

// A personal chat, group or channel.
struct Chat
{
    qint64 id = 0;
    QString type;                           // "personal", "group", "channel"
    QString name;
    QString avatar;
    QString description;
    QString zid;
    QList<User> members;
    std::optional<int> membersCount;
    std::optional<Message> lastMessage;
    int unreadCount = 0;
    int unseenReactionsCount = 0;
    std::optional<QDateTime> createdAt;
    QString contactStatus;
    bool isMuted = false;
    bool isBlocked = false;
    bool isBroadcast = false;
    std::optional<MemberRole> myRole;
    std::optional<qint64> creatorId;
    bool isPublic = false;
    int pendingJoinRequests = 0;
    bool isMutedInGroup = false;
    bool isRemovedFromGroup = false;
    std::optional<qint64> storageLimit;     // bytes
    std::optional<qint64> storageUsed;
    bool voiceAllowed = true;
    QList<qint64> liveLocations;            // members who share a live location
    std::optional<double> pinOrder;         // place among the pinned chats, ascending
    bool saysPinOrder = false;              // the service sent the key, as a number or null

    // Throws JsonError without the required keys.
    static Chat fromJson(const QJsonObject &json, json::Author author = json::Author::Service);
    QJsonObject toJson() const;

    bool isPersonal() const { return type == QLatin1String("personal"); }
    bool isGroup() const { return type == QLatin1String("group"); }
    bool isChannel() const { return type == QLatin1String("channel"); }
    bool isAdmin() const;
    bool isOwner(std::optional<qint64> myUserId) const;
    bool isSelfChat(std::optional<qint64> myUserId) const;
    bool isOtherUserDeleted(std::optional<qint64> myUserId) const;
    const User *otherMember(std::optional<qint64> myUserId) const;  // the first member who is not me
    QString fullAvatarUrl() const;                      // null without one, or when the file is known to be gone
    QString displayName() const;
    QString displayNameFor(std::optional<qint64> myUserId) const;
    bool hasSameVisibleState(const Chat &other) const;

    bool operator==(const Chat &) const = default;
};

#pragma once

#include "custom_emoji.h"
#include "member_role.h"

#include <QDate>

// A person. In a group's member list the record also carries the membership.
struct User
{
    qint64 id = 0;
    QString name;
    QString zid;                            // public numeric handle
    QString username;
    QString email;
    QString avatar;                         // absolute address, or a path below the media address; never ""
    QString phone;
    QString contactStatus;                  // "none", "pending_in", "pending_out", "accepted"
    bool phoneHidden = true;
    bool isSearchable = true;
    bool videoAllowed = true;
    bool isAdult = false;
    bool birthDateSet = false;
    bool isOfficial = false;
    bool isDeleted = false;
    std::optional<QDate> birthDate;
    std::optional<QDateTime> createdAt;
    std::optional<EmojiStatus> emojiStatus;

    // Membership of a group
    std::optional<MemberRole> role;
    std::optional<QDateTime> mutedUntil;
    bool isBlockedInGroup = false;
    bool canSeeFullHistory = false;

    static User fromJson(const QJsonObject &json);      // throws JsonError without an "id"
    QJsonObject toJson() const;

    std::optional<EmojiStatus> activeEmojiStatus() const;
    QString fullAvatarUrl() const;                      // null without one, or when the file is known to be gone
    QString avatarCacheKey() const;                     // null without an avatar
    bool hasBirthdayToday() const;
    bool isMutedInGroup() const;

    bool operator==(const User &) const = default;
};

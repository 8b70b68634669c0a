#pragma once

#include "models/chat.h"

// What has changed in a person's public profile. A null text leaves that field as it is.
struct UserPatch
{
    qint64 userId = 0;
    QString name;
    QString zid;
    QString username;
    QString avatar;                         // null never takes an avatar away
    bool avatarChanged = false;
    std::optional<EmojiStatus> emojiStatus;
    bool emojiStatusChanged = false;        // without a status: it was taken off

    static std::optional<UserPatch> fromUpdated(const QJsonObject &data);
    static UserPatch of(const User &user);  // all but the emoji status

    bool isEmpty() const;
    User apply(const User &user) const;     // anybody else stays as they are
    // With the person's copy replaced; absent when the record holds none.
    std::optional<Chat> applyToMembers(const Chat &chat) const;
    std::optional<Message> applyToAuthor(const Message &message) const;
};

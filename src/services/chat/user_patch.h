#pragma once

#include "models/chat.h"

#include <QHash>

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
    std::optional<Message> applyToAuthor(const Message &message) const;     // absent when the person didn't write it
};

// By user: after a break hundreds may have changed, in groups of thousands.
using UserPatches = QHash<qint64, UserPatch>;

// With the people's copies replaced; absent when that changes nothing.
std::optional<Chat> withPatchedMembers(const Chat &chat, const UserPatches &patches);
std::optional<Message> withPatchedAuthor(const Message &message, const UserPatches &patches);

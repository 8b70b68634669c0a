#pragma once

#include "message.h"

#include <map>

namespace standin {

// Somebody in a chat, and what of the chat is theirs alone.
struct Member
{
    Id user = 0;
    bool isAdmin = false;
    bool isBlocked = false;             // in the group
    bool isSilenced = false;            // may not write
    bool seesHistory = true;            // also from before joining
    Id joinedAfter = 0;                 // the newest message at that time

    bool isListed = true;               // false: the chat left this member's list
    bool isMuted = false;
    Id readUpTo = 0;
    Id clearedUpTo = 0;
    QHash<Id, QSet<Id>> unseenReactions;        // own messages, and whose reactions to them were not looked at

    bool sees(const Message &message) const
    {
        return message.id > clearedUpTo && !message.hiddenFrom.contains(user)
            && (seesHistory || message.id > joinedAfter);
    }
};

struct Chat
{
    Id id = 0;
    QString type = "personal";          // "group", "channel"
    QString name;
    QString description;
    QString avatar;
    QString zid;
    Id creator = 0;
    bool isPublic = false;
    bool isBroadcast = false;
    QDateTime createdAt;
    qint64 storageUsed = 0;
    qint64 storageLimit = 5'000'000'000;
    Id seq = 0;                         // of its newest event
    std::map<Id, Member> members;
    std::map<Id, Message> messages;
    QList<Id> pins;                     // newest pin first

    bool isPersonal() const { return type == u"personal"; }
    bool isGroup() const { return type == u"group"; }
    const Member *member(Id user) const
    {
        const auto found = members.find(user);
        return found == members.end() ? nullptr : &found->second;
    }
    Member *member(Id user) { return const_cast<Member *>(std::as_const(*this).member(user)); }
    bool isManagedBy(Id user) const { return user == creator || (member(user) && member(user)->isAdmin); }
    Id lastMessageId() const { return messages.empty() ? 0 : messages.rbegin()->first; }
    Id payer(Id sender) const { return isPersonal() ? sender : id; }        // whose storage a file takes
    // In a personal chat: the other side, or the same person in a chat with oneself
    Id companion(Id user) const
    {
        for (const auto &[id, member] : members) {
            if (id != user)
                return id;
        }
        return user;
    }
};

}

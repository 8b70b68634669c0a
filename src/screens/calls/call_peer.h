#pragma once

#include "models/call.h"
#include "models/chat.h"

// The other party of a call, as the call screens show it.
struct CallPeer
{
    // What the signed-in user knows of people.
    struct Acquaintance
    {
        qint64 myId = 0;
        QList<std::shared_ptr<const Chat>> chats;
        std::function<QString(qint64 userId, const QString &name)> displayName;     // the nickname, else the name
    };

    qint64 id = 0;
    QString name;
    QString avatarUrl;                                      // null without one

    static CallPeer of(const Call &call, const Acquaintance &known);
    static CallPeer forUser(qint64 userId, const Acquaintance &known);      // before the service has made the call

    bool operator==(const CallPeer &) const = default;
};

const User &peerUser(const Call &call, qint64 myId);

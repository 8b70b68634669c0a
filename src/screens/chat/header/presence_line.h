#pragma once

#include "models/chat.h"
#include "models/user_status.h"

class Texts;

// What is known of the other people in an open chat right now.
struct ChatPresence
{
    QString typist;                         // the name of who types; null when nobody does
    bool isTypistSmart = false;
    int membersOnline = 0;                  // of a group, beside the user
    std::optional<UserStatus> status;       // of the other member of a personal chat
    bool isViewing = false;                 // that member has this very chat open
};

// The line below an open chat's title.
struct PresenceLine
{
    QString text;                           // "" when there is nothing to say
    bool isLively = false;                  // somebody is there or types
    bool isSmart = false;                   // and it is one of the smart accounts

    bool operator==(const PresenceLine &) const = default;
};

PresenceLine personLine(const ChatPresence &presence, const Texts &texts);     // of one who doesn't type

// `contactStatus` is the one with which the chat was opened.
PresenceLine presenceLine(const Chat &chat, const QString &contactStatus, std::optional<qint64> myUserId,
                          const ChatPresence &presence, const Texts &texts);

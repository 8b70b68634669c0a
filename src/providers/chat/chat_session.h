#pragma once

#include "utils/turns.h"

#include <QSet>

#include <optional>

// Who is signed in and what they look at; read by every part of the conversation state.
struct ChatSession
{
    std::optional<qint64> currentUserId;
    std::optional<qint64> activeChatId;
    bool isAppFocused = true;
    bool isOffline = false;                 // no way to the service: nobody knows who is there
    bool outboxWritesEnabled = true;        // a switch of the diagnostic screen
    bool repositoryReadsEnabled = true;     // likewise
    QSet<qint64> beingLeft;                 // chats that the user leaves or deletes here: their end is no news
    Turns generation;                       // moves on with every reset

    bool isMe(qint64 userId) const { return currentUserId == userId; }
    bool isLookingAt(qint64 chatId) const { return isAppFocused && activeChatId == chatId; }
};

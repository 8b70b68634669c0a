#pragma once

#include "utils/turns.h"

#include <optional>

// Who is signed in and what they look at; read by every part of the conversation state.
struct ChatSession
{
    std::optional<qint64> currentUserId;
    qint64 owner = 0;                       // who was signed in last, 0 after a logout: closing screens still leave drafts and read marks
    std::optional<qint64> activeChatId;
    bool isAppFocused = true;
    bool isOffline = false;                 // no way to the service: nobody knows who is there
    bool outboxWritesEnabled = true;        // a switch of the diagnostic screen
    bool repositoryReadsEnabled = true;     // likewise
    Turns generation;                       // moves on with every reset

    bool isMe(qint64 userId) const { return currentUserId == userId; }
    std::optional<qint64> seenChatId() const { return isAppFocused ? activeChatId : std::nullopt; }
    bool isLookingAt(qint64 chatId) const { return seenChatId() == chatId; }
};

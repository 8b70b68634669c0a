#pragma once

#include "providers/chat/messages/message_order.h"

#include <QSet>

#include <functional>

// What the program knows when a chat's messages are merged into those that are shown.
struct MergeFacts
{
    // The account
    qint64 myUserId = 0;                                        // 0 = nobody is signed in
    std::function<qint64(qint64)> tempIdForReal = [](qint64) { return 0; };       // 0 = it replaced none
    std::function<bool(qint64)> isRecentlyDeleted = [](qint64) { return false; };    // or cleared with the chat
    bool isLoading = false;                                     // the chat's first page
    bool followsDatabase = true;                                // else the messages in memory

    // The screen
    bool isHeld = false;                                        // it is still sliding in, or has just come back
    bool prefersStillness = false;                              // the desktop asks for less motion
    QSet<qint64> pendingDeletion;                               // may still be undone

    // The list
    qreal offset = 0;
    bool isTakingIn = false;                                    // rows glide in, or it runs to its newest end
    bool isDragged = false;
    bool isCoasting = false;                                    // after a drag
};

#pragma once

#include "models/chat.h"

// What stands at the lower edge of an open chat.
enum class BottomBar {
    Composer,
    Blocked,                // from here on something says why nothing can be written
    DeletedAccount,
    Removed,
    Muted,
    Channel,
    Nothing
};

BottomBar bottomBarOf(const Chat &chat, std::optional<qint64> myUserId);

#pragma once

#include "widgets/emoji/emoji_status_icon.h"

// How many custom emoji move within an item.
inline int movingEmojis(const QQuickItem &item)
{
    const auto *icon = qobject_cast<const EmojiStatusIcon *>(&item);
    int count = icon && icon->isMoving();
    for (const QQuickItem *child : item.childItems())
        count += movingEmojis(*child);
    return count;
}

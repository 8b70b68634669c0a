#pragma once

#include "user.h"

// Whose status is to be seen, and what the record at hand says of it.
struct EmojiWearer
{
    qint64 userId = 0;
    EmojiStatus status;                     // without a picture when they have none

    static EmojiWearer of(const User *person)           // null is nobody
    {
        return person ? EmojiWearer{person->id, person->emojiStatus.value_or(EmojiStatus())} : EmojiWearer();
    }
    bool operator==(const EmojiWearer &) const = default;
};

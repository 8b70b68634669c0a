#include "album.h"

MessageList albumAt(const MessageList &messages, qsizetype place)
{
    const Message &part = *messages[place];
    const auto isBeside = [&](qsizetype other) {
        return other >= 0 && other < messages.size() && !part.mediaGroupId.isEmpty()
            && messages[other]->mediaGroupId == part.mediaGroupId && messages[other]->userId == part.userId;
    };
    qsizetype first = place, end = place + 1;
    while (isBeside(first - 1))
        --first;
    first = place - (place - first) % mostInAlbum;          // a longer row is several albums
    while (end - first < mostInAlbum && isBeside(end))
        ++end;
    return messages.mid(first, end - first);
}

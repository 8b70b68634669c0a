#include "album.h"

static constexpr qsizetype mostInAlbum = 100;

static bool isContinued(const Message &part, const Message &next)
{
    return !part.mediaGroupId.isEmpty() && next.mediaGroupId == part.mediaGroupId && next.userId == part.userId;
}

QHash<qint64, MessageList> albumsAmong(const MessageList &messages)
{
    QHash<qint64, MessageList> albums;
    for (qsizetype first = 0, end = 0; first < messages.size(); first = end) {
        do
            ++end;
        while (end < messages.size() && end - first < mostInAlbum && isContinued(*messages[first], *messages[end]));
        if (end - first == 1)
            continue;
        const MessageList album = messages.mid(first, end - first);
        for (const MessagePtr &part : album)
            albums.insert(part->id, album);
    }
    return albums;
}

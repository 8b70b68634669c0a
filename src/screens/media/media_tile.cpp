#include "media_tile.h"

#include "utils/size_text.h"
#include "utils/time_text.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

// The user may have saved something else under the name of a picture that was sent.
static bool isReplaced(const Attachment &file, const QDateTime &sentAt)
{
    if (file.path.isEmpty() || file.localFileTime)
        return file.ownFile().isNull();
    constexpr int clockSlack = 5;           // seconds
    return sentAt.secsTo(QFileInfo(file.localFilePath).lastModified()) > clockSlack;
}

MediaTile MediaTile::of(const Message &message, const Attachment &file)
{
    MediaTile tile{message.id, file};
    if (!file.localFilePath.isEmpty() && isReplaced(file, message.createdAt))
        tile.file.localFilePath.clear();
    if (const QString path = tile.file.localPicture(); QFileInfo::exists(path))
        tile.localPath = path;
    return tile;
}

QString MediaTile::label() const
{
    if (!isVideo())
        return {};
    QStringList parts;
    if (file.duration.value_or(0) > 0)
        parts.append(time_text::withinHour(*file.duration));
    if (file.size.value_or(0) > 0)
        parts.append(size_text::rounded(*file.size));
    return parts.join(u" · "_s);
}

QString MediaTile::sizeText() const
{
    return file.size.value_or(0) > 0 ? size_text::rounded(*file.size) : QString();
}

MediaTiles MediaTiles::ofAlbum(const MessageList &messages, const QSet<qint64> &selected)
{
    MessageList ordered = messages;
    std::stable_sort(ordered.begin(), ordered.end(), [](const MessagePtr &one, const MessagePtr &other) {
        const bool isStored = one->id >= 0;
        return isStored != (other->id >= 0) ? isStored : isStored && one->id < other->id;
    });
    MediaTiles tiles{.isAlbum = true};
    for (const MessagePtr &message : ordered) {
        const QList<Attachment> &files = message->attachments;
        const auto file = std::find_if(files.begin(), files.end(), [](const Attachment &file) { return file.type == "image"_L1 || file.isVideo(); });
        if (file == files.end())
            continue;
        tiles.list.append(MediaTile::of(*message, *file));
        tiles.list.last().isSelected = selected.contains(message->id);
    }
    return tiles;
}

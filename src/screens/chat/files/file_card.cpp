#include "file_card.h"

#include "screens/media/media_tile.h"
#include "utils/file_name.h"
#include "utils/size_text.h"

#include <QFileInfo>
#include <QSet>

QList<Attachment> filesOf(const Message &message, const MessageList &album)
{
    if (album.isEmpty())
        return message.attachments;
    QList<Attachment> files;
    for (const MessagePtr &member : album)
        files += member->attachments;
    return files;
}

FileCard FileCard::of(const Attachment &file, const Message &message)
{
    FileCard card{MediaTile::of(message, file).file, message.id, message.status == MessageStatus::failed, {}};
    if (card.isPicture() && QFileInfo(card.file.localFilePath).isFile())
        card.ownPicture = card.file.localFilePath;
    return card;
}

QString FileCard::name() const
{
    return safeFileName(file.filename, QStringLiteral("file_%1").arg(file.id));
}

QString FileCard::size() const
{
    return file.size ? size_text::rounded(*file.size) : QString();
}

QString FileCard::exactSize() const
{
    return file.size ? size_text::upToMegabytes(*file.size) : QString();
}

QString FileCard::dimensions() const
{
    return isPicture() && file.width && file.height ? QStringLiteral("%1 × %2").arg(*file.width).arg(*file.height) : QString();
}

QString FileCard::format() const
{
    return fileFormat(name());
}

bool FileCard::isPicture() const
{
    static const QSet<QString> formats{"jpg", "jpeg", "png", "gif", "webp", "bmp", "heic", "heif"};
    return file.mimeType.startsWith(u"image/") || formats.contains(fileFormat(file.filename.isEmpty() ? file.path : file.filename));
}

QString FileCard::pictureUrl() const
{
    return !file.thumbnail.isEmpty() ? file.thumbnailUrl() : isPicture() && !file.path.isEmpty() ? file.fullUrl() : QString();
}

QString FileCard::pictureKey() const
{
    return file.thumbnail.isEmpty() ? file.cacheKey() : file.thumbnailCacheKey();
}

QString PictureChoice::ownFile() const
{
    return picture.ownFile();
}

QString PictureChoice::url() const
{
    return picture.thumbnail.isEmpty() ? picture.fullUrl() : picture.thumbnailUrl();
}

QString PictureChoice::cacheKey() const
{
    return picture.thumbnail.isEmpty() ? picture.cacheKey() : picture.thumbnailCacheKey();
}

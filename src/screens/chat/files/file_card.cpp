#include "file_card.h"

#include "utils/file_name.h"
#include "utils/size_text.h"

#include <QFileInfo>
#include <QUrl>

QString FileCard::name() const
{
    return safeFileName(file.filename, QStringLiteral("file_%1").arg(file.id));
}

QString FileCard::size() const
{
    return file.size ? size_text::rounded(*file.size) : QString();
}

QString FileCard::format() const
{
    return fileFormat(name());
}

QUrl PictureChoice::ownFile() const
{
    return QFileInfo(picture.localFilePath).isFile() ? QUrl::fromLocalFile(picture.localFilePath) : QUrl();
}

QString PictureChoice::url() const
{
    return picture.thumbnail.isEmpty() ? picture.fullUrl() : picture.thumbnailUrl();
}

QString PictureChoice::cacheKey() const
{
    return picture.thumbnail.isEmpty() ? picture.cacheKey() : picture.thumbnailCacheKey();
}

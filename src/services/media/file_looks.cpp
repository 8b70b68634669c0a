#include "file_looks.h"

#include "media_tools.h"

#include <QDebug>

QCoro::Task<FileLooks> FileLooks::of(QString path, bool isVideo, MediaTools &tools)
{
    const FileFacts file = co_await FileFacts::of(path);
    FileLooks looks{file, file.picture, path};
    if (!file.error.isNull() || !isVideo)
        co_return looks;
    QString thumbnail;
    try {
        thumbnail = co_await tools.extractThumbnail(path);
    } catch (const std::exception &error) {                 // there may be no room for it
        qWarning("a video goes without its picture: %s", error.what());
    }
    if (thumbnail.isEmpty())
        co_return looks;
    const FileFacts picture = co_await FileFacts::of(thumbnail);
    if (!picture.picture.isEmpty()) {
        looks.size = picture.picture;
        looks.previewPath = thumbnail;
    }
    co_return looks;
}

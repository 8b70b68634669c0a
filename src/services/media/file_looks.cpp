#include "file_looks.h"

#include "media_tools.h"

QCoro::Task<FileLooks> FileLooks::of(QString path, bool isVideo, MediaTools &tools)
{
    const FileFacts file = co_await FileFacts::of(path);
    FileLooks looks{file, file.picture, path};
    if (!file.error.isNull() || !isVideo)
        co_return looks;
    const QString thumbnail = co_await tools.extractThumbnail(path);
    if (thumbnail.isEmpty())
        co_return looks;
    const FileFacts picture = co_await FileFacts::of(thumbnail);
    if (!picture.picture.isEmpty()) {
        looks.size = picture.picture;
        looks.previewPath = thumbnail;
    }
    co_return looks;
}

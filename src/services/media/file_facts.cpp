#include "file_facts.h"

#include "image_compressor.h"
#include "media_tools.h"
#include "platform/picture_file.h"
#include "utils/waiting.h"

#include <QDir>
#include <QFileInfo>
#include <QtConcurrent>

#include <qcorofuture.h>

namespace {

QSize pictureSize(const QString &path)
{
    const auto reader = openOwnPicture(path);
    return reader ? uprightSize(*reader) : QSize();
}

FileFacts readFacts(const QString &path)
{
    QFile file(path);
    const QFileInfo info(path);
    if (info.isDir())
        return {.error = QStringLiteral("%1 is a folder").arg(QDir::toNativeSeparators(path))};
    if (info.exists() && !info.isFile())                    // a pipe, say: it may never be read to its end
        return {.error = QStringLiteral("%1 is no ordinary file").arg(QDir::toNativeSeparators(path))};
    if (!file.open(QIODevice::ReadOnly))
        return {.error = QStringLiteral("%1: %2").arg(QDir::toNativeSeparators(path), file.errorString())};
    return {.size = file.size(), .picture = ImageCompressor::isImage(path) ? pictureSize(path) : QSize()};
}

} // namespace

QCoro::Task<FileFacts> FileFacts::of(QString path)
{
    const QFuture<FileFacts> facts = QtConcurrent::run(readFacts, path);
    co_return co_await facts;
}

QCoro::Task<FileFacts> FileFacts::of(QString path, MediaTools &tools)
{
    constexpr std::chrono::milliseconds patience{500};      // its message waits for it
    auto reading = of(path);
    FileFacts facts = co_await reading;
    if (!facts.error.isNull() || !isFilm(path))
        co_return facts;
    try {
        auto looking = withLimit(tools.probeDisplaySize(path), patience);
        facts.picture = (co_await looking).value_or(QSize());
    } catch (const std::exception &) {
    }
    co_return facts;
}

bool FileFacts::isFilm(const QString &path)
{
    return ImageCompressor::isVideo(path) || path.endsWith(QLatin1StringView(".3gp"), Qt::CaseInsensitive);
}

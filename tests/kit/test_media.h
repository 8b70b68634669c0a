/*
 * Stands in for the media cache and the media tools, so that a test decides which files exist, how
 * long work takes and how much its results weigh. The cache answers from a hash of paths. The
 * tools pass their picture and video jobs to work(), which logs them, waits, and answers either
 * the path it got or a resized copy. The public fields are set to steer this and read afterwards
 * to see what happened.
 */
#pragma once

#include "services/media/media_file_cache.h"
#include "services/media/media_tools.h"
#include "utils/waiting.h"

#include <QFile>
#include <QHash>
#include <QTemporaryDir>

// Knows the files that were put into it, and downloads none.
class ScriptedMediaCache : public MediaFileCache
{
public:
    QCoro::Task<QString> getFile(MediaRequest request) override
    {
        asked.append(request.url);
        if (delay > milliseconds(0))
            co_await sleepFor(delay);
        // Looked up after the wait, so a file that is put in during the delay is still found. A
        // missing key throws here, while findFile() answers an empty string.
        if (!files.contains(request.key))
            throw std::runtime_error("no such file");
        co_return QString(files.value(request.key));
    }
    QCoro::Task<QString> findFile(QString key) override { co_return QString(files.value(key)); }
    QCoro::Task<> putFile(QString, QString sourcePath, QString key, QString) override
    {
        files.insert(key, sourcePath);
        co_return;
    }
    QCoro::Task<int> removeKeys(QStringList keys) override
    {
        int removed = 0;
        for (const QString &key : keys)
            removed += int(files.remove(key));
        co_return removed;
    }

    QHash<QString, QString> files;          // paths by key
    QStringList asked;                      // addresses
    milliseconds delay{0};
};

// Leaves pictures and videos as they are until it is told what the copies weigh and how long each takes.
class ScriptedMediaTools : public MediaTools
{
public:
    QCoro::Task<QString> compressImage(QString path) override { return work("compress picture", path); }
    QCoro::Task<QString> normalizeExif(QString path) override { return work("turn picture", path); }
    QCoro::Task<QString> compressVideo(QString path, bool circle, Progress progress) override
    {
        // Thrown before anything is counted or logged, so a damaged video leaves compressions and
        // done as they were.
        if (!flaw.empty())
            throw DamagedVideo(flaw);
        ++compressions;
        // Keeps the peak of overlapping calls: with a delay set, two calls begun before either
        // ends make it 2.
        mostCompressions = std::max(mostCompressions, compressions);
        const QString copy = co_await work(circle ? "compress round video" : "compress video", path);
        --compressions;
        if (progress)
            progress(1);
        co_return copy;
    }
    QCoro::Task<QString> copyVideoWithoutTags(QString path) override { return work("copy video without tags", path); }
    void cancelCompression() override { ++cancellations; }
    QCoro::Task<QString> extractThumbnail(QString, bool) override
    {
        // The coroutine holds its own copy, so a test may reset thumbnailReady during the wait.
        // The thumbnail itself is read only afterwards.
        const auto ready = thumbnailReady;
        if (ready)
            co_await *ready;
        co_return QString(thumbnail);
    }
    QCoro::Task<std::optional<QSize>> probeDisplaySize(QString) override { co_return size; }

    milliseconds delay{0};
    std::optional<qint64> copySize;
    std::optional<QSize> size;
    QString thumbnail;
    std::optional<Deferred<>> thumbnailReady;               // none: it is there at once
    std::string flaw;                       // of each video
    QStringList done;                       // what was asked for, in order
    int cancellations = 0;
    int compressions = 0;                   // of videos, now
    int mostCompressions = 0;

private:
    QCoro::Task<QString> work(const char *what, QString path)
    {
        done.append(what);
        if (delay > milliseconds(0))
            co_await sleepFor(delay);
        if (!copySize)
            co_return path;
        // The number of jobs logged so far goes before the file name: with three in done,
        // "/a/film.mp4" is copied to "3film.mp4".
        const QString copy = m_copies.filePath(QString::number(done.size()) + path.section('/', -1));
        QFile::copy(path, copy);
        QFile(copy).resize(*copySize);
        co_return copy;
    }

    QTemporaryDir m_copies;
};

#pragma once

#include "services/media/media_file_cache.h"
#include "services/media/media_tools.h"

#include <QHash>
#include <QSize>
#include <QStringList>

#include <stdexcept>

// Knows the files that were put into it, and downloads none.
class ScriptedMediaCache : public MediaFileCache
{
public:
    QCoro::Task<QString> getFile(MediaRequest request) override
    {
        asked.append(request.url);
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
};

// Leaves pictures and videos as they are.
class ScriptedMediaTools : public MediaTools
{
public:
    QCoro::Task<QString> compressImage(QString path) override { co_return QString(path); }
    QCoro::Task<QString> normalizeExif(QString path) override { co_return QString(path); }
    QCoro::Task<QString> compressVideo(QString path, bool, std::function<void(double)>) override { co_return QString(path); }
    void cancelCompression() override { ++cancellations; }
    QCoro::Task<QString> extractThumbnail(QString) override { co_return QString(); }
    QCoro::Task<std::optional<QSize>> probeDisplaySize(QString) override { co_return size; }

    std::optional<QSize> size;
    int cancellations = 0;
};

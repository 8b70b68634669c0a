#include "media_folders.h"

#include <QDateTime>
#include <QDir>
#include <QDirIterator>

namespace media_folders {

static QFileInfoList filesIn(const QStringList &folders, QDirIterator::IteratorFlags depth)
{
    QFileInfoList files;
    for (const QString &folder : folders) {
        QDirIterator entries(folder, QDir::Files | QDir::Hidden | QDir::NoSymLinks, depth);
        while (entries.hasNext()) {
            entries.next();
            files.append(entries.fileInfo());
        }
    }
    return files;
}

static qint64 sizeOf(const QFileInfoList &files)
{
    qint64 size = 0;
    for (const QFileInfo &file : files)
        size += file.size();
    return size;
}

qint64 sizeOf(const QStringList &folders)
{
    return sizeOf(filesIn(folders, QDirIterator::Subdirectories));
}

qint64 prune(const QStringList &folders, qint64 mostBytes, const QString &kept)
{
    QFileInfoList files = filesIn(folders, QDirIterator::NoIteratorFlags);
    qint64 size = sizeOf(files);
    if (size <= mostBytes)
        return size;
    std::sort(files.begin(), files.end(),
              [](const QFileInfo &one, const QFileInfo &other) { return one.lastModified() < other.lastModified(); });
    for (const QFileInfo &file : files) {
        if (size <= mostBytes)
            break;
        if (file.filePath() != kept && QFile::remove(file.filePath()))
            size -= file.size();
    }
    return size;
}

void remove(const QStringList &folders)
{
    for (const QString &folder : folders)
        QDir(folder).removeRecursively();
}

void moveFiles(const QString &from, const QString &to)
{
    QDir source(from);
    if (from == to || !source.exists() || !QDir().mkpath(to))
        return;
    for (const QString &name : source.entryList(QDir::Files | QDir::Hidden))
        QFile::rename(source.filePath(name), to + u'/' + name);
    source.removeRecursively();
}

} // namespace media_folders

#include "folders.h"

#include "utils/clock.h"

#include <QDir>
#include <QDirIterator>
#include <QStandardPaths>

namespace {

constexpr int daysOfTemporaryFiles = 7;

void makePrivate(const QString &folder)
{
    if (!QDir().exists(folder) && QDir().mkpath(folder))
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

void removeOldFiles(const QString &folder)
{
    const QDateTime oldest = Clock::current().now().addDays(-daysOfTemporaryFiles);
    QDirIterator files(folder, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        files.next();
        if (files.fileInfo().lastModified() >= oldest)
            continue;
        QFile::remove(files.filePath());
        if (files.fileInfo().path() != folder)
            QDir().rmdir(files.fileInfo().path());          // unless others lie there
    }
}

} // namespace

Folders Folders::ofThisUser()
{
    Folders folders = below(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation),
                            QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation));
    folders.downloads = QStandardPaths::writableLocation(QStandardPaths::DownloadLocation);
    return folders;
}

Folders Folders::below(const QString &dataFolder, const QString &cacheFolder)
{
    const QString support = dataFolder + "/kolta", cache = cacheFolder + "/kolta";
    return {support, support + "/files", cache, cache + "/temporary", dataFolder + "/downloads"};
}

void Folders::prepare() const
{
    for (const QString &folder : {support, documents, cache, temporary})
        makePrivate(folder);
    removeOldFiles(temporary);
}

QString Folders::keyringName() const
{
    // Homes share one keyring: only the usual one goes by the program's plain name.
    return support == QDir::homePath() + "/.local/share/kolta" ? QString("Kolta") : "Kolta " + support;
}

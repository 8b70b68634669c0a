#pragma once

#include "photo_library.h"
#include "platform/ffmpeg.h"
#include "platform/share_target.h"
#include "utils/turnstile.h"
#include "utils/worker.h"

#include <QHash>
#include <QStringList>

#include <map>

// Photos and videos in folders, such as the user's Pictures and Videos. A folder in them is an album.
class FolderPhotoLibrary : public PhotoLibrary
{
public:
    FolderPhotoLibrary(const QStringList &folders, const QString &temporary) : m_folders(folders), m_temporary(temporary) {}

    QCoro::Task<Access> requestAccess() override;
    void openSettings() override;
    QCoro::Task<QList<PhotoAlbum>> albums() override;
    QCoro::Task<int> count(PhotoAlbum album) override;
    QCoro::Task<QList<PhotoAsset>> assets(PhotoAlbum album, int from, int count) override;
    QCoro::Task<QString> thumbnail(PhotoAsset asset) override;
    QCoro::Task<std::chrono::seconds> duration(PhotoAsset video) override;
    QCoro::Task<bool> isOnDevice(PhotoAsset asset) override;
    QCoro::Task<QString> file(PhotoAsset asset, Progress progress) override;
    QString folderFor(PhotoAsset::Type type) const override { return m_folders.value(type == PhotoAsset::Video ? m_folders.size() - 1 : 0); }

private:
    struct Found
    {
        QList<PhotoAlbum> albums;
        QHash<QString, QList<PhotoAsset>> assets;       // by album
    };
    static Found look(const QStringList &folders);
    QString thumbnailPath(const PhotoAsset &film) const;

    const QStringList m_folders;
    const QString m_temporary;
    Found m_found;                          // when the albums were asked for
    FileManagerShare m_fileManager;
    Worker m_librarian;
    Turnstile m_films{3};                   // that are looked into at once
    std::map<QString, Trial> m_trials;      // by thumbnail
    Ffmpeg m_ffmpeg;
};

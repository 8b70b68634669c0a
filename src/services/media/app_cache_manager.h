#pragma once

#include "dead_aware_file_service.h"
#include "media_cache_storage.h"
#include "media_store.h"
#include "platform/folders.h"
#include "utils/worker.h"

// The one cache of media files: each is fetched once and then read from the disk, also without a network.
class AppCacheManager : public MediaFileCache, public MediaCacheStorage
{
public:
    explicit AppCacheManager(const Folders &folders);

    QCoro::Task<QString> getFile(MediaRequest request) override;
    QCoro::Task<QString> findFile(QString key) override;
    QCoro::Task<> putFile(QString url, QString sourcePath, QString key, QString extension) override;
    QCoro::Task<int> removeKeys(QStringList keys) override;
    void leaveConnections();

    QCoro::Task<> setMaxSizeMB(int megabytes) override;
    QCoro::Task<qint64> getCacheSizeBytes() override;
    QCoro::Task<> clearCache() override;

private:
    struct Fetch                            // one for all who want the same file
    {
        Deferred<QString> file;
        QList<decltype(MediaRequest::progress)> listeners;
        QList<std::stop_token> askers;
        std::stop_source stop;
        qint64 received = 0;                // so far, for who comes later
        std::optional<qint64> size;

        bool isWanted() const { return std::any_of(askers.begin(), askers.end(), [](const auto &asker) { return !asker.stop_requested(); }); }
    };

    struct Share                            // of the room: strangers' pictures push out none of the user's own
    {
        const QStringList folders;
        const int tenths;
        qint64 bytes = 0;                   // stored at most: what was replaced or removed since the last look counts, too
    };

    QCoro::Task<MediaStore::File> find(QString key);
    QCoro::Task<QString> fetch(MediaRequest request);
    QCoro::Task<> run(MediaRequest request, std::shared_ptr<Fetch> fetch);
    QCoro::Task<> renew(MediaRequest request);
    QCoro::Task<QString> store(QString key, QString sourcePath, QString extension, QDateTime validUntil, QLatin1StringView place = {});
    QCoro::Task<> prune(Share &share, qint64 mostBytes, QString kept = {});

    const QStringList m_folders;            // the one in use, then that of earlier versions
    DeadAwareFileService m_files, m_foreignFiles;           // other hosts may never end, and keep none of the service's away
    QHash<QString, std::shared_ptr<Fetch>> m_fetches;
    MediaStore m_store;                     // the librarian's
    Worker m_librarian{Worker::KeepingFiles};
    Worker m_cleaner;                       // slow, and in nobody's way
    qint64 m_mostBytes = std::numeric_limits<qint64>::max();
    Share m_own{m_folders, 9}, m_strangers{{m_folders[0] + u'/' + MediaStore::strangers}, 1};
};

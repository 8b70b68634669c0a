#pragma once

#include "emoji_files.h"
#include "services/transport/http_client.h"
#include "services/transport/media_network.h"
#include "utils/single_flight.h"
#include "utils/timer.h"
#include "utils/turns.h"
#include "utils/worker.h"

#include <QJsonObject>
#include <QSet>

class ApiService;
struct Folders;

// The animations of reaction emoji: the service's files, kept on this machine for all accounts. Nothing here fails: what
// couldn't be fetched is tried again with the next comparison.
class ReactionAnimationsService : public QObject
{
    Q_OBJECT

public:
    ReactionAnimationsService(ApiService &api, const Folders &folders);

    QCoro::Task<> loadFromDisk();                           // once; later calls wait for the same
    QCoro::Task<> sync();                                   // one at a time
    void startPeriodicSync();

    // Paths, or null. The effect bursts around the emoji.
    QString localFileFor(const QString &emoji) const { return m_chips.pathFor(emoji); }
    QString effectFileFor(const QString &emoji) const { return m_effects.pathFor(emoji); }
    bool hasAnimationFor(const QString &emoji) const { return !localFileFor(emoji).isNull(); }

signals:
    void changed();

private:
    struct Offer                                            // what the service has for an emoji
    {
        EmojiFiles::File file;
        QString address;
    };

    QCoro::Task<> readManifest();
    QCoro::Task<> compare();
    QCoro::Task<std::optional<QList<QJsonObject>>> fetchList();
    QCoro::Task<bool> update(EmojiFiles &files, Offer offer, const char *kind);         // whether anything is new
    QCoro::Task<bool> download(QString address, QString path);
    QCoro::Task<> writeManifest();

    ApiService &m_api;
    const QString m_folder;
    const QString m_temporaryFolder;
    EmojiFiles m_chips;
    EmojiFiles m_effects;
    QSet<QString> m_stored;                                 // paths of files that are there, while it compares
    std::optional<Deferred<>> m_loading;
    bool m_isSyncing = false;
    Timer m_periodic;
    HttpClient m_http;
    std::shared_ptr<MediaNetwork> m_network = MediaNetwork::make();
    Worker m_disk;
    Turns m_life;
};

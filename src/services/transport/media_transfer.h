#pragma once

#include "download_rules.h"
#include "http_message.h"
#include "media_network.h"

#include <QMutex>
#include <QNetworkReply>
#include <QPointer>
#include <QTemporaryFile>

#include <exception>

// What is needed to fetch one media file.
struct MediaSource
{
    std::function<Headers(const QUrl &)> headers;   // for each address on the way; none = nothing but the address
    std::shared_ptr<MediaNetwork> network;
    QUrl url;
    QString folder;                         // where the file grows
    DownloadKind kind = DownloadKind::Picture;
    bool canBeEmpty = false;                // else an answer without content is a fault
    bool isReadMeanwhile = false;           // else it gets its name in the folder only once it is whole
};

// One request for a file, and the file in which its answer grows. It works on the network's thread, so that the window
// waits neither for connections nor for the disk.
class MediaTransfer : public QObject
{
    Q_OBJECT
public:
    struct News
    {
        QString path;                       // of the file, once it can be read there
        qint64 end = 0;                     // of the first byte not yet here
        std::optional<qint64> size;         // of the whole file, once it is known
        std::optional<qint64> validSeconds; // from the answer on, or
        std::optional<QDateTime> validUntil;
        bool isWhole = false;
        std::exception_ptr failure;         // what broke it
        int refusal = 0;                    // the status of the answer; 0 when it was none
        QUrl target;                        // where the file is instead; a failure, too
    };

    MediaTransfer(const MediaSource &source, qint64 begin);
    ~MediaTransfer() override;

    News news();                            // for any thread; all else is for the network's

    void start(const QNetworkRequest &request);
    void stop();

signals:
    void changed();                         // there are news; not again before somebody has asked for them

private:
    bool isAnswered();
    bool isPageOfTheService() const;
    void readValidity();
    void receive();
    void finish();
    template<typename Failure>
    void breakOff(const Failure &failure);
    void tell();

    const std::shared_ptr<MediaNetwork> m_network;
    const QString m_folder;
    const DownloadKind m_kind;
    const qint64 m_mostBytes;
    const bool m_canBeEmpty;
    const bool m_isReadMeanwhile;
    const qint64 m_begin;
    const QUrl m_service;
    QPointer<QNetworkReply> m_reply;
    std::optional<QTemporaryFile> m_file;   // from the first word of the right answer to the last
    bool m_isOver = false;
    News m_news;

    QMutex m_lock;                          // for what others ask for
    News m_told;
    bool m_isAnnounced = false;
};

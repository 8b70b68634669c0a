#pragma once

#include "media_transfer.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <stop_token>

class TransportException;

// One media file on its way from the service, readable while it arrives if the source says so.
class MediaDownload : public QObject
{
    Q_OBJECT
    Q_PROPERTY(double progress READ progress NOTIFY advanced)
public:
    enum State { Asked, Arriving, Complete, Broken };

    using Progress = std::function<void(qint64 received, std::optional<qint64> size)>;          // in bytes

    explicit MediaDownload(const MediaSource &source, qint64 begin = 0, QObject *parent = nullptr);

    // Answers when all of the file is there, which goes with the last who holds it; throws what kept it from that:
    // ApiException for a refusal, TransportException when the way was broken, DiskError when it can't be written.
    static QCoro::Task<std::shared_ptr<const MediaDownload>> whole(MediaSource source, QObject *parent, Progress progress = {},
                                                                   std::stop_token stop = {});

    // The rest of the same file from there on, for a player that is far ahead of what has arrived.
    std::unique_ptr<MediaDownload> ahead(qint64 begin) const;
    void cancel();
    void doubtConnection();                                 // it must bring something soon

    State state() const { return m_state; }
    int refusal() const { return m_refusal; }               // the status of the answer; 0 when it was none
    std::exception_ptr failure() const { return m_failure; }        // what broke it
    QString path() const { return m_path; }                 // null while nobody can read it
    qint64 begin() const { return m_begin; }                // position in the whole file of the first byte here
    qint64 end() const { return m_end; }                    // of the first byte not yet here
    std::optional<qint64> size() const { return m_size; }   // of the whole file, once it is known
    std::optional<QDateTime> validUntil() const { return m_validUntil; }    // absent when the service doesn't say
    double progress() const;                                // 0 to 1

signals:
    void advanced();                                        // more bytes, or another state

private:
    QCoro::Task<> ask(QUrl url);
    void follow();
    void breakOff(const TransportException &failure);
    void breakOffSilent();
    void settle(State state);

    MediaSource m_source;
    QUrl m_url;                                             // the last one on the way
    std::shared_ptr<MediaTransfer> m_transfer;              // from there; its file goes with it
    Timer m_silence;
    State m_state = Asked;
    int m_refusal = 0;
    std::exception_ptr m_failure;
    int m_redirects = 0;
    QString m_path;
    qint64 m_begin;
    qint64 m_end;
    std::optional<qint64> m_size;
    std::optional<QDateTime> m_validUntil;
    Turns m_life;
};

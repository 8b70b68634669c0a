#pragma once

#include "providers/chat/messages/message_order.h"
#include "services/media/file_facts.h"
#include "utils/clock.h"
#include "utils/custom_emoji_text.h"
#include "utils/turns.h"
#include "utils/turnstile.h"

#include <QQmlEngine>

#include <list>

class AppToast;
class Composer;
class MediaTools;
class SessionProviders;

// The way of every file into an open chat: picked, dropped, pasted or recorded.
class FileSending : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to an open chat")

public:
    FileSending(SessionProviders &providers, AppToast &toast, Composer &composer, qint64 chatId, QObject *parent = nullptr);

    struct File
    {
        QString path;
        bool shouldCompress = false;        // of pictures; videos are made smaller unless they go as files
        EncodedText caption;
        QString mediaGroupId;               // shared by the items of one album
        QString type;                       // "video", "voice" or "sticker"; null: what the file is
        bool sendAsFile = false;            // untouched, as a document
        std::optional<Deferred<QString>> precompressedPath;        // of a compression of the video that has begun
    };

    // Ends once its message is in the chat, or the user knows why not.
    QCoro::Task<> uploadFile(File file);
    // In their order, into the chat at once: an album comes whole. Several calls with the same time are one go.
    QCoro::Task<> uploadFiles(QList<File> files, QDateTime sentAt = Clock::current().now());
    QCoro::Task<> lookAhead(QStringList files);             // they may be sent soon: films then have their shape at once
    void close();                           // what is still looked at goes at once, without its size
    Turn life() const { return m_life.current(); }

    // By their names. Files picked or dropped alone are told apart by ImageCompressor, which takes .3gp for no video.
    static bool isImageFile(const QString &path);
    static bool isVideoFile(const QString &path);

signals:
    void uploading();                       // one more, in a moment
    void uploaded(const QString &caption);  // its message is among the chat's now

private:
    static QCoro::Task<FileFacts> factsOf(QString path, QSize known, Turnstile &places, MediaTools &tools);

    struct Batch
    {
        QList<File> files;
        Turn session;                       // in which they were sent
        MessagePtr answered;                // by the first of them; the user may go on to another one
        QDateTime sentAt;
    };
    void handOver(const File &file, const FileFacts &facts, Batch &batch);

    SessionProviders &m_providers;
    AppToast &m_toast;
    Composer &m_composer;
    const qint64 m_chatId;
    std::list<Batch> m_batches;             // that are looked at
    Turnstile m_places{4};                  // for files that are looked at
    QHash<QString, QSize> m_filmSizes;      // of films that may be sent soon
    Turns m_looks;                          // ahead
    Turns m_life;
};

#pragma once

#include "utils/custom_emoji_text.h"
#include "utils/deferred.h"
#include "utils/turns.h"

#include <QQmlEngine>
#include <QSize>

class AppToast;
class Composer;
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

    // Ends once its message is in the chat, or the user knows why not: files that are awaited one after another keep
    // their order. Nothing is sent after the chat was closed.
    QCoro::Task<> uploadFile(File file);
    void close() { m_life.next(); }
    Turn life() const { return m_life.current(); }

    // By their names. Files picked or dropped alone are told apart by ImageCompressor, which takes .3gp for no video.
    static bool isImageFile(const QString &path);
    static bool isVideoFile(const QString &path);

signals:
    void uploading();                       // one more, in a moment

private:
    struct Looks
    {
        QSize size;                         // as it is seen; empty = not known
        QString previewPath;
    };
    QCoro::Task<Looks> looksOf(QString path) const;

    SessionProviders &m_providers;
    AppToast &m_toast;
    Composer &m_composer;
    const qint64 m_chatId;
    Turns m_life;
};

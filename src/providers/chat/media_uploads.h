#pragma once

#include "message_store.h"
#include "models/upload_task.h"

// Files on their way out: at most two at once, stored until they are through, resumed after a restart.
class MediaUploads
{
public:
    explicit MediaUploads(ChatRooms &rooms);

    struct MediaDraft
    {
        qint64 chatId = 0;
        QString filePath;
        QString localPreviewPath;
        QString attachmentType;                 // "image", "video", "file", "audio", "sticker", "voice"
        qint64 fileSize = 0;
        QString fileName;
        std::optional<int> width;
        std::optional<int> height;
        QString text;
        QJsonArray customEmoji;
        QString mediaGroupId;
        QString mimeType;
        std::optional<Deferred<QString>> precompressedPath;         // of a compression that has begun
        MessagePtr replyTo;
        std::optional<qint64> replyToId;
        bool sendAsFile = false;
        bool shouldCompress = false;
        QString uploadType;
    };
    qint64 sendMediaInBubble(const MediaDraft &draft);              // the temporary id; 0 when signed out
    void sendHoneycombInBubble(qint64 chatId, const QString &filePath, int duration);

    UploadTask *getUploadTask(qint64 tempId) const;                 // null without one
    QList<UploadTask *> tasks() const;
    QStringList filesInUse() const;
    QCoro::Task<> retryUpload(qint64 tempId);
    void cancelUpload(qint64 tempId);
    bool resurrectUploadFromMessage(const Message &message);
    QCoro::Task<> restoreMediaUploads();
    void kickWaitingUploads();
    void scheduleUploadTaskCleanup(qint64 tempId);
    // The echo of an upload came before its answer: what this device knows of the file is laid over it.
    Message withTaskKnowledge(qint64 tempId, const Message &echo);

    void suspendUploads();
    void reset();

private:
    ChatRooms &m_rooms;
};

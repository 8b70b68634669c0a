#pragma once

#include "film_previews.h"
#include "stored_uploads.h"
#include "upload_run.h"
#include "utils/file_hasher.h"
#include "utils/timer.h"
#include "utils/turnstile.h"

#include <map>

// Files on their way out: at most two at once, stored until they are through, resumed after a restart.
class MediaUploads
{
public:
    explicit MediaUploads(ChatParts &parts);
    ~MediaUploads() { suspendUploads(); }

    struct MediaDraft
    {
        qint64 chatId = 0;
        QString filePath;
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
        std::optional<QDateTime> sentAt;        // the same for all that is sent at one go: it arrives in its order
    };
    qint64 sendMediaInBubble(const MediaDraft &draft);              // the temporary id; 0 when signed out
    // Begins to make a video smaller before it is sent. The result is for MediaDraft::precompressedPath; whoever won't send
    // it resolves it.
    Deferred<QString> precompressVideo(const QString &path);
    void sendHoneycombInBubble(qint64 chatId, const QString &filePath, int duration);

    UploadTask *getUploadTask(qint64 tempId) const;                 // null without one
    QList<UploadTask *> tasks() const;                              // oldest first
    QStringList filesInUse() const;
    QCoro::Task<> retryUpload(qint64 tempId);
    void cancelUpload(qint64 tempId);
    void endUploadsOf(qint64 chatId);                               // the user isn't in it any more; their messages stay
    bool resurrectUploadFromMessage(const Message &message);
    QCoro::Task<> restoreMediaUploads();
    void kickWaitingUploads();
    void scheduleUploadTaskCleanup(qint64 tempId);                  // the service's copy of its message is here
    void noteArrived(qint64 tempId);                                // the same, told by its key: nothing more is sent
    // The echo of an upload came before its answer: what this device knows of the file is laid over it.
    Message withTaskKnowledge(qint64 tempId, const Message &echo);

    void suspendUploads();
    void reset();

    // For the attempts
    void persist(const UploadTask &task) { m_stored.write(task); }
    void notifyProgress(bool isLast);                               // not with every report
    void retrySoon(const UploadTaskPtr &task, const MessagePtr &temp, const QString &error);
    void scheduleTransientRetry(const UploadTaskPtr &task, const QString &error);
    void dropRefusedUpload(const UploadTaskPtr &task, const QString &text);
    FileHasher &hasher() { return m_hasher; }
    Turnstile &videoCompressions() { return m_videoCompressions; }

private:
    static constexpr int mostAtOnce = 2;

    UploadTaskPtr addTask(std::unique_ptr<UploadTask> task);
    void addBubble(const Message &message, std::unique_ptr<UploadTask> task);
    QCoro::Task<> precompress(QString path, Deferred<QString> copy);
    QCoro::Task<> showThumbnail(qint64 chatId, qint64 tempId, QString path);
    void restore(StoredUploads::Entry entry);
    void drop(const UploadTaskPtr &task);                           // with its message
    const UploadTask *earlierOne(const UploadTask &task) const;     // that has to arrive before this; null = it may go
    void prepareAhead(UploadTask &task);
    QCoro::Task<> noteUntaken(UploadTaskPtr task);
    QCoro::Task<> execute(UploadTaskPtr task, MessagePtr temp);
    QCoro::Task<> awaitEarlierTexts(UploadTaskPtr task);
    void after(milliseconds delay, const UploadTaskPtr &task, std::function<void()> action);

    ChatParts &m_parts;
    StoredUploads m_stored;
    FilmPreviews m_pictures;
    std::map<qint64, UploadTaskPtr, std::greater<qint64>> m_tasks;  // by temporary id: a later one is smaller
    std::map<qint64, Timer> m_retries;
    std::map<qint64, Timer> m_cleanups;
    Turnstile m_places{mostAtOnce};
    Turnstile m_videoCompressions{1};
    FileHasher m_hasher;
    std::optional<milliseconds> m_lastProgress;
};

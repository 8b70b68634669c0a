#pragma once

#include "models/message.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QHash>
#include <QSet>

#include <memory>

class ChatService;

// What the service lists as shared in a chat: pictures and films, sounds, files, and how many there are of each.
class SharedAttachmentsStore
{
public:
    SharedAttachmentsStore(ChatService &service, qint64 chatId) : chatId(chatId), m_service(service) {}

    QCoro::Task<bool> load();               // once; true when all of it has come. Never fails
    QCoro::Task<bool> loadMoreMedia();      // true when there are more now. Never fails
    void remove(const QSet<qint64> &attachmentIds);         // they were deleted
    void restore(qint64 messageId);         // the service has refused that

    static bool isMedia(const Attachment &file) { return file.isImage() || file.isVideo(); }
    static bool isSound(const Attachment &file) { return file.isAudio() || file.isVoice(); }
    static bool isFile(const Attachment &file) { return file.type == QLatin1String("file"); }

    const qint64 chatId;
    std::optional<bool> supported;          // whether the service has such lists; unknown until it has answered
    QList<Attachment> media;                // newest first, like the others
    QList<Attachment> audio;
    QList<Attachment> files;
    std::optional<qint64> mediaCount;       // as the service counts
    std::optional<qint64> audioCount;
    std::optional<qint64> fileCount;
    QHash<qint64, std::shared_ptr<const Message>> messageByAttachmentId;
    bool mediaExhausted = false;
    bool loadingMoreMedia = false;

private:
    using Test = bool (*)(const Attachment &);
    QCoro::Task<> loadAll();
    QCoro::Task<> loadWhole(QString kind, QList<Attachment> &list, Test test);
    void absorb(const QList<Message> &page, QList<Attachment> &list, Test test);
    void readCounts(const QMap<QString, qint64> &counts);

    ChatService &m_service;
    QSet<qint64> m_seenAttachmentIds;       // also deleted ones: no later page brings them back
    Turns m_life;
};

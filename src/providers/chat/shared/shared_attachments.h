#pragma once

#include "shared_attachments_store.h"

#include <QObject>

class ChatProvider;
class V2Stack;

// What was shared in a chat, for the page that shows it: as the service lists it, else as far as the chat's messages are
// here. It lives as long as that page.
class SharedAttachments : public QObject
{
    Q_OBJECT

public:
    struct Sources
    {
        ChatProvider &chats;
        ChatService &service;
        const V2Stack &stack;
    };
    SharedAttachments(const Sources &sources, qint64 chatId);

    void start();                           // what is in memory is there at once

    qint64 chatId() const { return m_store.chatId; }
    bool isFromServer() const { return m_store.supported == true; }
    const QList<Attachment> &media() const { return m_media; }      // newest first, like the others
    const QList<Attachment> &audio() const { return m_audio; }
    const QList<Attachment> &files() const { return m_files; }
    qint64 mediaCount() const { return countOf(m_media, m_store.mediaCount); }
    qint64 audioCount() const { return countOf(m_audio, m_store.audioCount); }
    qint64 fileCount() const { return countOf(m_files, m_store.fileCount); }
    std::optional<Message> messageOf(qint64 attachmentId) const;
    QList<std::shared_ptr<const Message>> albumOf(const Message &part) const;   // oldest first, as far as it is here; none for a single message

    // All that there is after older ones have come; none when there is nothing further. Never fails.
    QCoro::Task<std::optional<QList<Attachment>>> loadMoreMedia();
    void remove(qint64 attachmentId);       // its message was deleted

signals:
    void changed();
    void mediaAppended();                   // in its place, when nothing else has changed
    void removed(const QList<qint64> &attachmentIds);      // wherever it was done

private:
    qint64 countOf(const QList<Attachment> &list, std::optional<qint64> told) const;
    void loadFromMemory();
    QCoro::Task<> loadFromDatabase();
    QCoro::Task<> loadEagerly();
    void adoptStore();
    void adoptOlderMedia();
    void restore(qint64 messageId);
    void removeWhere(const std::function<bool(qint64 messageId)> &isGone);

    Sources m_sources;
    const std::shared_ptr<void> m_whole;    // keeps all that the chat has in memory
    SharedAttachmentsStore m_store;
    QList<Attachment> m_media;
    QList<Attachment> m_audio;
    QList<Attachment> m_files;
    QHash<qint64, std::shared_ptr<const Message>> m_messageByAttachmentId;
    bool m_isListed;                        // the chat
    Turns m_life;
};

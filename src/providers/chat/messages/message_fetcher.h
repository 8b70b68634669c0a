#pragma once

#include "models/message.h"

#include <QCoroTask>

#include <functional>

struct ChatParts;

// Asks the service for messages. An answer tells of the moment when it was asked for: what has changed since then is
// changed in it as well, and when its chat was cleared meanwhile, it is asked for anew.
class MessageFetcher
{
public:
    // It owns all that it uses: it may be called later, and on the database thread.
    using Update = std::function<Message(const Message &)>;

    explicit MessageFetcher(ChatParts &parts) : m_parts(parts) {}

    // The question may be asked several times, and consist of several.
    using Question = std::function<QCoro::Task<QList<Message>>()>;
    QCoro::Task<QList<Message>> ask(qint64 chatId, Question question);                                        // throws
    QCoro::Task<QList<Message>> fetchPage(qint64 chatId, int count, std::optional<qint64> beforeId = {});     // throws
    QCoro::Task<std::optional<Message>> fetchMessage(qint64 chatId, qint64 messageId);                   // never fails

    void noteChange(qint64 messageId, const Update &update);
    void noteClear(qint64 chatId);
    void noteDeleted(qint64 messageId);
    // The user has changed a message, and until the service has heard of it, its answers tell the message as it was.
    void noteUntold(qint64 messageId, const Update &update) { m_untold.insert(messageId, QList<Update>{update}); }
    void noteTold(qint64 messageId, const QString &text);           // that of an earlier change leaves the newest
    bool isUntold(qint64 messageId) const { return m_untold.contains(messageId); }
    Message withUntold(Message message) const;
    void reset() { m_untold.clear(); }

private:
    struct Meanwhile                                    // since a question was asked
    {
        qint64 chatId;
        QHash<qint64, QList<Update>> changes;           // by message
        QList<qint64> deleted;                          // messages
        bool isCleared = false;
    };
    using MeanwhilePtr = std::shared_ptr<Meanwhile>;
    QList<MeanwhilePtr> open();
    QCoro::Task<QList<Message>> findOne(qint64 chatId, qint64 messageId);

    ChatParts &m_parts;
    QList<std::weak_ptr<Meanwhile>> m_open;             // each lives until its question is answered
    QHash<qint64, QList<Update>> m_untold;              // by message
};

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

    QCoro::Task<QList<Message>> fetchPage(qint64 chatId, int count, std::optional<qint64> beforeId = {});     // throws
    QCoro::Task<std::optional<Message>> fetchMessage(qint64 chatId, qint64 messageId);                   // never fails

    void noteChange(qint64 messageId, const Update &update);
    void noteClear(qint64 chatId);

private:
    struct Question
    {
        qint64 chatId;
        QHash<qint64, QList<Update>> changes;           // since it was asked, by message
        bool isOutdated = false;
        void bringUpToDate(Message &message) const;
    };
    using QuestionPtr = std::shared_ptr<Question>;
    QuestionPtr ask(qint64 chatId);
    QList<QuestionPtr> open();

    ChatParts &m_parts;
    QList<std::weak_ptr<Question>> m_questions;         // each lives until it is answered
};

#include "message_fetcher.h"

#include "message_store.h"
#include "providers/chat/chat_parts.h"
#include "services/chat/chat_service.h"

void MessageFetcher::Question::bringUpToDate(Message &message) const
{
    const QList<Update> updates = changes.value(message.id);
    for (const Update &update : updates)
        message = update(message);
}

MessageFetcher::QuestionPtr MessageFetcher::ask(qint64 chatId)
{
    const auto question = std::make_shared<Question>(Question{.chatId = chatId, .changes = {}});
    m_questions.append(question);
    return question;
}

QList<MessageFetcher::QuestionPtr> MessageFetcher::open()
{
    m_questions.removeIf([](const std::weak_ptr<Question> &question) { return question.expired(); });
    QList<QuestionPtr> open;
    for (const std::weak_ptr<Question> &question : std::as_const(m_questions))
        open.append(question.lock());
    return open;
}

void MessageFetcher::noteChange(qint64 messageId, const Update &update)
{
    for (const QuestionPtr &question : open())
        question->changes[messageId].append(update);
}

void MessageFetcher::noteClear(qint64 chatId)
{
    for (const QuestionPtr &question : open())
        question->isOutdated |= question->chatId == chatId;
}

QCoro::Task<QList<Message>> MessageFetcher::fetchPage(qint64 chatId, int count, std::optional<qint64> beforeId)
{
    const Turn session = m_parts.session.generation.current();
    QList<Message> page;
    QuestionPtr question;
    do {
        question = ask(chatId);
        page = co_await m_parts.services.chats.getMessages(chatId, count, beforeId);
        if (!session.isCurrent())
            co_return QList<Message>();
    } while (question->isOutdated);
    page.removeIf([=, this](const Message &message) { return m_parts.messages.isCleared(chatId, message.id); });
    for (Message &message : page)
        question->bringUpToDate(message);
    co_return page;
}

QCoro::Task<std::optional<Message>> MessageFetcher::fetchMessage(qint64 chatId, qint64 messageId)
{
    const Turn session = m_parts.session.generation.current();
    std::optional<Message> message;
    QuestionPtr question;
    do {
        question = ask(chatId);
        message = co_await m_parts.services.chats.fetchSingleMessage(chatId, messageId);
        if (!session.isCurrent() || !message)
            co_return std::nullopt;
    } while (question->isOutdated);
    if (m_parts.messages.isGone(chatId, messageId))
        co_return std::nullopt;
    question->bringUpToDate(*message);
    co_return message;
}

/*
 * Accompanies a question to the service with a record of what happens while it is under way, and
 * replays that record over the answer. ask() owns the record and the list here holds it weakly, so
 * it closes by itself when the question ends; the note methods write to the records that are open.
 * Changes the service hasn't heard of yet are kept apart and copied into each new record, so they
 * are replayed before those that come later.
 */
#include "message_fetcher.h"

#include "message_store.h"
#include "providers/chat/chat_parts.h"
#include "services/chat/chat_service.h"

QList<MessageFetcher::MeanwhilePtr> MessageFetcher::open()
{
    // The expired ones go first, so that lock() below yields no null pointer.
    m_open.removeIf([](const std::weak_ptr<Meanwhile> &meanwhile) { return meanwhile.expired(); });
    QList<MeanwhilePtr> open;
    for (const std::weak_ptr<Meanwhile> &meanwhile : std::as_const(m_open))
        open.append(meanwhile.lock());
    return open;
}

void MessageFetcher::noteChange(qint64 messageId, const Update &update)
{
    for (const MeanwhilePtr &meanwhile : open())
        meanwhile->changes[messageId].append(update);
}

void MessageFetcher::noteClear(qint64 chatId)
{
    for (const MeanwhilePtr &meanwhile : open())
        meanwhile->isCleared |= meanwhile->chatId == chatId;
}

void MessageFetcher::noteDeleted(qint64 messageId)
{
    for (const MeanwhilePtr &meanwhile : open())
        meanwhile->deleted.append(messageId);
}

void MessageFetcher::noteTold(qint64 messageId, const QString &text)
{
    // The untold changes are tried on an empty message, so that just the text they produce is
    // compared. When "a" is told while the newest change makes "b", the entry stays.
    Message changed;
    changed.id = messageId;
    if (withUntold(changed).text == text)
        m_untold.remove(messageId);
}

Message MessageFetcher::withUntold(Message message) const
{
    const QList<Update> changes = m_untold.value(message.id);
    for (const Update &change : changes)
        message = change(message);
    return message;
}

QCoro::Task<QList<Message>> MessageFetcher::ask(qint64 chatId, Question question)
{
    const Turn session = m_parts.session.generation.current();
    QList<Message> answer;
    MeanwhilePtr meanwhile;
    do {
        // A new record for each round: what was noted before the clear belongs to the discarded
        // answer, while untold changes are copied in again.
        meanwhile = std::make_shared<Meanwhile>();
        meanwhile->chatId = chatId;
        meanwhile->changes = m_untold;
        m_open.append(meanwhile);
        answer = co_await question();
        if (!session.isCurrent())
            co_return QList<Message>();
    } while (meanwhile->isCleared);
    for (const qint64 messageId : std::as_const(meanwhile->deleted))        // many pages may take longer than it is remembered
        m_parts.messages.shieldRecentlyDeleted(messageId);
    answer.removeIf([=, this](const Message &message) { return m_parts.messages.isCleared(chatId, message.id); });
    const auto changed = [&meanwhile](Message message) {
        const QList<Update> changes = meanwhile->changes.value(message.id);
        for (const Update &change : changes)
            message = change(message);
        return message;
    };
    for (Message &message : answer) {
        message = changed(message);
        // A quoted message may have changed although the reply has not. The quote is const and
        // shared, so a changed copy takes its place.
        if (message.replyTo && meanwhile->changes.contains(message.replyTo->id))
            message.replyTo = std::make_shared<const Message>(changed(*message.replyTo));
    }
    co_return answer;
}

QCoro::Task<QList<Message>> MessageFetcher::fetchPage(qint64 chatId, int count, std::optional<qint64> beforeId)
{
    return ask(chatId, [=, this] { return m_parts.services.chats.getMessages(chatId, count, beforeId); });
}

QCoro::Task<std::optional<Message>> MessageFetcher::fetchMessage(qint64 chatId, qint64 messageId)
{
    auto asking = ask(chatId, [=, this] { return findOne(chatId, messageId); });
    const QList<Message> found = co_await asking;
    // The message may have been deleted while the question was under way, so a found one is still
    // checked.
    if (found.isEmpty() || m_parts.messages.isRecentlyDeleted(messageId))
        co_return std::nullopt;
    co_return found.first();
}

QCoro::Task<QList<Message>> MessageFetcher::findOne(qint64 chatId, qint64 messageId)
{
    const auto message = co_await m_parts.services.chats.fetchSingleMessage(chatId, messageId);
    co_return message ? QList<Message>{*message} : QList<Message>();
}

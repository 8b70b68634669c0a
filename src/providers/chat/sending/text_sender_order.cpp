// Which text of a chat goes out when, whatever carries it. PlaceInLine tells which ones go first.

#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/message_store.h"
#include "reconnection.h"
#include "services/sync/untaken_texts.h"
#include "services/sync/v2_stack.h"
#include "temp_reconciler.h"
#include "text_sender.h"

const TextSender::Text &TextSender::known(qint64 tempId) const
{
    static const Text none{};
    const auto text = m_texts.find(tempId);
    return text == m_texts.end() ? none : text->second;
}

// It was deleted while it was in the line, or its chat has ended: then it waits for its author, who may be back there.
bool TextSender::isOver(qint64 chatId, qint64 tempId) const
{
    const MessagePtr temp = m_parts.messages.findLoadedMessage(chatId, tempId);
    return !temp || (temp->status == MessageStatus::failed && !known(tempId).isGivenUp);
}

PlaceInLine TextSender::placeOf(qint64 chatId, qint64 tempId) const
{
    PlaceInLine place{.id = tempId, .isOlderThanConnection = !m_parts.reconnection.hasRetriedBefore(tempId)};
    for (const MessagePtr &message : m_parts.messages.temporaryMessages(chatId)) {
        if (message->id == tempId)
            place.answeredId = message->replyToId.value_or(0);
        else if (message->status == MessageStatus::failed)
            place.loaded.insert(message->id);
        if (known(message->id).isGivenUp)
            place.givenUpDirectly.insert(message->id);
    }
    return place;
}

QCoro::Task<bool> TextSender::sendEarlierFirst(qint64 chatId, qint64 tempId)
{
    const Turn session = m_parts.session.generation.current();
    const QList<UnsentText> earlier = co_await textsBefore(chatId, placeOf(chatId, tempId));
    bool isBehind = false;
    for (const UnsentText &text : earlier) {
        if (!session.isCurrent())
            co_return false;
        if (known(text.id).state == Waiting || m_parts.temps.realIdForTemp(text.id))
            continue;
        const bool isInOutbox = text.isQueued() && isOutboxCarried(text.rowStatus) && !m_parts.services.untaken.isStuck(text.clientOpId);
        const bool isOnItsWay = isInOutbox || known(text.id).state == InLine || co_await takeUp(text.id);
        isBehind |= isOnItsWay;
    }
    co_return session.isCurrent() && (isBehind || isHeld(chatId, tempId));
}

QCoro::Task<QList<UnsentText>> TextSender::textsBefore(qint64 chatId, PlaceInLine place)
{
    QList<UnsentText> texts;
    if (!m_parts.services.stack.isReady())
        co_return texts;
    try {
        texts = co_await m_parts.services.stack.outbox().textsBefore(chatId, place);
    } catch (const std::exception &) {      // without the database there is no outbox
    }
    co_return texts;
}

// It was given up, is left of the last run, or the outbox doesn't get rid of it. Then both send it, with one key: it arrives once.
QCoro::Task<bool> TextSender::takeUp(qint64 tempId)
{
    const Turn session = m_parts.session.generation.current();
    const MessagePtr text = co_await m_parts.messages.loadUnsent(tempId);
    if (!session.isCurrent() || !text)
        co_return false;
    m_parts.messages.setStatus(text->chatId, tempId, MessageStatus::sending);
    m_parts.notify();
    driveV1Send(text->chatId, tempId);
    co_return true;
}

bool TextSender::isHeld(qint64 chatId, qint64 tempId) const
{
    return std::any_of(m_texts.begin(), m_texts.end(), [=, this](const auto &entry) {
        const auto &[id, text] = entry;
        return text.chatId == chatId && text.state == Waiting && id > tempId && !isStuck(chatId, id);
    });
}

bool TextSender::isStuck(qint64 chatId, qint64 tempId) const
{
    const MessagePtr text = m_parts.messages.findLoadedMessage(chatId, tempId);
    return text && m_parts.services.untaken.isStuck(text->clientOpId());
}

// An answer to a message that is itself on its way needs that one's real id first.

std::optional<qint64> TextSender::replyTarget(std::optional<qint64> messageId) const
{
    return messageId && *messageId < 0 ? m_parts.temps.realIdForTemp(*messageId) : messageId;
}

bool TextSender::awaitsReplyTarget(qint64 chatId, std::optional<qint64> messageId) const
{
    if (!messageId || replyTarget(messageId) || isStuck(chatId, *messageId))
        return false;
    const MessagePtr replied = m_parts.messages.findLoadedMessage(chatId, *messageId);
    return replied && replied->status == MessageStatus::sending;
}

// What was given up for its age

void TextSender::giveUpForAge(qint64 chatId, qint64 tempId)
{
    textOf(chatId, tempId).isGivenUp = true;
    m_parts.messages.setStatus(chatId, tempId, MessageStatus::failed);
}

QCoro::Task<MessageList> TextSender::givenUpTexts()
{
    const Turn session = m_parts.session.generation.current();
    MessageList texts;
    for (const qint64 chatId : m_parts.messages.chatIds()) {
        if (m_parts.messages.temporaryMessages(chatId).isEmpty())
            continue;
        PlaceInLine last = placeOf(chatId, -std::numeric_limits<qint64>::max());
        last.isOlderThanConnection = true;
        const QList<UnsentText> unsent = co_await textsBefore(chatId, last);
        if (!session.isCurrent())
            co_return MessageList();
        for (const UnsentText &text : unsent) {
            const MessagePtr message = m_parts.messages.findLoadedMessage(chatId, text.id);
            if (text.isQueued() || !message || message->status != MessageStatus::failed || message->text.isEmpty())
                continue;
            textOf(chatId, text.id).isGivenUp = true;
            texts.append(message);
        }
    }
    co_return texts;
}

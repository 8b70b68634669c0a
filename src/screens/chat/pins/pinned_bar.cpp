/*
 * Keeps the bar's rows and its index in step with the pinned messages and the conversation,
 * through refresh. Messages that the conversation lacks are loaded in the background and shown by
 * a placeholder until their body is known. Pinning and unpinning take two steps: a question is
 * stored and announced by asked, and confirm then starts what it describes.
 */
#include "pinned_bar.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/session_providers.h"
#include "screens/chat/list/conversation_list.h"
#include "services/transport/api_exception.h"
#include "texts/interface_text.h"
#include "utils/background.h"

PinnedBar::PinnedBar(SessionProviders &providers, ConversationList &list, const Chat &opened)
    : m_providers(providers), m_list(list), m_chatId(opened.id), m_isChannel(opened.isChannel())
{
    connect(&providers.pinnedMessages, &PinnedMessagesProvider::changed, this, [this] {
        refresh();
        loadShown();                                        // again, if it could not be had before
    });
    connect(&list, &ConversationList::shown, this, &PinnedBar::refresh);
    refresh();
}

QString PinnedBar::questionText() const
{
    return pinnedPreviewText(m_question.message.get(), m_providers.chat.list().getChat(m_chatId).get());
}

void PinnedBar::refresh()
{
    // A channel gets an empty list, which leaves the bar without rows and every later step without
    // work.
    const QList<qint64> ids = m_isChannel ? QList<qint64>() : m_providers.pinnedMessages.getPinnedMessageIds(m_chatId);
    const ChatPtr chat = m_providers.chat.list().getChat(m_chatId);
    QList<PinnedMessage> all;
    for (const qint64 id : ids) {
        if (!m_providers.chat.messages().isGone(m_chatId, id))         // the service may have yet to hear of that
            all.append(PinnedMessage::of(id, messageOf(id).get(), chat.get()));
    }
    // The place is kept, not the message: index 4 with three pins left falls back to 0.
    const int index = m_index < all.size() ? m_index : 0;
    const bool isOther = std::exchange(m_index, index) != index;
    // show must stay first in this condition. It also updates the model, and behind isOther it
    // would be skipped whenever the index changed.
    if (!m_all.show(all) && !isOther)
        return;
    emit changed();
    loadShown();                                            // the list may have had it, and shows other messages now
}

MessagePtr PinnedBar::messageOf(qint64 id) const
{
    // The conversation's own message comes before the copy that was kept with the pins.
    if (const MessagePtr message = m_list.find(id))
        return message;
    const std::optional<Message> kept = m_providers.pinnedMessages.getPinnedMessageBody(m_chatId, id);
    return kept ? std::make_shared<const Message>(*kept) : nullptr;
}

void PinnedBar::loadShown()
{
    if (count() > 0)
        load(shown().id);
}

void PinnedBar::load(qint64 id)
{
    if (!m_list.find(id))
        inBackground(m_providers.pinnedMessages.ensurePinnedBodyLoaded(m_chatId, id));
}

void PinnedBar::loadAll()
{
    for (int row = 0; row < count(); ++row)
        load(m_all.message(row).id);
}

void PinnedBar::follow()
{
    // Also keeps the remainder below from dividing by zero.
    if (count() == 0)
        return;
    // Taken before the index moves on: with three pins and index 2 it scrolls to the third, while
    // the bar already shows the first.
    const qint64 id = shown().id;
    m_index = (m_index + 1) % count();
    emit changed();
    loadShown();
    inBackground(m_list.scrollToMessage(id));
}

void PinnedBar::open(int index)
{
    if (index < 0 || index >= count())
        return;
    m_index = index;
    emit changed();
    inBackground(m_list.scrollToMessage(shown().id));
}

// Changes

void PinnedBar::askToToggle(const MessagePtr &message)
{
    // The direction is settled when the question is asked, so confirm does what the user read even
    // if the pin has changed since.
    ask({message->id, message, !m_providers.pinnedMessages.isPinned(m_chatId, message->id)});
}

void PinnedBar::askToUnpin(qint64 messageId)
{
    // The message may be null here, as unpinning needs only the id.
    ask({messageId, messageOf(messageId), false});
}

void PinnedBar::ask(const Question &question)
{
    m_question = question;
    emit asked();
}

void PinnedBar::confirm()
{
    // isPinning is set by askToToggle alone, which has a message, so pin never gets a null one.
    inBackground(m_question.isPinning ? pin(m_question.message) : unpin(m_question.messageId));
}

// Both go on when the chat is closed.
QCoro::Task<> PinnedBar::pin(MessagePtr message)
{
    // Copied before the first wait, because this object may be gone after it. Nothing below may
    // touch a member.
    SessionProviders &providers = m_providers;
    const Turn session = providers.chat.session().generation.current();
    const qint64 chatId = m_chatId;
    QString refusal;
    try {
        Message pinned = *message;                          // it may have been sent while the user was asked
        // A message that has been sent by now has a real id, which replaces the temporary one;
        // else the id stays as it is.
        pinned.id = providers.chat.temps().realIdForTemp(pinned.id).value_or(pinned.id);
        // QCoro starts a task at once, so the request is on its way while the body is cached, and
        // the cache doesn't wait for the answer.
        auto pinning = providers.pinnedMessages.pin(chatId, pinned.id);
        providers.pinnedMessages.cachePinnedBody(chatId, pinned);
        co_await pinning;
        co_return;
    } catch (const ApiException &error) {
        refusal = error.status == 422 ? fixedText<"tooManyPins">() : fixedText<"couldNotPin">();
    } catch (const std::exception &) {
        refusal = fixedText<"couldNotPin">();
    }
    // A failure that arrives after the session has changed is no longer reported.
    if (session.isCurrent())
        emit providers.pinnedMessages.refused(chatId, refusal);
}

QCoro::Task<> PinnedBar::unpin(qint64 messageId)
{
    SessionProviders &providers = m_providers;
    const Turn session = providers.chat.session().generation.current();
    const qint64 chatId = m_chatId;
    try {
        co_await providers.pinnedMessages.unpin(chatId, messageId);
        // Success ends here; only a failure gets to the refusal below.
        co_return;
    } catch (const std::exception &) {                      // the provider has logged why
    }
    if (session.isCurrent())
        emit providers.pinnedMessages.refused(chatId, fixedText<"couldNotUnpin">());
}

/*
 * Turns a chat id or a user id into a chat and hands it out through opened(). A listed chat is
 * handed out within open() itself, another is fetched or made in the background. Both entry points
 * advance m_life, so a newer request silences a waiting one: after open(5) and open(6), a late
 * reply for 5 is dropped.
 */
#include "chat_door.h"

#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "services/chat/chat_service.h"
#include "utils/background.h"
#include "widgets/toast/app_toast.h"

ChatDoor::ChatDoor(SessionProviders &providers, AppToast &toast, const Texts &texts)
    : m_providers(providers), m_toast(toast), m_texts(texts)
{
}

void ChatDoor::open(qint64 chatId, bool isAnswer)
{
    // Comes before the coroutine starts, which takes the current turn as its own; advanced
    // afterwards, that turn would be outdated at once.
    m_life.next();
    if (const ChatPtr known = m_providers.chat.list().getChat(chatId))
        emit opened(*known, isAnswer);
    else
        inBackground(fetch(chatId, isAnswer));
}

QCoro::Task<> ChatDoor::fetch(qint64 chatId, bool isAnswer)
{
    // The turn tells whether a newer request has come, the session whether the reply still belongs
    // to the one that asked.
    const Turn turn = m_life.current(), session = m_providers.chat.session().generation.current();
    try {
        const Chat chat = co_await m_providers.chatService.getChatInfo(chatId);
        if (turn.isCurrent() && session.isCurrent())
            emit opened(chat, isAnswer);
    } catch (const std::exception &error) {
        // Logged in any case, but shown to the user just while the answer is still wanted.
        qInfo("the chat %lld can't be opened: %s", static_cast<long long>(chatId), error.what());
        if (turn.isCurrent() && session.isCurrent())
            m_toast.show(m_texts.get<"couldNotOpenChat">(), {.isError = true});
    }
}

void ChatDoor::openWith(qint64 userId)
{
    m_life.next();
    inBackground(obtain(userId));
}

// Made by the service before anything can be written in it: a chat without an id of its own could deliver nothing.
QCoro::Task<> ChatDoor::obtain(qint64 userId)
{
    const Turn turn = m_life.current(), session = m_providers.chat.session().generation.current();
    const ChatPtr made = co_await m_providers.chat.list().createChat(userId);
    if (!turn.isCurrent() || !session.isCurrent())
        co_return;
    // A null chat is taken as failure. The true marks the chat as the answer to what the user has
    // just chosen.
    if (made)
        emit opened(*made, true);
    else
        m_toast.show(m_texts.get<"couldNotOpenChat">(), {.isError = true});
}

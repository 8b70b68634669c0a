/*
 * Shows an incoming contact request and sends the user's answer to it. refresh() derives the open
 * state and the name from the listed chat, while accept(), reject() and block() share one
 * coroutine, answer(), which is told by a member pointer what to call. While one answer is on its
 * way, m_isBusy turns further ones down.
 */
#include "contact_request.h"

#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/contact_actions.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "screens/home/list/chat_row_look.h"
#include "utils/background.h"

using namespace Qt::StringLiterals;

void ContactRequest::accept() { inBackground(answer(&ContactActions::acceptContactFromChat)); }
void ContactRequest::reject() { inBackground(answer(&ContactActions::rejectContactFromChat)); }
void ContactRequest::block() { inBackground(answer(&ContactActions::blockUserFromChat)); }

QCoro::Task<> ContactRequest::answer(Action action)
{
    const User *peer = record() ? record()->otherMember(providers().chat.session().currentUserId) : nullptr;
    if (m_isBusy || !peer)
        co_return;
    SessionProviders &all = providers();                    // they stay when the chat is left
    // The screen may go or the session may change during the wait, so what is needed afterwards is
    // copied into locals, and no member is touched until life has been checked.
    const Turn life = m_life.current(), session = all.chat.session().generation.current();
    const qint64 chat = chatId();
    m_isBusy = true;
    emit changed();
    auto answered = (all.chat.contacts().*action)(peer->id);
    const bool isDone = co_await answered;
    // Sent through the contacts provider before life is checked, so a failure is reported even
    // after the chat has been left.
    if (!isDone && session.isCurrent())
        emit all.contacts.refused(chat, fixedText<"contactAnswerFailed">());
    if (!life.isCurrent())
        co_return;
    m_isBusy = false;
    emit changed();
    if (action == &ContactActions::blockUserFromChat) {
        // setChatId() may have pointed this object at another chat meanwhile, and that one is not
        // to be left.
        if (chat == chatId())
            emit blocked();
        co_return;
    }
    if (!isDone)
        co_return;
    if (action == &ContactActions::acceptContactFromChat)
        inBackground(providers().contacts.loadContacts());
    inBackground(providers().chat.list().loadChats());
}

void ContactRequest::refresh()
{
    const ChatPtr chat = listed();
    const bool wasOpen = std::exchange(m_isOpen, chat && chat->contactStatus == "pending_in"_L1);
    QString name;
    if (m_isOpen) {
        ChatSurroundings around{.myUserId = providers().chat.session().currentUserId};
        if (const User *partner = partnerIn(*chat, around.myUserId))
            around.nickname = providers().nicknames.nickname(partner->id);
        name = chatTitle(*chat, around, texts());
    }
    // The exchange stands first because || stops at the first true: placed second, it would be
    // skipped when a request has just opened, and the old name would stay.
    if (std::exchange(m_name, name) != name || wasOpen != m_isOpen)
        emit changed();
}

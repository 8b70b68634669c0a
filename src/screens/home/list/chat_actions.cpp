/*
 * Carries out what the user chooses in a chat's menu and gathers what the menu and its questions
 * need to show. Simple actions are handed to the chat list and run in the background, so the
 * caller gets no result. Deleting goes further: it clears the chat's pins or reports a refusal,
 * and then closes the chat if it is the open one. Leaving a channel first unsubscribes and then
 * takes the same path. Waiting steps compare turns taken beforehand, so an answer that comes after
 * a change of session is dropped.
 */
#include "chat_actions.h"

#include "chat_row_look.h"
#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/news/news.h"
#include "providers/session_providers.h"
#include "screens/home/open_chat.h"
#include "services/news/news_service.h"
#include "utils/background.h"
#include "utils/dead_media_urls.h"
#include "widgets/toast/app_toast.h"

ChatActions::ChatActions(SessionProviders &providers, OpenChat &openChat, const Texts &texts, AppToast &toast)
    : m_providers(providers), m_openChat(openChat), m_texts(texts), m_toast(toast)
{
}

QList<ChatMenuItem> ChatActions::menuOf(qint64 chatId) const
{
    const ChatList &list = m_providers.chat.list();
    const ChatPtr chat = list.getChat(chatId);
    const Language language = m_texts.isRussian() ? Language::Russian : Language::English;
    const auto me = m_providers.chat.session().currentUserId;
    // A chat that has left the list gives an empty menu.
    return chat ? chatMenu(*chat, me, list.isChatPinned(chatId), list.isChatHidden(chatId), language) : QList<ChatMenuItem>();
}

ChatInQuestion ChatActions::about(qint64 chatId) const
{
    const ChatPtr chat = m_providers.chat.list().getChat(chatId);
    if (!chat)
        return {};
    const auto me = m_providers.chat.session().currentUserId;
    const User *partner = partnerIn(*chat, me);
    ChatInQuestion question;
    question.id = chatId;
    question.name = chat->displayNameFor(me);
    // The partner's own picture is preferred; without a partner, or when that picture is empty,
    // the chat's picture is used.
    question.avatarUrl = DeadMediaUrls::avatarUrl(partner && !partner->avatar.isEmpty() ? partner->avatar : chat->avatar);
    question.partnerId = partner ? partner->id : 0;
    question.partnerName = partner ? partner->name : QString();
    question.isChannel = chat->isChannel();
    // In a group this takes an admin, while in a personal chat either side may do it.
    question.canClearForEveryone = chat->isPersonal() || (chat->isGroup() && chat->isAdmin());
    return question;
}

void ChatActions::togglePin(qint64 chatId) { inBackground(m_providers.chat.list().togglePinChat(chatId)); }
void ChatActions::toggleMute(qint64 chatId) { inBackground(m_providers.chat.list().toggleMute(chatId)); }
void ChatActions::hide(qint64 chatId) { inBackground(m_providers.chat.list().hideChat(chatId)); }
void ChatActions::unhide(qint64 chatId) { m_providers.chat.list().unhideChat(chatId); }
void ChatActions::clear(qint64 chatId, bool forEveryone) { inBackground(m_providers.chat.list().clearChat(chatId, forEveryone)); }
void ChatActions::remove(qint64 chatId, bool forEveryone) { inBackground(removeChat(chatId, forEveryone)); }

QCoro::Task<bool> deleteChatAndTell(SessionProviders &providers, const Texts &texts, QPointer<AppToast> toast, qint64 chatId,
                                    bool forEveryone)
{
    // Read before the wait, so that texts isn't needed once the coroutine resumes.
    const QString refusal = forEveryone ? fixedText<"couldNotDeleteForBoth">() : texts.get<"couldNotDeleteChat">();
    const Turn session = providers.chat.session().generation.current();
    const bool isDeleted = co_await providers.chat.list().deleteChat(chatId, forEveryone);
    // After a change of session the result belongs to the former one: pins stay untouched, no
    // toast appears, and false keeps the caller from closing a chat.
    if (!session.isCurrent())
        co_return false;
    if (isDeleted)
        providers.pinnedMessages.clearChatLocal(chatId);
    else if (toast)
        toast->tell(refusal, true);
    co_return isDeleted;
}

QCoro::Task<> ChatActions::removeChat(qint64 chatId, bool forEveryone)
{
    const Turn life = m_life.current();
    const bool isDeleted = co_await deleteChatAndTell(m_providers, m_texts, &m_toast, chatId, forEveryone);
    // The turn is tested first because m_openChat is read through this object, which may be gone
    // by now. The ids are compared after the wait, as the user may have opened another chat
    // meanwhile.
    if (isDeleted && life.isCurrent() && m_openChat.id() == chatId)
        m_openChat.close();
}

void ChatActions::leaveChannel(qint64 chatId)
{
    // The name is copied into the coroutine, which therefore doesn't depend on the chat staying in
    // the list.
    if (const ChatPtr chat = m_providers.chat.list().getChat(chatId))
        inBackground(unsubscribeAndRemove(chatId, chat->name));
}

// A channel that can't be found, or not be left, still goes as a chat.
QCoro::Task<> ChatActions::unsubscribeAndRemove(qint64 chatId, QString name)
{
    const Turn life = m_life.current(), session = m_providers.chat.session().generation.current();
    NewsService &news = m_providers.news.service;
    const QList<NewsChannel> channels = co_await news.searchChannels(name);
    // The pointer leads into channels, which lives in the coroutine's frame and so outlasts the
    // next wait.
    if (const NewsChannel *channel = NewsChannel::ofChat(channels, chatId, name)) {
        try {
            co_await news.subscribe(channel->id, false);
        } catch (const std::exception &error) {
            // A failed unsubscribe is only logged, and the deletion below goes on.
            qWarning("[News] unsubscribe error: %s", error.what());
        }
    }
    // Both turns are checked before removeChat is called, since it uses members and the current
    // session.
    if (life.isCurrent() && session.isCurrent())
        co_await removeChat(chatId, false);
}

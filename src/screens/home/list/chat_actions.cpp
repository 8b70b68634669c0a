#include "chat_actions.h"

#include "chat_row_look.h"
#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/pinned_messages_provider.h"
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
    const ChatProvider &chats = m_providers.chat;
    const ChatPtr chat = m_providers.chat.list().getChat(chatId);
    const Language language = m_texts.isRussian() ? Language::Russian : Language::English;
    return chat ? chatMenu(*chat, chats.session().currentUserId, m_providers.chat.list().isChatPinned(chatId), language) : QList<ChatMenuItem>();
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
    question.avatarUrl = DeadMediaUrls::avatarUrl(partner && !partner->avatar.isEmpty() ? partner->avatar : chat->avatar);
    question.partnerId = partner ? partner->id : 0;
    question.partnerName = partner ? partner->name : QString();
    question.isChannel = chat->isChannel();
    question.canClearForEveryone = chat->isPersonal() || (chat->isGroup() && chat->isAdmin());
    return question;
}

void ChatActions::togglePin(qint64 chatId) { inBackground(m_providers.chat.list().togglePinChat(chatId)); }
void ChatActions::toggleMute(qint64 chatId) { inBackground(m_providers.chat.list().toggleMute(chatId)); }
void ChatActions::hide(qint64 chatId) { inBackground(m_providers.chat.list().hideChat(chatId)); }
void ChatActions::clear(qint64 chatId, bool forEveryone) { inBackground(m_providers.chat.list().clearChat(chatId, forEveryone)); }
void ChatActions::remove(qint64 chatId, bool forEveryone) { inBackground(removeChat(chatId, forEveryone)); }

QCoro::Task<> ChatActions::removeChat(qint64 chatId, bool forEveryone)
{
    const Turn life = m_life.current(), session = m_providers.chat.session().generation.current();
    PinnedMessagesProvider &pins = m_providers.pinnedMessages;
    const bool isDeleted = co_await m_providers.chat.list().deleteChat(chatId, forEveryone);
    if (isDeleted && session.isCurrent())
        pins.clearChatLocal(chatId);
    if (!life.isCurrent() || !session.isCurrent())
        co_return;
    if (!isDeleted)
        m_toast.show(forEveryone ? fixedText<"couldNotDeleteForBoth">() : fixedText<"couldNotDeleteChat">(), {.isError = true});
    else if (m_openChat.id() == chatId)
        m_openChat.close();
}

void ChatActions::leaveChannel(qint64 chatId)
{
    if (const ChatPtr chat = m_providers.chat.list().getChat(chatId))
        inBackground(unsubscribeAndRemove(chatId, chat->name));
}

// A channel that can't be found, or not be left, still goes as a chat.
QCoro::Task<> ChatActions::unsubscribeAndRemove(qint64 chatId, QString name)
{
    const Turn life = m_life.current(), session = m_providers.chat.session().generation.current();
    NewsService news(m_providers.api);
    const QList<NewsChannel> channels = co_await news.searchChannels(name);
    if (const NewsChannel *channel = NewsChannel::ofChat(channels, chatId, name)) {
        try {
            co_await news.subscribe(channel->id, false);
        } catch (const std::exception &error) {
            qWarning("[News] unsubscribe error: %s", error.what());
        }
    }
    if (life.isCurrent() && session.isCurrent())
        co_await removeChat(chatId, false);
}

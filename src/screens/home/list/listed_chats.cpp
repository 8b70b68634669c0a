/*
 * Gathers what the sidebar needs to draw its chats. Changes of the chats, nicknames, security or
 * texts all lead to refresh(), which renews the self chat's look and the stored count and loading
 * flag, then tells the rows. The looks of the other chats aren't kept here: lookOf() builds one
 * from the providers whenever it is asked.
 */
#include "listed_chats.h"

#include "l10n/texts.h"
#include "providers/account/security_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/session_providers.h"

ListedChats::ListedChats(SessionProviders &providers, const Texts &texts)
    : m_providers(providers), m_texts(texts), m_model(providers.chat)
{
    connect(&providers.chat, &ChatProvider::changed, this, &ListedChats::refresh);
    connect(&providers.nicknames, &NicknameProvider::changed, this, &ListedChats::refresh);
    connect(&providers.security, &SecurityProvider::changed, this, &ListedChats::refresh);
    connect(&texts, &Texts::changed, this, &ListedChats::refresh);
    refresh();
}

void ListedChats::setOpen()
{
    m_isOpen = true;
    refresh();
    // isEmpty() also depends on the open flag, which refresh() doesn't compare, so the change is
    // told here.
    emit changed();
}

void ListedChats::refresh()
{
    const ChatList &list = m_providers.chat.list();
    const ChatPtr self = list.selfChat();
    // Until a self chat exists, its row has nothing but a title.
    m_selfChat.show(self ? lookOf(*self) : ChatRowLook{.title = m_texts.get<"savedMessages">()});
    // Compared before the members are overwritten, or no change would be noticed. rowsChanged()
    // goes out regardless, since a look can change while the count stays.
    const bool isSame = m_isLoading == list.isLoadingChats() && m_count == m_model.rowCount();
    m_isLoading = list.isLoadingChats();
    m_count = m_model.rowCount();
    if (!isSame)
        emit changed();
    emit rowsChanged();
}

ChatRowLook ListedChats::lookOf(const Chat &chat) const
{
    ChatProvider &chats = m_providers.chat;
    ChatSurroundings around;
    around.myUserId = chats.session().currentUserId;
    around.isPinned = chats.list().isChatPinned(chat.id);
    around.hasUnseenReactions = !chats.reactions().getUnseenReactionIds(chat.id).isEmpty();
    around.hasPin = m_providers.security.isChatPinEnabled(chat.id);
    around.isLocked = m_providers.security.isChatLocked(chat.id);
    // Without a partner the nickname and status keep their defaults.
    if (const User *partner = partnerIn(chat, around.myUserId)) {
        around.nickname = m_providers.nicknames.nickname(partner->id);
        around.status = chats.presence().getUserStatus(partner->id);
    }
    return chatRowLook(chat, around, m_texts);
}

void ListedChats::dress(ChatRowItem *row) const
{
    // A chat that the list doesn't know leaves the row as it was.
    if (const ChatPtr chat = m_providers.chat.list().getChat(row->chatId()))
        row->chat()->show(lookOf(*chat));
}

void ListedChats::toggleHidden()
{
    m_model.setShowsHidden(!m_model.showsHidden());
    refresh();
}

void ListedChats::coverHidden()
{
    if (m_model.showsHidden())
        toggleHidden();
}

#include "conversation_head.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/session_providers.h"
#include "screens/home/list/chat_row_look.h"
#include "utils/background.h"

void ConversationHead::clearChat(bool forEveryone)
{
    inBackground(providers().chat.list().clearChat(chatId(), forEveryone));
}

void ConversationHead::refresh()
{
    const ChatPtr current = listed();
    const ChatPtr chat = current ? current : record();
    ChatProvider &chats = providers().chat;
    const NicknameProvider &nicknames = providers().nicknames;
    const PresenceTracker &tracker = chats.presence();
    ChatSurroundings around{.myUserId = chats.session().currentUserId};
    ChatPresence presence{.membersOnline = tracker.getGroupOnlineCount(chatId())};
    QString peerAvatar;
    if (const User *partner = partnerIn(*chat, around.myUserId)) {
        around.nickname = nicknames.nickname(partner->id);
        around.status = presence.status = tracker.getUserStatus(partner->id);
        presence.isViewing = tracker.isViewingChat(chatId(), partner->id);
        if (const auto profile = chats.memory().getUserInfo(partner->id))
            peerAvatar = profile->avatar;
    }
    if (const auto typist = tracker.getTypingUserId(chatId())) {
        presence.typist = nicknames.displayName(*typist, tracker.getTypingUser(chatId()));
        const auto status = tracker.getUserStatus(*typist);
        presence.isTypistSmart = status && status->isSmart;
    }
    const HeaderLook look = headerLook(*chat, *record(), around, peerAvatar, presence, texts());
    if (look == m_look)
        return;
    m_look = look;
    emit changed();
}

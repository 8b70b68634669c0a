/*
 * Works out what the header of an open chat shows and opens the profile behind it. refresh()
 * gathers nickname, status, typist and profile picture from the providers, hands them to
 * headerLook() and emits changed when the result differs from m_look. The chat as listed now is
 * preferred, with the record from its opening as the fallback. Group pages, searches and jumps to
 * a message are passed on as signals.
 */
#include "conversation_head.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/chat/people/public_profiles.h"
#include "providers/session_providers.h"
#include "screens/home/list/chat_row_look.h"
#include "screens/news/shown_channel.h"
#include "screens/profile/card/card_subject.h"
#include "utils/background.h"

#include <QPointer>
#include <QQmlEngine>

void ConversationHead::clearChat(bool forEveryone)
{
    inBackground(providers().chat.list().clearChat(chatId(), forEveryone));
}

void ConversationHead::openProfile()
{
    const ChatPtr chat = listed() ? listed() : record();
    if (chat->isChannel())
        openChannelProfile(qmlEngine(this), nullptr, chat.get());
    else if (chat->isGroup())
        emit groupPageWanted(chat);
    else if (const User *partner = partnerIn(*chat, providers().chat.session().currentUserId))
        openCard(*chat, *partner);
}

// The partner comes by value because it is altered here: the zid and avatar from the user's own
// profile win over the chat's copy, but an empty one leaves the chat's value.
void ConversationHead::openCard(const Chat &chat, User partner)
{
    if (const auto profile = providers().chat.profiles().getUserInfo(partner.id)) {
        partner.zid = profile->zid.isEmpty() ? partner.zid : profile->zid;
        partner.avatar = profile->avatar.isEmpty() ? partner.avatar : profile->avatar;
    }
    // The card's callbacks may be called after the header is gone, so they hold a QPointer, which
    // turns null when the header is destroyed.
    const QPointer self(this);
    CardSubject subject{partner, chat.id, chat.contactStatus, providers().chat.list().isBlocked(chat)};
    subject.onSearch = [self] {
        if (self)
            emit self->searchWanted();
    };
    subject.onOpenMessage = [self](qint64 messageId) {
        if (self)
            emit self->messageWanted(messageId);
    };
    showUserProfileModal(qmlEngine(this), subject);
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
        // Goes two ways: around.status helps decide whether the title is bright, presence.status
        // what the line below says.
        around.status = presence.status = tracker.getUserStatus(partner->id);
        presence.isViewing = tracker.isViewingChat(chatId(), partner->id);
        if (const auto profile = chats.profiles().getUserInfo(partner->id))
            peerAvatar = profile->avatar;
    }
    // Goes by the typist's id rather than the partner's, so it works for a group as well; a typist
    // of unknown status counts as not smart.
    if (const auto typist = tracker.getTypingUserId(chatId())) {
        presence.typist = nicknames.displayName(*typist, tracker.getTypingUser(chatId()));
        const auto status = tracker.getUserStatus(*typist);
        presence.isTypistSmart = status && status->isSmart;
    }
    const HeaderLook look = headerLook(*chat, *record(), around, peerAvatar, presence, texts());
    // follow() also runs for changes that have nothing to do with this chat; comparing the looks
    // keeps QML from being told of those.
    if (look == m_look)
        return;
    m_look = look;
    emit changed();
}

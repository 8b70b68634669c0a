/*
 * Keeps the one chat that is open and the message it opens at. Every way in ends in open(), which
 * stores the chat and emits the signals, and follow() keeps the record up to date or closes it as
 * the chat list changes. Opening, closing and fetching each take a new turn, which makes the
 * earlier ones stale.
 */
#include "open_chat.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/warm_up.h"
#include "utils/background.h"

OpenChat::OpenChat(ChatProvider &chats) : m_chats(chats)
{
    connect(&chats, &ChatProvider::changed, this, &OpenChat::follow);
    connect(&chats, &ChatProvider::openChatRequested, this, [this](const Chat &chat, qint64 messageId, bool isFromNotification) {
        // Set only around open(), so that directly connected listeners see it during the signals.
        m_isFromNotification = isFromNotification;              // else it opens where the user was reading
        open(std::make_shared<const Chat>(chat), messageId);
        m_isFromNotification = false;
    });
}

bool OpenChat::isSelfChat() const
{
    return m_chat && m_chat->isSelfChat(m_chats.session().currentUserId);
}

void OpenChat::open(const ChatPtr &chat, qint64 targetMessageId)
{
    constexpr int warmedPhotos = 16;
    m_choices.next();
    m_chats.warmUp().warmChatPixels(chat->id, warmedPhotos);
    // Worked out before the members change. Asking for a particular message always counts as a
    // change, so the same message can be sought again.
    const bool isSame = chat->id == id() && targetMessageId == 0 && m_targetMessageId == 0;
    m_chat = chat;
    m_isListed = bool(m_chats.list().getChat(chat->id));
    m_chats.list().noteOpened(chat->id);
    m_targetMessageId = targetMessageId;
    if (!isSame)
        emit changed();
    emit opened();
}

void OpenChat::select(qint64 chatId)
{
    if (const ChatPtr chat = m_chats.list().getChat(chatId))
        open(chat);
}

void OpenChat::selectSelfChat()
{
    if (const ChatPtr chat = m_chats.list().selfChat())
        open(chat);
    else
        inBackground(obtainSelfChat());
}

QCoro::Task<> OpenChat::obtainSelfChat()
{
    const Turn choice = m_choices.next();
    const ChatPtr chat = co_await m_chats.list().getOrCreateSelfChat();
    // If another chat was opened or this one closed during the wait, the result is dropped.
    if (choice.isCurrent() && chat)
        open(chat);
}

void OpenChat::close()
{
    m_choices.next();
    m_chat.reset();
    m_targetMessageId = 0;
    emit changed();
}

// A chat that was deleted or left closes. A new one isn't listed yet, nor is a channel that is only looked at.
void OpenChat::follow()
{
    if (!m_chat)
        return;
    if (const ChatPtr chat = m_chats.list().getChat(m_chat->id)) {
        m_chat = chat;
        // Remembered, so that hasEnded() can tell a chat that left the list from one that never
        // was there.
        m_isListed = true;
    } else if (m_chats.list().hasEnded(*m_chat, m_isListed)) {
        close();
    }
}

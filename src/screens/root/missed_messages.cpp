#include "missed_messages.h"

#include "providers/chat/chat_notices.h"
#include "providers/chat/list/chat_list.h"
#include "utils/notification_log.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

static constexpr milliseconds longestDelay = 1h;            // what is older than that is no news

MissedMessages::MissedMessages(ChatProvider &chats) : m_chats(chats)
{
    const ChatNotices *notices = &chats.notices();
    connect(notices, &ChatNotices::lineLost, this, &MissedMessages::noteLoss);
    connect(notices, &ChatNotices::caughtUp, this, &MissedMessages::catchUp);
    connect(notices, &ChatNotices::messageArrived, this, [this](const Message &message) {
        Known &known = m_known[message.chatId];
        known.newest = std::max(known.newest, message.id);
        known.unread = std::numeric_limits<int>::max();     // whatever came before it: its chat is told
        m_behindNotices.remove(message.chatId);
    });
    connect(notices, &ChatNotices::accountLeft, this, [this] {
        m_line = Unknown;
        m_known.clear();
        m_behindNotices.clear();
    });
    connect(&chats, &ChatProvider::changed, this, &MissedMessages::lookBehindNotices);
}

// It may be lost again before the chats have come.
void MissedMessages::noteLoss()
{
    if (m_line != Heard)
        return;
    m_line = Lost;
    noteWhatIsListed();
}

void MissedMessages::noteWhatIsListed()
{
    m_known.clear();
    for (const ChatPtr &chat : m_chats.list().table().rows())
        m_known.insert(chat->id, {chat->lastMessage ? chat->lastMessage->id : 0, chat->unreadCount});
}

void MissedMessages::catchUp()
{
    m_hasSounded = false;
    m_behindNotices.clear();
    if (std::exchange(m_line, Heard) != Unknown) {
        emit m_chats.notices().lookWanted();
        for (const QList<ChatPtr> chats = m_chats.list().chats(); const ChatPtr &chat : chats) {
            if (const Known known = m_known.value(chat->id); !isSettled(*chat, known))
                m_behindNotices.insert(chat->id, known);
        }
    } else {
        DebugLogService::push(u"no notifications of what came before the first connection"_s);
    }
    noteWhatIsListed();
}

void MissedMessages::lookBehindNotices()
{
    m_behindNotices.removeIf([this](const auto &waiting) {
        const ChatPtr chat = m_chats.list().getChat(waiting.key());
        return !chat || isSettled(*chat, waiting.value());
    });
}

bool MissedMessages::isSettled(const Chat &chat, const Known &known)
{
    const ChatSession &session = m_chats.session();
    const auto &last = chat.lastMessage;
    const char *silence = session.isLookingAt(chat.id) ? "the chat is in view"      // where it is soon read, too
        : chat.unreadCount < 1 ? "it is read" : chat.isMuted ? "the chat is muted" : nullptr;
    if (!last || last->isSystem() || last->id <= known.newest) {
        const bool hasMore = chat.unreadCount > known.unread;
        if (silence && hasMore)
            logNoNotification(chat.id, last ? last->id : 0, silence);
        return silence || !hasMore;
    }
    if (session.isMe(last->userId))
        return true;
    if (!silence && last->createdAt.msecsTo(Clock::current().now()) > longestDelay.count())
        silence = "it came more than an hour ago";
    if (silence) {
        logNoNotification(chat.id, last->id, silence);
        return true;
    }
    m_chats.list().countUnread(chat.id, last->id);          // its event may be on its way, and is to tell nothing
    if (!std::exchange(m_hasSounded, true))
        emit m_chats.notices().messageSoundDue();
    emit found(*last);
    return true;
}

#include "fresh_reactions.h"

#include "providers/chat/chat_provider.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;

FreshReactions::FreshReactions(ChatProvider &chats)
{
    connect(&chats, &ChatProvider::reactionChanged, this, [this, &chats](qint64 messageId, qint64 userId) {
        if (userId != 0 && !chats.session().isMe(userId))
            show(messageId, false);
    });
}

void FreshReactions::noteOwn(qint64 messageId)
{
    show(messageId, true);
}

QCoro::Task<> FreshReactions::show(qint64 messageId, bool isOwn)
{
    const Turn life = m_life.current();
    m_all.insert(messageId);
    if (isOwn)
        m_own.insert(messageId);
    emit changed();
    co_await sleepFor(1500ms);
    if (!life.isCurrent())
        co_return;
    m_all.remove(messageId);
    if (isOwn)
        m_own.remove(messageId);
    emit changed();
}

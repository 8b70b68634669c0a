#include "fresh_reactions.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/session_providers.h"
#include "screens/chat/list/conversation_list.h"
#include "utils/background.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;

FreshReactions::FreshReactions(SessionProviders &providers, ConversationList &list, qint64 chatId)
    : m_providers(providers), m_list(list), m_chatId(chatId)
{
}

void FreshReactions::open()
{
    const ChatProvider &chats = m_providers.chat;
    connect(&chats, &ChatProvider::reactionChanged, this, &FreshReactions::onReaction);
    connect(&chats, &ChatProvider::ownMessageReaction, this, &FreshReactions::onReactionToOwn);
    m_unseen = m_providers.chat.reactions().getUnseenReactionIds(m_chatId);
    if (m_unseen.isEmpty())
        return;
    emit unseenChanged();
    inBackground(mark(m_unseen, 1800ms));
}

bool FreshReactions::isHere(qint64 messageId) const
{
    ChatProvider &chats = m_providers.chat;
    return m_list.displayed().indexOf(messageId) >= 0 || chats.messages().chatOfMessage(messageId) == m_chatId
        || chats.reactions().getUnseenReactionIds(m_chatId).contains(messageId);
}

void FreshReactions::onReaction(qint64 messageId, qint64 userId)
{
    if (userId != 0 && !m_providers.chat.session().isMe(userId))
        inBackground(mark({messageId}, 1500ms));
}

void FreshReactions::onReactionToOwn(qint64 messageId)
{
    if (!isHere(messageId))
        return;
    m_unseen.removeOne(messageId);
    m_unseen.prepend(messageId);
    emit unseenChanged();
}

void FreshReactions::showNext()
{
    if (m_unseen.isEmpty())
        return;
    const qint64 messageId = m_unseen.takeFirst();
    m_providers.chat.reactions().consumeUnseenReaction(m_chatId, messageId);
    emit unseenChanged();
    inBackground(showMessage(messageId));
}

QCoro::Task<> FreshReactions::showMessage(qint64 messageId)
{
    const Turn life = m_life.current();
    inBackground(m_list.scrollToMessage(messageId));
    co_await sleepFor(400ms);
    if (!life.isCurrent())
        co_return;
    const QList<qint64> ids(1, messageId);
    co_await mark(ids, 1800ms);
}

QCoro::Task<> FreshReactions::noteOwn(qint64 messageId)
{
    const Turn life = m_life.current();
    const QList<qint64> ids(1, messageId);
    m_own.insert(messageId);
    co_await mark(ids, 1500ms);
    if (life.isCurrent())
        m_own.remove(messageId);
}

QCoro::Task<> FreshReactions::mark(QList<qint64> messageIds, milliseconds time)
{
    const Turn life = m_life.current();
    m_marked.unite(QSet<qint64>(messageIds.begin(), messageIds.end()));
    emit markedChanged();
    co_await sleepFor(time);
    if (!life.isCurrent())
        co_return;
    m_marked.subtract(QSet<qint64>(messageIds.begin(), messageIds.end()));
    emit markedChanged();
}

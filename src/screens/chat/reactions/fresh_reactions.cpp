/*
 * Keeps the unseen reactions that a button can lead to, and marks messages for a moment when a
 * reaction arrives. open() connects the signals that set this off. follow() compares what
 * ReactionState reports with m_unseen, marks what is new and consumes what is in sight. A mark
 * ends by timer, unless the life it began in has passed by then.
 */
#include "fresh_reactions.h"

#include "providers/chat/chat_provider.h"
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
    connect(&chats, &ChatProvider::ownMessageReaction, this, &FreshReactions::follow);
    connect(&chats, &ChatProvider::changed, this, &FreshReactions::follow);
    connect(&m_list, &ConversationList::revealedChanged, this, &FreshReactions::follow);
    const auto followView = [this] {
        // viewChanged can come again with the same view; without UniqueConnection a scroll would
        // then run follow() twice.
        if (m_list.view())
            connect(m_list.view(), &EndlessList::scrolled, this, &FreshReactions::follow, Qt::UniqueConnection);
    };
    connect(&m_list, &ConversationList::viewChanged, this, followView);
    followView();
    follow();
}

void FreshReactions::onReaction(qint64 messageId, qint64 userId)
{
    if (userId != 0 && !m_providers.chat.session().isMe(userId))
        inBackground(mark({messageId}, 1500ms));
}

// What the user sees, marked as it is, needs no button that leads there.
void FreshReactions::follow()
{
    ReactionState &reactions = m_providers.chat.reactions();
    reactions.findUnseen(m_chatId);
    // With m_unseen at [7] and 7 and 9 reported, 9 is marked. If only 9 is in sight, it is also
    // consumed, the list stays [7] and no signal goes out.
    QList<qint64> unseen = reactions.getUnseenReactionIds(m_chatId), fresh = unseen;
    fresh.removeIf([this](qint64 id) { return m_unseen.contains(id); });
    if (!fresh.isEmpty())
        inBackground(mark(fresh, 1800ms));
    // A copy is walked, since the loop removes from `unseen`.
    for (const qint64 id : QList(unseen)) {
        if (isInSight(id) && unseen.removeOne(id))
            reactions.consumeUnseenReaction(m_chatId, id);
    }
    if (std::exchange(m_unseen, unseen) != unseen)
        emit unseenChanged();
}

bool FreshReactions::isInSight(qint64 messageId) const
{
    const EndlessList *view = m_list.view();
    if (!view || !view->isVisible() || !m_list.isRevealed() || m_list.isJumping() || !m_providers.chat.session().isLookingAt(m_chatId))
        return false;
    const qreal end = view->rowRect(messageId).bottom();            // the reactions stand there
    // The lower edge counts, so a row taller than the view is in sight once its end is. With
    // bottomLine() at 600 an edge at 601 still counts, one at 602 doesn't.
    return view->isBuilt(messageId) && end > view->topLine() && end <= view->bottomLine() + 1;
}

void FreshReactions::showNext()
{
    if (m_unseen.isEmpty())
        return;
    // Taken out before the scrolling, so that another call goes to the next message at once.
    const qint64 messageId = m_unseen.takeFirst();
    m_providers.chat.reactions().consumeUnseenReaction(m_chatId, messageId);
    emit unseenChanged();
    inBackground(showMessage(messageId));
}

QCoro::Task<> FreshReactions::showMessage(qint64 messageId)
{
    const Turn life = m_life.current();
    // Not awaited: the mark begins about 400 ms after the scrolling starts, however long that
    // takes.
    inBackground(m_list.scrollToMessage(messageId));
    co_await sleepFor(400ms);
    if (!life.isCurrent())
        co_return;
    // Round brackets make one entry with this id; braces would make two, 1 and the id.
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

// The ids come by value, as the coroutine uses them again after the wait, when the caller's list
// may be gone.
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

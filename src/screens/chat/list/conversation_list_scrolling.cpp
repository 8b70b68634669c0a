/*
 * Moves through the conversation: fetches more near its ends, jumps to single messages and
 * remembers where the user was. Offsets count from the newest message, so 0 is the bottom and
 * maximumOffset() the oldest end. A list is either at the latest messages or anchored around an
 * old one; enterAnchor() and exitAnchor() switch between the two, and onOffsetChanged() pages
 * differently in each. After a wait, the turns in m_life, m_jumps and m_anchors tell whether the
 * result is still wanted, and members may be touched only after that check.
 */
#include "conversation_list.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_store.h"
#include "providers/session_providers.h"
#include "repositories/messages_repository.h"
#include "theme/motion.h"
#include "utils/background.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;

namespace {
constexpr qreal buttonOffset = 100;
constexpr qreal pagingDistance = 300;
constexpr qreal anchorPagingDistance = 400;
constexpr qreal anchorEndDistance = 40;

// Something may have been written since the surroundings of an old message were read.
bool reachNewest(const MessageList &around, const MessageList &latest)
{
    const auto isNewest = [&latest](const MessagePtr &message) { return message->id == latest.constLast()->id; };
    // Nothing known as latest counts as reached. Otherwise the search runs from the end, where the
    // newest message would be.
    return latest.isEmpty() || std::any_of(around.rbegin(), around.rend(), isNewest);
}
}

void ConversationList::onOffsetChanged()
{
    const qreal toOldest = m_view->maximumOffset() - m_view->offset();
    if (m_displayed.anchorMessageId()) {
        // Set again when a message has arrived that the surroundings lack, even if the last newer
        // page was a short one.
        m_anchorHasNewer = m_anchorHasNewer || !reachNewest(m_displayed.around(), m_source.latest());
        // The older end goes first. With a maximum of 5000, offset 4700 is 300 from the oldest and
        // loads older messages; 1000 does nothing; 300 loads newer ones; and 30, with none newer
        // left, returns to the latest messages if the parked ones are reached.
        if (toOldest <= anchorPagingDistance && m_anchorHasOlder)
            inBackground(anchorLoadMore(true));
        else if (m_view->offset() > anchorPagingDistance)
            return;
        else if (m_anchorHasNewer)
            inBackground(anchorLoadMore(false));
        else if (m_view->offset() <= anchorEndDistance && m_displayed.reachesParked())
            exitAnchor();
        return;
    }
    // The offset moves by itself during a glide, which should neither fetch messages nor show the
    // button.
    if (m_view->glide().isBusy())
        return;
    setShowsScrollDown(m_view->offset() >= buttonOffset);
    if (toOldest <= pagingDistance)
        inBackground(loadMoreMessages());
}

void ConversationList::onScrolled()
{
    m_dateBadge.update(*m_view, m_displayed.messages());
    const bool isAtAnEnd = m_view->offset() < 1 || m_view->offset() > m_view->maximumOffset() - 1;
    if (isAtAnEnd)
        onOffsetChanged();                                  // there is no way on: what should have come may have failed
}

QCoro::Task<> ConversationList::loadMoreMessages()
{
    const Turn life = m_life.current();
    if (m_source.isLoadingOlder())
        co_return;
    const qsizetype before = m_displayed.messages().size();
    co_await m_source.loadOlder(m_displayed.messages());
    // Only a list that has grown looks again. Without that condition, a page that failed or
    // brought nothing would be asked for over and over.
    if (life.isCurrent() && m_view && m_displayed.messages().size() > before)
        onOffsetChanged();                                  // the user may still be at the end
}

QCoro::Task<> ConversationList::anchorLoadMore(bool isOlder)
{
    const MessageList shown = m_displayed.messages();
    // A reference to a member, so below the wait it may be used only once life is known to be
    // current.
    bool &hasMore = isOlder ? m_anchorHasOlder : m_anchorHasNewer;
    if (m_isAnchorLoading || shown.isEmpty() || !hasMore)
        co_return;
    m_isAnchorLoading = true;
    const Turn life = m_life.current();
    const Turn anchor = m_anchors.current();
    const MessagePtr edge = isOlder ? shown.constFirst() : shown.constLast();
    std::optional<MessageList> page;
    try {
        page = co_await m_source.loadBeside(edge, isOlder);
    } catch (const std::exception &error) {
        DebugLogService::error(QStringLiteral("more of a conversation: ") + QString::fromUtf8(error.what()));
    }
    if (!page)
        co_await sleepFor(500ms);                           // offline, each further turn of the wheel would ask at once
    if (!life.isCurrent())
        co_return;
    // Cleared before the anchor is checked: if the user has jumped elsewhere meanwhile, the new
    // surroundings could otherwise never load more.
    m_isAnchorLoading = false;
    if (!page || !anchor.isCurrent())
        co_return;
    m_displayed.extendAnchor(*page, isOlder);
    m_displayed.refreshAnchor(*page, facts());              // one of them may be what a sent message there has become
    // A page that isn't full is the last one on its side. After a failure this line isn't reached,
    // so the same side can be tried again.
    hasMore = page->size() >= MessagesRepository::pageSize;
    showRows();
}

QCoro::Task<> ConversationList::enterAnchor(qint64 id)
{
    // The current turn and not a new one, as scrollToMessage() has already begun it.
    const Turn jump = m_jumps.current();
    const MessageList around = co_await m_source.loadAround(id);
    if (!jump.isCurrent() || !m_view)
        co_return;
    const auto target = std::find_if(around.begin(), around.end(), [id](const MessagePtr &message) { return message->id == id; });
    if (target == around.end())
        co_return;
    // Pages and refreshes still under way for earlier surroundings are dropped from here on.
    m_anchors.next();
    m_displayed.enterAnchor(id, around);
    // A full page on a side means that there may be more. With a page size of N, a target at index
    // N of 2N + 1 messages has N on each side, and both flags become true.
    m_anchorHasOlder = target - around.begin() >= MessagesRepository::pageSize;
    m_anchorHasNewer = around.end() - 1 - target >= MessagesRepository::pageSize;
    m_view->setFollowsEnd(false);
    showRows();
    // Puts the row in the middle of what the bottom bar leaves free. With a height of 800 and a
    // bar of 100 that is y = 350; if the bottom line is at 690, the row goes 340 above it.
    m_view->showRow(id, m_view->bottomLine() - (m_view->height() - m_bottomBarHeight) / 2);
    setShowsScrollDown(true);
}

// The surroundings of an old message aren't among the latest: what was done with them is read by itself.
QCoro::Task<> ConversationList::refreshAnchor()
{
    const Turn anchor = m_anchors.current();
    const MessageList stored = co_await m_source.loadAgain(m_displayed.around());
    if (!anchor.isCurrent())
        co_return;
    const bool isChanged = m_displayed.refreshAnchor(stored, facts());
    if (m_displayed.isAllGone())
        exitAnchor();                                       // the chat was cleared, by now also of its newest messages
    else if (isChanged)
        showRows();
}

void ConversationList::exitAnchor()
{
    if (!m_displayed.anchorMessageId())
        return;
    // Ends a jump that is still loading as well as pages for the old surroundings, which would
    // otherwise land in the latest messages.
    m_jumps.next();
    m_anchors.next();
    m_displayed.exitAnchor();
    merge();                                                // what was hidden or deleted meanwhile
    // Needed besides merge(), which shows the rows only when it finds a change, while here another
    // part of the chat is displayed in either case.
    showRows();
    setShowsScrollDown(false);
    if (!m_view)
        return;
    m_view->setFollowsEnd(true);
    m_view->jumpTo(0);
}

QCoro::Task<> ConversationList::scrollToMessage(qint64 id)
{
    const Turn jump = m_jumps.next();
    // A row that the view can reach is simply scrolled to. Otherwise a list that follows the
    // database reads the surroundings, and one in memory widens its window until the message is in
    // it.
    if (!m_view || m_view->animateToRow(id, Motion::ms(300), Motion::easeOut()))
        co_return;
    if (m_source.followsDatabase()) {
        co_await enterAnchor(id);
        co_return;
    }
    if (m_displayed.indexOf(id) < 0) {
        co_await m_providers.chat.messages().expandWindowToMessage(m_chatId, id);
        if (!jump.isCurrent())
            co_return;
        seed();
    }
    if (m_view && m_displayed.indexOf(id) >= 0)
        comeNear(id);
}

// From just out of sight, on the side where the message lies.
void ConversationList::comeNear(qint64 id)
{
    const auto built = m_view->builtRows();
    // Built rows run from top to bottom, so the last is the newest of them.
    const bool isOlder = !built.isEmpty() && m_displayed.indexOf(id) < m_displayed.indexOf(built.constLast().id);
    // With a height of 800, an older message starts 1200 above the bottom line, beyond the top,
    // and a newer one 400 below it.
    m_view->showRow(id, isOlder ? m_view->height() * 3 / 2 : -m_view->height() / 2);
    // Lays out the rows at the new position first, so that the animation has the target row to go
    // to.
    m_view->ensurePolished();
    m_view->animateToRow(id, Motion::ms(250), Motion::easeOut());
}

QCoro::Task<> ConversationList::jumpThenReveal(qint64 id)
{
    constexpr int attempts = 30;
    const Turn life = m_life.current();
    co_await sleepFor(120ms);
    if (!life.isCurrent())
        co_return;
    const bool hasScrolled = m_displayed.anchorMessageId() || (m_view && m_view->offset() >= buttonOffset);
    if (!m_isJumping && hasScrolled)
        co_return;                                          // the list was shown without it, and the user reads elsewhere
    co_await scrollToMessage(id);
    // Waits at most 30 times 40 ms, or 1.2 s, for the row to be built, and then reveals the list
    // with or without it.
    for (int i = 0; i < attempts && life.isCurrent() && !(m_view && m_view->isBuilt(id)); ++i)
        co_await sleepFor(40ms);
    if (!life.isCurrent())
        co_return;
    co_await sleepFor(280ms);
    if (!life.isCurrent())
        co_return;
    reveal();
    setShowsScrollDown(m_displayed.anchorMessageId() || (m_view && m_view->offset() >= buttonOffset));
}

void ConversationList::settleOnNotifiedMessage(qint64 id)
{
    constexpr int manyNewer = 20;
    const int place = m_displayed.indexOf(id);
    // Stays put when the message is near the end. Of 50 messages, the one at 29 has 20 newer and
    // is scrolled to; the one at 30 has 19 and isn't. One that isn't displayed is ignored.
    if (place >= 0 && m_displayed.messages().size() - 1 - place >= manyNewer)
        inBackground(scrollToMessage(id));
}

void ConversationList::scrollToBottom()
{
    m_jumps.next();                                         // one that is still loading would lead away again
    if (!m_view)
        return;
    if (m_displayed.anchorMessageId()) {
        exitAnchor();
        return;
    }
    constexpr qreal near = 50;
    if (m_view->glide().isBusy())
        return;
    if (m_view->offset() < near) {
        m_view->jumpTo(0);
        return;
    }
    // Shortens a long way so that the animation stays readable: at a height of 800, an offset of
    // 5000 is above 2000 and becomes 1200 before the movement starts.
    if (m_view->offset() > 2.5 * m_view->height())
        m_view->jumpTo(1.5 * m_view->height());
    m_view->animateTo(0, Motion::ms(300), QEasingCurve::OutQuint, [this] { m_isScrollingToBottom = false; });
    m_isScrollingToBottom = true;                           // only now: this has ended the movement of an earlier press
}

void ConversationList::scrollByPage(bool up)
{
    if (!m_view)
        return;
    // Leaves a strip of the old page in sight: 680 of 800 are moved, and 120 stay.
    const qreal page = 0.85 * m_view->height();
    m_view->animateTo(m_view->offset() + (up ? page : -page), Motion::ms(220), QEasingCurve::OutCubic);
}

void ConversationList::savePlace()
{
    if (!m_view)
        return;
    ScrollPlace place;
    for (const auto &row : m_view->builtRows()) {
        if (row.rect.top() > m_view->bottomLine())
            break;
        // Each row replaces the one before, so the lowest one that starts above the bottom line is
        // kept. The sign for older messages stands for no message to come back to. A centre at 700
        // with the line at 760 is saved as 60.
        if (row.id != ConversationRows::olderSign)
            place = {row.id, m_view->bottomLine() - row.rect.center().y()};
    }
    m_providers.chat.memory().saveScrollPosition(m_chatId, m_view->offset(), place);
}

void ConversationList::restorePlace()
{
    // The place is forgotten only once its row could be shown; until then each showRows() tries
    // again.
    if (m_place && m_view && m_view->showRow(m_place->messageId, m_place->aboveLine))
        m_place.reset();
}

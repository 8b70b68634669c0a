/*
 * Brings the local event log up to the service's by reading `/v2/sync` page by page. `probe` is
 * the way in: it lets one run at a time work for an account, repeats it if it was asked again
 * meanwhile, and plans a later call when a run stopped short. A run either catches up from the
 * stored cursor or, without one, sets it to the newest event. `m_completeUpTo` remembers how far
 * the log was checked, so the next catch-up can reach back to there.
 */
#include "v2_sync_service.h"

#include "event_cursor.h"
#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"
#include "v2_capabilities.h"
#include "v2_stack.h"

using namespace Qt::Literals::StringLiterals;

namespace {

// Together with the page size this limits one catch-up to 20 × 500 = 10,000 events.
constexpr int maxPages = 20;
constexpr int pageSize = 500;

// A missing or null list counts as empty, which ends the catch-up. Any other type throws, so a
// malformed page isn't mistaken for the end.
QJsonArray eventsOf(const QJsonValue &page)
{
    const QJsonValue events = page["events"_L1];
    if (!events.isArray() && !events.isNull() && !events.isUndefined())
        throw JsonError(u"\"events\" is no list"_s);
    return events.toArray();
}

// The position after a page: the id of its last event, or the one before when that has none.
qint64 positionAfter(const QJsonArray &events, qint64 position)
{
    // Searches backwards past entries that are no objects. The result never falls behind the given
    // position: from 40, a last event 45 gives 45, and one without an id reads as 0 and leaves 40.
    // An empty list would throw, so the caller doesn't pass one.
    for (auto event = events.end(); event != events.begin();) {
        --event;
        if (event->isObject())
            return std::max(position, qint64((*event)["id"_L1].toDouble()));
    }
    throw JsonError(u"a page without a single event"_s);
}

} // namespace

bool V2SyncService::isOffered() const
{
    return m_capabilities.supportsGlobal(u"read_v2"_s);
}

QCoro::Task<> V2SyncService::probe(ApiService &api)
{
    if (!isOffered()) {
        DebugLogService::v2(u"sync probe skipped: read_v2 cap not advertised"_s);
        co_return;
    }
    // A call during a run just leaves a request and returns at once, before the events are there.
    if (m_run.isCurrent()) {
        m_isRerunRequested = true;
        co_return;
    }
    const Turn life = m_life.current();
    // Set before the first wait, so that a second call finds the run.
    const Turn account = m_run = m_stack.account();
    std::exception_ptr failure;
    try {
        do {
            // Cleared before the run, not after it, so that a request made during the run leads to
            // another round.
            m_isRerunRequested = false;
            m_unfinished = {};
            co_await run(api);
        } while (life.isCurrent() && account.isCurrent() && m_isRerunRequested && isOffered());
    } catch (...) {
        // Kept until the state below is cleaned up. Leaving at once would keep `m_run` set, and
        // later calls would only leave requests that nobody serves.
        failure = std::current_exception();
    }
    // After an account change `m_run` may already belong to the other account's run and must not
    // be cleared.
    if (life.isCurrent() && account.isCurrent()) {
        m_run = {};
        if (isUnfinished()) {
            api.askLater(m_unfinished, [this, &api] {
                if (isUnfinished())                 // nobody else has asked since
                    inBackground(probe(api));
            });
        }
    }
    if (failure)
        std::rethrow_exception(failure);
}

QCoro::Task<> V2SyncService::run(ApiService &api)
{
    if (!m_stack.isReady()) {
        DebugLogService::v2(u"sync probe: V2Stack not initialized, abort"_s);
        co_return;
    }
    const Turn account = m_stack.account();
    // Taken before the cursor is read and handed back only after a complete run, so an interrupted
    // one doesn't report the gap as closed.
    const Turn gap = m_cursor.beginCatchUp();
    const qint64 cursor = co_await m_stack.deviceState().getLastEventId();
    if (!account.isCurrent())
        co_return;
    const bool isComplete = cursor > 0 ? co_await catchUp(api) : co_await seedCursor(api);
    if (isComplete && account.isCurrent())
        co_await m_cursor.catchUpEnded(gap);
}

// A connection may lose an event and go on. So what came over it since the last catch-up is asked for once more, as far
// back as one page reaches.
QCoro::Task<qint64> V2SyncService::beginning()
{
    // A position noted for another account, or before its data was wiped, says nothing about this
    // log and counts as 0.
    const qint64 checked = m_completeFor.isCurrent() ? m_completeUpTo : 0;
    const qint64 cursor = co_await m_stack.deviceState().getLastEventId();
    const QList<qint64> logged = co_await m_stack.chatEvents().newestIds(pageSize);
    if (logged.isEmpty())
        co_return cursor;
    // With the cursor at 900, checked up to 850 and 30 ids in the log, the start is 850. If the
    // log fills the page of 500, its last id is 700 and the check ended at 600, the start is 700.
    // The cursor is the upper bound in either case.
    const bool isWithinReach = checked > 0 && logged.size() < pageSize;
    co_return std::min(cursor, isWithinReach ? checked : std::max(checked, logged.last()));
}

void V2SyncService::noteComplete(qint64 position)
{
    m_completeUpTo = position;
    m_completeFor = m_stack.account();
}

QCoro::Task<bool> V2SyncService::catchUp(ApiService &api)
{
    const Turn life = m_life.current();
    const Turn account = m_stack.account();
    try {
        const qint64 begin = co_await beginning();
        qint64 position = begin;
        int pages = 0;
        int received = 0;
        int written = 0;
        bool isComplete = false;
        while (pages < maxPages && !isComplete) {
            const QJsonValue page = co_await api.get(u"/v2/sync?since_event_id=%1&limit=%2"_s.arg(position).arg(pageSize));
            if (!account.isCurrent())
                co_return false;
            ++pages;
            // An answer that is no object ends the loop without completing it.
            if (!page.isObject())
                break;
            const QJsonArray events = eventsOf(page);
            isComplete = events.isEmpty() || !json::isTrue(page["has_more"_L1]);
            // Worked out before anything is stored, so a page without a usable event throws and
            // leaves log and cursor alone.
            const qint64 next = events.isEmpty() ? position : positionAfter(events, position);
            written += co_await m_stack.chatEvents().insertEvents(events);
            received += events.size();
            if (!account.isCurrent())
                co_return false;
            // The events are stored before the cursor moves; a failure in between means that they
            // are asked for again, not skipped.
            if (next > position)
                co_await m_stack.deviceState().bumpLastEventId(next);
            if (!account.isCurrent())
                co_return false;
            position = next;
            // Noted after each page, so a failure further on doesn't lose the pages already
            // checked.
            noteComplete(position);
        }
        DebugLogService::v2(u"/v2/sync: received %1 events in %2 batch(es), %3 written, lastEventId=%4"_s
                                .arg(received).arg(pages).arg(written).arg(position));
        // Stopped early, for example by the page limit, but with progress: the rest is worth
        // asking for later. Without progress the same request would just be repeated.
        if (!isComplete && position > begin)
            m_unfinished = account;
        co_return isComplete;
    } catch (const std::exception &error) {
        DebugLogService::v2("/v2/sync failed: "_L1 + QString::fromUtf8(error.what()), true);
        // A lasting refusal is not marked, so no later call is planned for it.
        if (life.isCurrent() && isPassing(std::current_exception()))
            m_unfinished = account;
        co_return false;
    }
}

// A device without a cursor replays no history: it begins at the newest event.
QCoro::Task<bool> V2SyncService::seedCursor(ApiService &api)
{
    const Turn life = m_life.current();
    const Turn account = m_stack.account();
    try {
        const QJsonValue answer = co_await api.get(u"/v2/chats"_s);
        const QJsonValue newest = answer["server_event_id"_L1];
        // A missing or non-numeric id becomes 0, and then no cursor is set.
        const qint64 seed = newest.isDouble() ? json::looseInt(newest).value_or(0) : 0;
        if (!account.isCurrent())
            co_return false;
        if (seed > 0) {
            noteComplete(seed);
            co_await m_stack.deviceState().bumpLastEventId(seed);
            DebugLogService::v2(u"sync: курсора не было — встали на голову %1"_s.arg(seed));
        }
        // An object without a newest id still counts as complete, as there is nothing to catch up
        // on. The cursor stays at 0, so the next run tries to seed it again.
        co_return answer.isObject();
    } catch (const std::exception &error) {
        DebugLogService::v2(u"/v2/chats (посев курсора) failed: "_s + QString::fromUtf8(error.what()), true);
        if (life.isCurrent() && isPassing(std::current_exception()))
            m_unfinished = account;
        co_return false;
    }
}

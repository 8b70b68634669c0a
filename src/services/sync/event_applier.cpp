/*
 * Moves pending events from the log into the stored messages and then tells the hooks. The timer
 * calls tick(), which lets one batch run at a time; applyPending() reads the events, sets aside
 * those that must wait, applies the rest in one write, and only then calls hooks and plans
 * acknowledgements. Since the object or the account may go while a coroutine waits, each takes a
 * Turn beforehand and asks it afterwards: m_life guards the members, m_account the data of the
 * signed-in user.
 */
#include "event_applier.h"

#include "database/database_service.h"
#include "utils/background.h"
#include "utils/waiting.h"
#include "v2_stack.h"

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr int loggedPayloads = 3;

// A hook that throws is logged and goes no further, so the remaining changes of the batch are
// still told.
template<typename Change>
void call(const std::function<void(const Change &)> &hook, const Change &change, const char *name)
{
    if (!hook)
        return;
    try {
        hook(change);
    } catch (const std::exception &error) {
        DebugLogService::v2(u"%1 callback failed: %2"_s.arg(QLatin1String(name), QString::fromUtf8(error.what())), true);
    }
}

// Joins lambdas into one overloaded visitor for std::visit. It has no catch-all, so a new kind of
// change without a case in tell() fails to compile.
template<typename... Cases>
struct Either : Cases...
{
    using Cases::operator()...;
};

QList<LoggedEvent> readPending(SQLite::Database &db)
{
    QList<LoggedEvent> events;
    for (DbChatEvent &row : ChatEventsRepository::pending(db))
        events.append(LoggedEvent::read(std::move(row)));
    return events;
}

// Takes the function by value and uses no member, so it can finish even when the applier is gone.
QCoro::Task<> acknowledgeDelivery(EventApplier::Acknowledge acknowledge, qint64 chatId)
{
    try {
        co_await acknowledge(chatId);
        DebugLogService::v2(u"applier: delivered-ack chat=%1"_s.arg(chatId));
    } catch (const std::exception &) {
        // The chat's next message acknowledges this one too.
    }
}

} // namespace

EventApplier::EventApplier(V2Stack &stack, DatabaseService &database, const ReactionGuard &reactions,
                           Acknowledge acknowledge)
    : m_stack(stack), m_database(database), m_reactions(reactions), m_acknowledge(std::move(acknowledge))
{
}

EventApplier::~EventApplier()
{
    // The listener holds this object's address and mustn't be called after its end.
    m_database.removeBeforeClearListener(this);
}

void EventApplier::start()
{
    if (m_timer.isActive())
        return;
    // No timer is set in this case, so start() has to be called again once the stack is ready.
    if (!m_stack.isReady()) {
        DebugLogService::v2(u"applier.start skipped: V2Stack not initialized"_s, true);
        return;
    }
    m_database.addBeforeClearListener(this, [this] { resetForLogout(); });
    DebugLogService::v2(u"applier: started, tick=500ms batch=%1"_s.arg(ChatEventsRepository::batchSize));
    preloadClearCutoffs();
    // The first batch begins at once rather than after the first 500 ms.
    inBackground(tick());
    m_timer.startRepeating(500ms, [this] { inBackground(tick()); });
}

void EventApplier::stop()
{
    m_timer.stop();
}

QCoro::Task<> EventApplier::pause()
{
    // Stopping the timer first keeps a new batch from beginning while this one is awaited.
    stop();
    if (!m_running)
        co_return;
    try {
        co_await withLimit(m_running->task(), 3s);
    } catch (const TimeLimitExceeded &) {
        DebugLogService::v2(u"applier: a batch is still running after 3 s"_s, true);
    }
}

// Moving m_account on makes waiting coroutines drop their results, and the flag tells the batch in
// the database to stop. The timer isn't touched: ending the ticks is up to stop().
void EventApplier::resetForLogout()
{
    m_account.next();
    *m_isStopped = true;
    myUserId.reset();
    m_clearCutoffs.clear();
    m_heldBack.clear();
    m_deliveredAcks.clear();
}

// The cutoff itself belongs to the cleared part: with 40, event 40 is cleared and 41 isn't. A chat
// without a cutoff has nothing cleared.
bool EventApplier::isCleared(qint64 chatId, qint64 seq) const
{
    const auto cutoff = m_clearCutoffs.constFind(chatId);
    return cutoff != m_clearCutoffs.cend() && seq <= *cutoff;
}

QCoro::Task<> EventApplier::tick()
{
    if (m_running || !m_stack.isReady())
        co_return;
    Deferred<> running;
    m_running = running;
    const Turn life = m_life.current();
    std::exception_ptr failure;
    try {
        co_await applyPending();
    } catch (...) {
        // Kept until the end, because pause() may be waiting: the batch must be reported as ended
        // even when it failed.
        failure = std::current_exception();
    }
    // The object may have been destroyed during the batch; then only the local handle may be used.
    // The member is emptied before resolve(), so whoever waited finds no batch running and can
    // start the next.
    if (life.isCurrent())
        m_running.reset();
    running.resolve();
    if (failure)
        std::rethrow_exception(failure);
}

QCoro::Task<> EventApplier::applyPending()
{
    const Turn life = m_life.current();
    const Turn account = m_account.current();
    // Each batch has its own flag, set up before the first wait. A reset stops exactly the batch
    // under way, and the next one doesn't inherit the stop.
    m_isStopped = std::make_shared<std::atomic<bool>>(false);

    QList<LoggedEvent> events = co_await m_stack.database().read(readPending);
    if (!account.isCurrent())
        co_return;
    events.removeIf([this](const LoggedEvent &event) { return m_heldBack.contains(event.row.id); });
    // Who cleared a chat "for me" can't be told before the user is known: that event waits, and what follows it too.
    if (!myUserId) {
        const auto waits = [](const LoggedEvent &event) { return event.row.type == "chat_cleared_for_me"_L1; };
        // Cuts the list at the first such event to keep the order: of the events 5, 6 and 7 with 6
        // clearing a chat, only 5 is applied now, and 6 and 7 are read again by a later tick.
        events.erase(std::find_if(events.begin(), events.end(), waits), events.end());
    }
    if (events.isEmpty())
        co_return;

    DebugLogService::v2(u"applier: draining batch of %1 events"_s.arg(events.size()));
    const milliseconds begun = Clock::current().elapsed();
    // whatIsKnown() runs here, before the write is handed over, so its hooks are asked outside the
    // transaction.
    auto batch = m_stack.database().write([events, known = whatIsKnown(events)](SQLite::Database &db) {
        return EventBatch(db, known).apply(events);
    });
    const EventBatch::Outcome outcome = co_await batch;
    // The totals belong to the object and not to the account, so a batch is counted even if the
    // user has signed out meanwhile.
    if (life.isCurrent())
        count(outcome, Clock::current().elapsed() - begun);
    for (const AppliedChange &change : outcome.changes) {
        if (!account.isCurrent())           // a hook may end the session
            co_return;
        tell(change);
    }
    if (!account.isCurrent())
        co_return;
    for (auto cutoff = outcome.clearCutoffs.begin(); cutoff != outcome.clearCutoffs.end(); ++cutoff)
        m_clearCutoffs.insert(cutoff.key(), cutoff.value());
    for (const qint64 chatId : outcome.foreignChatIds)
        scheduleDeliveredAck(chatId);
    if (!outcome.overruled.isEmpty())
        inBackground(holdBack(outcome.overruled));
}

// The user may have chosen anew on another device; what is remembered here hides that for a while only.
QCoro::Task<> EventApplier::holdBack(QList<qint64> eventIds)
{
    const Turn account = m_account.current();
    const QSet<qint64> ids(eventIds.begin(), eventIds.end());
    // Happens before the first wait, so the next tick already passes over these events.
    m_heldBack += ids;
    co_await sleepFor(ReactionGuard::memory + 1s);
    // After a reset the set belongs to another account, whose events could bear the same ids.
    if (account.isCurrent())
        m_heldBack -= ids;
}

// Collects what the batch has to know from outside the database. For each new message with a
// readable id, one yes from either hook puts the id among the recently deleted; a hook that isn't
// set counts as no.
EventBatch::Known EventApplier::whatIsKnown(const QList<LoggedEvent> &events) const
{
    EventBatch::Known known{myUserId, {}, m_clearCutoffs, m_reactions, m_isStopped};
    for (const LoggedEvent &event : events) {
        const auto id = event.row.type == "message_created"_L1 && event.payload ? event.messageId() : std::nullopt;
        if (!id)
            continue;
        if ((isRecentlyDeletedId && isRecentlyDeletedId(*id))
            || (isWithdrawn && isWithdrawn(event.row.chatId, *id, event.row.clientOpId)))
            known.recentlyDeletedIds.insert(*id);
    }
    return known;
}

void EventApplier::count(const EventBatch::Outcome &outcome, milliseconds time)
{
    for (const QString &error : outcome.errors)
        DebugLogService::v2(error, true);
    for (const QStringList &keys : outcome.idlessReactions) {
        // Only the first three such payloads are logged over the object's life, and by the names
        // of their fields, not their values.
        if (++m_idlessReactions <= loggedPayloads)
            DebugLogService::v2("msg_reacted skip payload with "_L1 + keys.join(u','), true);
    }
    m_appliedTotal += outcome.appliedIds.size();
    m_appliedByType.add(outcome.appliedByType);
    m_skipped.add(outcome.skipped);
    QString summary = u"applier: total=%1 in %2ms [%3]"_s
                          .arg(m_appliedTotal).arg(time.count()).arg(m_appliedByType.toString());
    if (!m_skipped.isEmpty())
        summary += " skipped["_L1 + m_skipped.toString() + u']';
    DebugLogService::v2(summary);
}

void EventApplier::tell(const AppliedChange &change) const
{
    std::visit(Either{
        [this](const TempAdopted &adopted) { call(onTempAdopted, adopted, "temp-adopted"); },
        [this](const MessageDeleted &deleted) { call(onMessageDeleted, deleted, "msg-deleted"); },
        [this](const MessageEdited &edited) { call(onMessageEdited, edited, "msg-edited"); },
        [this](const ReactionApplied &reaction) { call(onReactionApplied, reaction, "reaction-applied"); },
        [this](const ChatCleared &cleared) { call(onChatCleared, cleared, "chat-cleared"); },
        [this](const LocationChanged &location) { call(onLocationEvent, location, "location"); },
        [this](const NoticeLogged &logged) { call(onNotice, logged, "notice"); },
    }, change);
}

// A burst of messages is acknowledged once, after the last of them.
void EventApplier::scheduleDeliveredAck(qint64 chatId)
{
    // Each call for the same chat uses the same timer and starts it anew: messages at 0 and 500 ms
    // lead to one acknowledgement at 1300 ms.
    m_deliveredAcks[chatId].start(800ms, [this, chatId] {
        m_deliveredAcks.erase(chatId);
        acknowledgeDelivery(m_acknowledge, chatId);
    });
}

QCoro::Task<> EventApplier::preloadClearCutoffs()
{
    const Turn account = m_account.current();
    try {
        const auto cutoffs = co_await m_stack.chatClears().getAllAsSeqCutoffMap();
        // Cutoffs read for the former account mustn't get into the map of the next one.
        if (!account.isCurrent())
            co_return;
        m_clearCutoffs = cutoffs;
        if (!cutoffs.isEmpty())
            DebugLogService::v2(u"applier: loaded %1 clear cutoffs"_s.arg(cutoffs.size()));
    } catch (const std::exception &error) {
        // A failure is only logged; the applier goes on without the stored cutoffs.
        DebugLogService::v2("applier: preload cutoffs failed: "_L1 + QString::fromUtf8(error.what()), true);
    }
}

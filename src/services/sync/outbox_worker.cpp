#include "outbox_worker.h"

#include "keyed_headers.h"
#include "late_changes.h"
#include "untaken_texts.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"
#include "utils/waiting.h"
#include "v2_capabilities.h"
#include "v2_stack.h"

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto sendLimit = 20s;
constexpr auto questionLimit = 10s;     // nothing is sent any more once the row may have been taken up again
constexpr auto orphanAge = 35s;
constexpr int mostInOnePass = 10;

// A row that can never succeed, or must not any more.
class TerminalError : public std::runtime_error
{
public:
    explicit TerminalError(const QString &message) : std::runtime_error(message.toStdString()) {}
};

std::chrono::seconds backoff(int attempts)
{
    static constexpr std::chrono::seconds delays[] = {1s, 2s, 4s, 8s, 16s, 32s, OutboxRepository::longestWait};
    return delays[std::clamp(attempts, 0, 6)];
}

QString shown(const std::optional<qint64> &number)
{
    return number ? QString::number(*number) : u"null"_s;
}

QString nameOf(const DbOutboxData &row)
{
    return u"id=%1 op=%2"_s.arg(row.id).arg(row.opType);
}

QString postPath(const DbOutboxData &row)
{
    const QString chat = u"/v2/chats/"_s + shown(row.chatId);
    const QString message = u"/v2/messages/"_s + shown(row.targetMessageId);
    const QHash<QString, QString> paths{
        {u"send_message"_s, chat + "/messages"_L1}, {u"react"_s, message + "/reactions"_L1},
        {u"mark_read"_s, chat + "/read"_L1},        {u"clear_chat"_s, chat + "/clear"_L1},
        {u"pin"_s, message + "/pin"_L1},            {u"unpin"_s, message + "/unpin"_L1},
    };
    if (!paths.contains(row.opType))
        throw TerminalError(u"unknown opType \"%1\""_s.arg(row.opType));
    return paths[row.opType];
}

} // namespace

// What one try to send a row led to.
struct OutboxWorker::Attempt
{
    enum Outcome { Done, Replayed, Refused, Retry };

    Outcome outcome;
    QString reason;                         // of a refusal or a retry
    QString logged;                         // the same for the log
    std::optional<QJsonObject> answer;
    std::exception_ptr refusal;             // by the service
    std::optional<int> status;              // of that
};

void OutboxWorker::start()
{
    if (m_timer.isActive())
        return;
    DebugLogService::v2(u"outbox-worker: started, tick=2s"_s);
    failStaleSends();
    reclaimOrphans(0s);
    tick();
    m_timer.startRepeating(2s, [this] { tick(); });
}

QCoro::Task<> OutboxWorker::tick()
{
    if (m_pass.isCurrent())
        co_return;
    const Turn life = m_life.current();
    const Turn pass = m_pass = m_stack.account();
    try {
        co_await sendDueRows();
    } catch (const std::exception &error) {
        DebugLogService::v2("outbox-worker tick failed: "_L1 + QString::fromUtf8(error.what()), true);
    }
    if (life.isCurrent() && pass.isCurrent())
        m_pass = m_text = {};
}

QCoro::Task<> OutboxWorker::sendDueRows()
{
    if (!m_stack.isReady() || !m_capabilities.isProbed() || !m_capabilities.supports(u"write_v2"_s))
        co_return;
    const Turn account = m_stack.account();
    co_await reclaimOrphans(orphanAge);
    if (!account.isCurrent())
        co_return;
    for (int sent = 0; sent < mostInOnePass && account.isCurrent(); ++sent) {
        // Read afresh for each: a failure holds back what was due, and a new text makes it due again.
        const QList<DbOutboxData> rows = co_await m_stack.outbox().dueRows();
        if (rows.isEmpty() || !account.isCurrent())
            co_return;
        m_text = rows.first().opType == "send_message"_L1 ? account : Turn();
        co_await processOne(rows.first());
    }
    if (account.isCurrent())                            // more may be due: a new text doesn't wait behind many deletions
        Clock::current().callAfter(0s, [this, life = m_life.current()] {
            if (life.isCurrent())
                tick();
        });
}

QCoro::Task<> OutboxWorker::processOne(DbOutboxData row)
{
    // When the account is switched or wiped meanwhile, the row is left as it is: its next start sends it again.
    const Turn account = m_stack.account();
    const int marked = co_await m_stack.outbox().markInFlight(row.id);
    if (marked == 0 || !account.isCurrent())            // or the row was withdrawn
        co_return;
    DebugLogService::v2(u"outbox→send: %1 chat=%2 msg=%3 attempt=%4 key=%5"_s
                            .arg(nameOf(row), shown(row.chatId), shown(row.targetMessageId))
                            .arg(row.attempts + 1).arg(row.clientOpId));
    const Attempt result = co_await attempt(row);
    if (account.isCurrent())
        co_await finish(row, result);
}

QCoro::Task<OutboxWorker::Attempt> OutboxWorker::attempt(DbOutboxData row)
{
    try {
        const QJsonValue answer = co_await withLimit(dispatch(row), sendLimit);
        if (!answer["event"_L1].isObject())                 // somebody else has answered: the login page of a hotel, say
            throw ApiException(u"the answer has no event"_s, 502);
        co_return Attempt{Attempt::Done, {}, {}, json::object(answer)};
    } catch (const TerminalError &error) {
        const QString message = QString::fromUtf8(error.what());
        co_return Attempt{Attempt::Refused, message, u"reason=\"%1\""_s.arg(message), {}};
    } catch (const ApiException &error) {
        const QString status = error.status ? QString::number(*error.status) : u"?"_s;
        const QString reason = u"HTTP %1: %2"_s.arg(status, error.message);
        if (error.status == 409)
            co_return Attempt{Attempt::Replayed, {}, {}, {}};
        if (error.status == 404 && row.opType == "delete_message"_L1)      // it is gone already
            co_return Attempt{Attempt::Done, {}, {}, {}};
        if (error.status >= 400 && error.status < 500 && error.status != 429)
            co_return Attempt{Attempt::Refused, reason, u"HTTP %1 — %2"_s.arg(status, error.message), {}, std::current_exception(), error.status};
        co_return Attempt{Attempt::Retry, reason, {}, {}};
    } catch (const std::exception &error) {
        co_return Attempt{Attempt::Retry, QString::fromUtf8(error.what()), {}, {}};
    }
}

QCoro::Task<QJsonValue> OutboxWorker::dispatch(DbOutboxData row)
{
    const Turn account = m_stack.account();
    const QString objection = co_await withLimit(late_changes::objection(row, m_api, m_stack.outbox()), questionLimit);
    if (!objection.isNull())
        throw TerminalError(objection);
    if (!account.isCurrent())
        throw AccountSwitchedException();
    const QString deviceId = co_await m_device.get();
    if (!account.isCurrent())
        throw AccountSwitchedException();
    const Headers headers = keyedHeaders(row.clientOpId, deviceId);
    const QJsonObject payload = json::parseObject(row.payloadJson);
    const QString message = u"/v2/messages/"_s + shown(row.targetMessageId);

    if (row.opType == "edit_message"_L1)
        co_return co_await m_api.patch(message, payload, headers);
    if (row.opType == "delete_message"_L1) {
        const bool forAll = json::isTrue(payload["for_all"_L1]);
        co_return co_await m_api.remove(message + (forAll ? "?for_all=true"_L1 : "?for_all=false"_L1), headers);
    }
    const QString path = postPath(row);
    co_return co_await m_api.post(path, payload, headers);
}

QCoro::Task<> OutboxWorker::finish(DbOutboxData row, Attempt attempt)
{
    const Turn account = m_stack.account();
    OutboxRepository &outbox = m_stack.outbox();
    const bool isText = row.opType == "send_message"_L1;
    switch (attempt.outcome) {
    case Attempt::Retry:
        if (isText)
            co_await m_untaken.note(row.clientOpId);    // takes a while: until then the row counts as in flight, and holds the others
        if (account.isCurrent())
            co_await scheduleRetry(row, attempt);
        if (account.isCurrent())                        // what concerns the same thing keeps its order, and so do texts
            co_await outbox.holdFollowers(row.id, isText && !m_untaken.isStuck(row.clientOpId));
        co_return;
    case Attempt::Refused:
        co_await refuse(row, attempt);
        co_return;
    case Attempt::Replayed:
        co_await outbox.markDone(row.id);
        DebugLogService::v2(u"outbox→done (idempotency replay 409): "_s + nameOf(row));
        break;
    case Attempt::Done:
        co_await outbox.markDone(row.id);
        const QJsonValue event = attempt.answer ? attempt.answer->value("event"_L1) : QJsonValue();
        DebugLogService::v2(u"outbox→done: %1 event=%2 seq=%3"_s
                                .arg(nameOf(row), shown(json::looseInt(event["id"_L1])), shown(json::looseInt(event["seq"_L1]))));
        break;
    }
    if (account.isCurrent())
        fireComplete(row, OutboxResult::done(attempt.answer));
}

// A row that isn't in flight any more is done, as its event has told, or is sent once more: its end comes then.
QCoro::Task<> OutboxWorker::refuse(DbOutboxData row, Attempt attempt)
{
    const Turn account = m_stack.account();
    const int marked = co_await m_stack.outbox().markFailed(attempt.status, attempt.reason, row.id);
    if (marked == 0)
        co_return;
    DebugLogService::v2(u"outbox→failed: %1 %2"_s.arg(nameOf(row), attempt.logged), true);
    if (account.isCurrent())
        fireComplete(row, OutboxResult::failed(attempt.reason, attempt.refusal));
}

QCoro::Task<> OutboxWorker::scheduleRetry(DbOutboxData row, Attempt attempt)
{
    const int attempts = row.attempts + 1;
    const QString &reason = attempt.reason;
    const QDateTime now = Clock::current().now();
    const qint64 age = row.createdAt.secsTo(now);
    if (row.opType == "send_message"_L1 && age > OutboxRepository::sendLifetime.count()) {
        const bool isOver = co_await giveUp(row, u"stale after %1m: %2"_s.arg(age / 60).arg(reason), attempt);
        if (isOver)
            co_return;
    }
    const auto delay = backoff(attempts);
    co_await m_stack.outbox().markRetry(attempts, reason, now.addSecs(delay.count()), row.id);
    DebugLogService::v2(u"outbox→retry: %1 attempt=%2 in %3s — %4"_s.arg(nameOf(row)).arg(attempts).arg(delay.count()).arg(reason));
}

// While others wait for it, one is given up only with them, or they would overtake it later.
QCoro::Task<bool> OutboxWorker::giveUp(DbOutboxData row, QString error, Attempt attempt)
{
    const Turn account = m_stack.account();
    const bool isAwaited = !m_untaken.isStuck(row.clientOpId);
    const QList<DbOutboxData> texts = co_await m_stack.outbox().giveUp(row.id, isAwaited, error);
    for (const DbOutboxData &text : texts) {
        if (!account.isCurrent())
            co_return true;
        DebugLogService::v2(u"outbox→failed: %1: %2"_s.arg(nameOf(text), error), true);
        fireComplete(text, OutboxResult::failed("stale: "_L1 + attempt.reason));
    }
    co_return !texts.isEmpty();
}

QCoro::Task<> OutboxWorker::reclaimOrphans(std::chrono::seconds age)
{
    if (!m_stack.isReady())
        co_return;
    try {
        if (const int count = co_await m_stack.outbox().reclaimStaleInFlight(age))
            DebugLogService::v2(u"outbox: reclaimed %1 stale in_flight row(s) → pending"_s.arg(count));
    } catch (const std::exception &error) {
        DebugLogService::v2("outbox reclaim failed: "_L1 + QString::fromUtf8(error.what()), true);
    }
}

QCoro::Task<> OutboxWorker::failStaleSends()
{
    if (!m_stack.isReady())
        co_return;
    try {
        if (const int count = co_await m_stack.outbox().failStaleSends())
            DebugLogService::v2(u"outbox: cold start — %1 stale send(s) → failed"_s.arg(count));
    } catch (const std::exception &error) {
        DebugLogService::v2("outbox failStaleSends failed: "_L1 + QString::fromUtf8(error.what()), true);
    }
}

std::function<void()> OutboxWorker::onComplete(Listener listener)
{
    const int id = ++m_lastListener;
    m_listeners->emplace(id, std::move(listener));
    return [id, listeners = std::weak_ptr(m_listeners)] {
        if (const auto live = listeners.lock())
            live->erase(id);
    };
}

void OutboxWorker::fireComplete(const DbOutboxData &row, const OutboxResult &result)
{
    const auto listeners = *m_listeners;
    for (const auto &[id, listener] : listeners) {
        try {
            listener(row, result);
        } catch (const std::exception &error) {
            DebugLogService::v2("outbox onComplete listener threw: "_L1 + QString::fromUtf8(error.what()), true);
        }
    }
}

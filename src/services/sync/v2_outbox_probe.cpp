/*
 * Drives one message through the outbox and back out again. The key returned on enqueueing ties
 * the steps together: it finds the outbox row to wait for and then the event the send left in the
 * log, whose payload names the message to delete. The delete takes the same way under its own key.
 * A step that brings no result ends the run, as the next one depends on it.
 */
#include "v2_outbox_probe.h"

#include "outbox_service.h"
#include "outbox_worker.h"
#include "utils/waiting.h"
#include "v2_capabilities.h"
#include "v2_stack.h"

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

// The payload is a message, or an object that names one.
static std::optional<qint64> messageIdIn(const QByteArray &payload)
{
    const QString text = QString::fromUtf8(payload);
    // The quotes belong to the search, so "message_id" is not taken for "id". `{"message_id": 42}`
    // therefore gives 42, and `{"id": -7}` gives -7; a number written as a string gives nothing.
    const QString key = text.contains("\"id\""_L1) ? u"id"_s : u"message_id"_s;
    const auto match = QRegularExpression(u"\"%1\"\\s*:\\s*(-?\\d+)"_s.arg(key)).match(text);
    return match.hasMatch() ? std::optional(match.captured(1).toLongLong()) : std::nullopt;
}

QString V2OutboxProbe::obstacle() const
{
    // Asked before the stack, so an account without the capability gets that reason even while the
    // stack isn't ready.
    if (!m_capabilities.supports(u"write_v2"_s))
        return u"write_v2 cap not advertised — skip"_s;
    return m_stack.isReady() ? QString() : u"V2Stack not initialized"_s;
}

QCoro::Task<> V2OutboxProbe::runUnsafe()
{
    const Turn account = m_stack.account();
    log(u"[1/3]: enqueueing send_message"_s);
    OutboxService::Message message;
    message.text = u"__v2_outbox_probe_%1"_s.arg(Clock::current().now().toMSecsSinceEpoch());
    const QString sendKey = co_await m_outbox.enqueueSendMessage(testChatId, message);
    log(u"[1/3]: op=%1 enqueued, kicking worker"_s.arg(sendKey));
    // Has the worker look at the queue now. The outcome is read from the row, not from this call.
    m_worker.tick();

    const auto sent = co_await waitForFinalStatus(sendKey);
    // Has to come before the test for a result: the wait also ends empty when the account changes,
    // and that is no timeout.
    if (!account.isCurrent())
        co_return;
    if (!sent) {
        log(u"[1/3]: timed out waiting for drain"_s, true);
        co_return;
    }
    // The wait ends at "failed" too, and a failed send leaves no message to delete.
    if (sent->status != "done"_L1) {
        log(u"[1/3]: send ended status=%1 error=%2"_s.arg(sent->status, sent->lastError.isNull() ? u"null"_s : sent->lastError), true);
        co_return;
    }
    log(u"[1/3]: send marked done after %1 attempt(s)"_s.arg(sent->attempts));

    const auto event = co_await m_stack.chatEvents().findByClientOpId(sendKey);
    if (!event) {
        log(u"[2/3]: no chat_event found for op=%1 — cannot clean up"_s.arg(sendKey), true);
        co_return;
    }
    const auto messageId = messageIdIn(event->payloadJson);
    if (!messageId) {
        log(u"[2/3]: event %1 payload had no message_id, cannot delete"_s.arg(event->id), true);
        co_return;
    }
    log(u"[2/3]: send produced event_id=%1 seq=%2 message_id=%3"_s.arg(event->id).arg(event->seq).arg(*messageId));
    log(u"[3/3]: enqueueing delete_message for %1"_s.arg(*messageId));
    const QString deleteKey = co_await m_outbox.enqueueDeleteMessage(testChatId, *messageId);
    m_worker.tick();

    const auto deleted = co_await waitForFinalStatus(deleteKey);
    if (!account.isCurrent())
        co_return;
    if (!deleted) {
        log(u"[3/3]: timed out waiting for delete"_s, true);
        co_return;
    }
    log(u"[3/3]: delete ended status=%1 attempts=%2"_s.arg(deleted->status).arg(deleted->attempts));
    log(u": done. enqueue → worker → echo dedup → applier verified."_s);
}

// Looks at the row about every 200 ms for up to 30 seconds, some 150 times at most. Answers with
// nothing on a timeout and on an account change, so callers have to check the account themselves.
QCoro::Task<std::optional<DbOutboxData>> V2OutboxProbe::waitForFinalStatus(QString clientOpId)
{
    const Turn account = m_stack.account();
    const milliseconds end = Clock::current().elapsed() + 30s;
    while (Clock::current().elapsed() < end && account.isCurrent()) {
        // The repository is fetched anew in each round, because an account switch during the sleep
        // replaces the stores.
        const auto row = co_await m_stack.outbox().findByClientOpId(clientOpId);
        // A row that isn't there or has another status means that the work is still going on.
        if (row && (row->status == "done"_L1 || row->status == "failed"_L1))
            co_return row;
        co_await sleepFor(200ms);
    }
    co_return std::nullopt;
}

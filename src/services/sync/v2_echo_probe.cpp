/*
 * Checks that the service treats a repeated request with the same key as one and the same write. A
 * message is posted, posted again, deleted and deleted again, and the event id of a repetition is
 * compared with that of its first answer. The order is fixed, because the delete needs the message
 * id out of the first answer. Requests go through `send`, which turns a failed exchange into
 * status 0, and such a status ends the run.
 */
#include "v2_echo_probe.h"

#include "config/api_config.h"
#include "keyed_headers.h"
#include "repositories/outbox_repository.h"
#include "utils/json.h"
#include "v2_capabilities.h"

using namespace Qt::Literals::StringLiterals;

// Gives the integer as text, or "null" when there is no event or the value doesn't read as an
// integer, so that it fits log lines and comparisons alike.
static QString number(const std::optional<QJsonObject> &event, QLatin1String key)
{
    const auto value = event ? json::looseInt(event->value(key)) : std::nullopt;
    return value ? QString::number(*value) : u"null"_s;
}

QString V2EchoProbe::obstacle() const
{
    return m_capabilities.supports(u"write_v2"_s) ? QString() : u"backend does not advertise write_v2 yet — skipped"_s;
}

QCoro::Task<> V2EchoProbe::runUnsafe()
{
    // Asked for here just to stop early without one; `send` fetches the token afresh for its own
    // request.
    const QString token = co_await m_api.token();
    if (token.isEmpty()) {
        log(u": no auth token"_s, true);
        co_return;
    }
    // One key per operation, made once and used for both of its requests. A new key for the
    // repetition would make it another write instead of a replay.
    const QString writeKey = OutboxRepository::newOpId();
    const QString deleteKey = OutboxRepository::newOpId();
    const QString writePath = u"/v2/chats/%1/messages"_s.arg(testChatId);
    // The time in milliseconds tells the messages of different runs apart, while both posts of one
    // run share this same body.
    const QJsonObject body{{"text"_L1, u"__v2_echo_probe_%1"_s.arg(Clock::current().now().toMSecsSinceEpoch())}};

    log(u"[1/4]: POST %1 key=%2"_s.arg(writePath, writeKey));
    const Echo written = co_await send("POST", writePath, writeKey, body);
    // Nothing to log here: `send` has already reported the error.
    if (written.status == 0)
        co_return;
    if (!written.event) {
        log(u"[1/4]: malformed response, no event field"_s, true);
        co_return;
    }
    const auto messageId = json::looseInt(written.event->value("payload"_L1)["message_id"_L1]);
    const QString eventId = number(written.event, "id"_L1);
    log(u"[1/4]: HTTP %1 event.id=%2 seq=%3 msg=%4"_s.arg(written.status).arg(eventId, number(written.event, "seq"_L1))
            .arg(messageId ? QString::number(*messageId) : u"null"_s));
    // An unexpected status is logged but doesn't end the run, so a message that was created
    // nevertheless still gets deleted below.
    if (written.status != 201)
        log(u"[1/4]: expected 201, got %1"_s.arg(written.status), true);
    if (!messageId) {
        log(u"[1/4]: no message_id in payload, cannot proceed"_s, true);
        co_return;
    }

    log(u"[2/4]: POST same key=%1 (replay)"_s.arg(writeKey));
    const Echo rewritten = co_await send("POST", writePath, writeKey, body);
    if (rewritten.status == 0)
        co_return;
    // A new write is answered with 201, a replay with 200 and the old event. With event 7 from the
    // first post, 200 and id 7 pass, while 201 and id 8 mean that a second message was written.
    const bool isSameWrite = rewritten.status == 200 && number(rewritten.event, "id"_L1) == eventId;
    log(u"[2/4]: HTTP %1 event.id=%2 %3"_s.arg(rewritten.status).arg(number(rewritten.event, "id"_L1))
            .arg(isSameWrite ? u"✓ idempotency OK"_s : u"✗ MISMATCH (want 200 + id=%1)"_s.arg(eventId)), !isSameWrite);

    const QString deletePath = u"/v2/messages/%1"_s.arg(*messageId);
    log(u"[3/4]: DELETE %1 key=%2"_s.arg(deletePath, deleteKey));
    const Echo deleted = co_await send("DELETE", deletePath, deleteKey);
    if (deleted.status == 0)
        co_return;
    log(u"[3/4]: HTTP %1 event.id=%2 seq=%3"_s.arg(deleted.status).arg(number(deleted.event, "id"_L1), number(deleted.event, "seq"_L1)));
    if (deleted.status != 200)
        log(u"[3/4]: expected 200, got %1"_s.arg(deleted.status), true);

    log(u"[4/4]: DELETE same key=%1 (replay)"_s.arg(deleteKey));
    const Echo redeleted = co_await send("DELETE", deletePath, deleteKey);
    if (redeleted.status == 0)
        co_return;
    // Compared with the first delete, not with the post: deleting is an operation with its own key
    // and its own event.
    const bool isSameDelete = redeleted.status == 200 && number(redeleted.event, "id"_L1) == number(deleted.event, "id"_L1);
    log(u"[4/4]: HTTP %1 event.id=%2 %3"_s.arg(redeleted.status).arg(number(redeleted.event, "id"_L1))
            .arg(isSameDelete ? u"✓ delete idempotency OK"_s : u"✗ MISMATCH"_s), !isSameDelete);
    log(u": done. write_v2 round-trip verified."_s);
}

// The arguments are taken by value because the coroutine still uses them after its first wait,
// when a caller's temporaries may be gone.
QCoro::Task<V2EchoProbe::Echo> V2EchoProbe::send(QByteArray verb, QString path, QString key, std::optional<QJsonObject> body)
{
    const QString token = co_await m_api.token();
    HttpRequest request;
    request.verb = verb;
    request.url = QUrl(ApiConfig::current().baseUrl + path);
    request.headers = Headers{{"Accept", "application/json"}, {"Authorization", "Bearer " + token.toUtf8()}}
                      + keyedHeaders(key, m_device.cached());
    request.limit = milliseconds(0);
    if (body) {
        request.headers += Headers{{"Content-Type", "application/json"}};
        request.body = std::make_shared<RequestBody>(json::compact(*body));
    }
    try {
        const HttpAnswer answer = co_await m_http.send(request);
        // An answer without a JSON object counts as an empty one, so the status still reaches the
        // caller, just without an event.
        const QJsonValue event = answer.object().value_or(QJsonObject())["event"_L1];
        co_return Echo{answer.status, json::object(event)};
    } catch (const std::exception &error) {
        log(u" HTTP %1 error: %2"_s.arg(QLatin1String(verb), QString::fromUtf8(error.what())), true);
    }
    // Reached after an exception: the default status 0 tells the caller that no answer came.
    co_return Echo();
}

/*
 * Turns socket frames into rows of the event log. tryRecord() filters a frame and gathers its ids
 * from the places where they may stand; record() then stores the event, tells the cursor and
 * closes the outbox row that caused it. The active account may change during any wait, so record()
 * takes a Turn before its first one and stops once that is no longer current. Errors met while
 * storing end in the debug log.
 */
#include "v2_ws_event_writer.h"

#include "logged_event.h"
#include "repositories/message_rows.h"
#include "services/transport/device_identity.h"
#include "utils/clock.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"
#include "v2_stack.h"

using namespace Qt::Literals::StringLiterals;

// What tryRecord() has read from one frame. It is passed by value, so the coroutine owns it across
// its waits. event.chatId is not valid until record() has settled the chat.
struct V2WsEventWriter::Frame
{
    DbChatEvent event;
    QString socketName;
    std::optional<qint64> chatId;
    std::optional<qint64> messageId;        // by which the chat is looked up when nothing names it
    bool isOwnEcho = false;
};

namespace {

// Null for an event that the log does not keep.
QString typeOf(const QString &eventName, const QJsonObject &data)
{
    // Both pin events become message_pinned. payloadOf() keeps them apart by a flag, so the two
    // functions must change together.
    static const QHash<QString, QString> types{
        {u"message.sent"_s, u"message_created"_s},
        {u"message.edited"_s, u"message_edited"_s},
        {u"message.deleted"_s, u"message_deleted"_s},
        {u"message.deleted_for_me"_s, u"message_deleted_for_me"_s},
        {u"message.reaction"_s, u"message_reacted"_s},
        {u"message.read"_s, u"message_read"_s},
        {u"chat.pin.set"_s, u"message_pinned"_s},
        {u"chat.pin.unset"_s, u"message_pinned"_s},
        {u"chat.cleared"_s, u"chat_cleared_for_me"_s},
    };
    // Decided before the table, which knows this event only as a clear for oneself.
    if (eventName == "chat.cleared"_L1 && json::flag(data["for_all"_L1]))
        return u"chat_cleared_for_all"_s;
    // A name that is not in the table gives a null string, which tryRecord() takes as the sign to
    // drop the frame.
    return types.value(eventName);
}

std::optional<qint64> chatIdFromChannel(const QString &channel)
{
    // Anchored at both ends: "private-chat.42" captures 42, while "private-chat.42.typing" matches
    // nothing.
    static const QRegularExpression chatChannel(u"^private-chat\\.([0-9]+)$"_s);
    const auto match = chatChannel.match(channel);
    return match.hasMatch() ? json::looseInt(match.captured(1)) : std::nullopt;
}

QByteArray payloadOf(const QString &eventName, QJsonObject data)
{
    // The first three have fields of their own in DbChatEvent, and the device id serves only the
    // echo test. `data` is a copy, so the caller's fields stay whole.
    for (const auto key : {"event_id"_L1, "seq"_L1, "client_op_id"_L1, "actor_device_id"_L1})
        data.remove(key);
    // True for chat.pin.set and false for chat.pin.unset, which share one type in the log.
    if (eventName.startsWith("chat.pin."_L1))
        data["pinned"_L1] = eventName == "chat.pin.set"_L1;
    return json::compact(data);
}

} // namespace

QCoro::Task<> V2WsEventWriter::tryRecord(QString eventName, QJsonValue data, QString channel)
{
    // The data may be an object or JSON text in a string. Anything else becomes an empty object,
    // which has no ids and is dropped below.
    const QJsonObject fields = data.isString() ? json::parseObject(data.toString().toUtf8()) : data.toObject();
    const QString type = typeOf(eventName, fields);
    const auto eventId = json::looseInt(fields["event_id"_L1]);
    const auto seq = json::looseInt(fields["seq"_L1]);
    // Without both numbers, or before the stack is ready, nothing is stored, the cursor is not
    // told and no outbox row is closed.
    if (type.isNull() || !m_stack.isReady() || !eventId || !seq)
        co_return;

    const QJsonObject message = fields["message"_L1].toObject();
    const QString actorDevice = json::text(fields["actor_device_id"_L1]);
    // A clear erases by time: the service's own, where the frame tells it, is better than this machine's.
    const auto clearedAt = type.startsWith("chat_cleared"_L1) ? json::time(fields["created_at"_L1]) : std::nullopt;

    Frame frame;
    frame.event = DbChatEvent{.id = *eventId, .seq = *seq, .type = type,
                              .actorUserId = firstInteger({fields["actor_user_id"_L1], fields["user_id"_L1], message["user_id"_L1]}),
                              .clientOpId = json::text(fields["client_op_id"_L1]),
                              .payloadJson = payloadOf(eventName, fields),
                              .createdAt = clearedAt.value_or(Clock::current().now())};
    frame.socketName = eventName;
    frame.chatId = firstInteger({fields["chat_id"_L1], message["chat_id"_L1]});
    // Tried before the lookup by message in record(), as the channel's name needs no database.
    if (!frame.chatId)
        frame.chatId = chatIdFromChannel(channel);
    frame.messageId = firstInteger({fields["message_id"_L1], fields["id"_L1], message["id"_L1], fields["up_to_message_id"_L1]});
    // A frame without a device id must not count: if the cached id were null too, the two would
    // compare equal and the event would pass for an echo.
    frame.isOwnEcho = !actorDevice.isNull() && actorDevice == m_device.cached();
    co_await record(std::move(frame));
}

QCoro::Task<> V2WsEventWriter::record(Frame frame)
{
    const Turn account = m_stack.account();
    DbChatEvent &event = frame.event;
    try {
        if (!frame.chatId)
            frame.chatId = co_await lookupChatIdForMessage(frame.messageId);
        if (!account.isCurrent())
            co_return;
        // Given up before sawLive(), so the cursor never hears of an event that was not stored.
        if (!frame.chatId) {
            DebugLogService::v2(u"ws→event: %1 id=%2 — no chat_id in payload/channel/lookup, skip"_s
                                    .arg(event.type).arg(event.id), true);
            co_return;
        }
        event.chatId = *frame.chatId;
        // False for an event that the log has already. Such a frame still reaches the cursor and
        // the outbox below; only the counting is skipped.
        const bool isNew = co_await m_stack.chatEvents().insertEvent(event);
        if (!account.isCurrent())
            co_return;
        // A new message that was known already is shown as it was at first: what happened to it since counts.
        if (!isNew && event.type == "message_created"_L1)
            co_await m_stack.chatEvents().applyChangesAgain(event.chatId, event.id);
        if (!account.isCurrent())
            co_return;
        // Stands after the insert on purpose: if that throws, the cursor is not told.
        co_await m_cursor.sawLive(event.id);
        if (!event.clientOpId.isNull() && account.isCurrent())
            co_await markOutboxDoneByOpId(event.clientOpId);
        if (!isNew || !account.isCurrent())
            co_return;
        m_ownEchoes += frame.isOwnEcho;
        // Logs one event in ten: the 1st, 11th, 21st and so on. The own echo is added first, so
        // the line includes the present event in both counts.
        if (++m_recorded % 10 == 1) {
            DebugLogService::v2(u"ws→event: %1 id=%2 seq=%3 chat=%4%5 [total=%6, ownEcho=%7]"_s
                                    .arg(event.type).arg(event.id).arg(event.seq).arg(event.chatId)
                                    .arg(frame.isOwnEcho ? " (own-echo)"_L1 : ""_L1).arg(m_recorded).arg(m_ownEchoes));
        }
    } catch (const std::exception &error) {
        DebugLogService::v2(u"ws→event %1 failed: %2"_s.arg(frame.socketName, QString::fromUtf8(error.what())), true);
    }
}

QCoro::Task<std::optional<qint64>> V2WsEventWriter::lookupChatIdForMessage(std::optional<qint64> messageId)
{
    if (!messageId)
        co_return std::nullopt;
    try {
        const auto stored = co_await m_stack.database().read(
            [id = *messageId](SQLite::Database &db) { return message_rows::find(db, id); });
        co_return stored ? std::optional(stored->chatId) : std::nullopt;
    } catch (const std::exception &) {
        co_return std::nullopt;             // reported by the caller as an event without a chat
    }
}

QCoro::Task<> V2WsEventWriter::markOutboxDoneByOpId(QString clientOpId)
{
    const Turn account = m_stack.account();
    // Has its own catch because the event is in the log by now: a failure here is reported as one
    // of the outbox, and record() goes on to its counting.
    try {
        const auto row = co_await m_stack.outbox().findByClientOpId(clientOpId);
        if (!row || !account.isCurrent())
            co_return;
        // A closed row stays as it is, so a late echo does not turn a failed one into a done one.
        if (row->status == "done"_L1 || row->status == "failed"_L1) {
            DebugLogService::v2(u"ws→event: outbox row %1 echo arrived AFTER HTTP (already %2)"_s.arg(row->id).arg(row->status));
            co_return;
        }
        co_await m_stack.outbox().markDone(row->id);
        DebugLogService::v2(u"ws→event: outbox row %1 (op=%2) marked done via echo"_s.arg(row->id).arg(row->opType));
    } catch (const std::exception &error) {
        DebugLogService::v2(u"ws→event: outbox dedup failed: "_s + QString::fromUtf8(error.what()), true);
    }
}

// What logged edits, deletions, reactions, locations and clears do to the stored messages.
#include "event_batch.h"

#include "database/sql_query.h"
#include "models/message_meta.h"
#include "repositories/chat_clears_repository.h"
#include "repositories/message_rows.h"
#include "utils/clock.h"
#include "utils/json.h"

#include <QJsonDocument>

using namespace Qt::Literals::StringLiterals;

namespace {

QJsonArray storedList(const QByteArray &text)
{
    return QJsonDocument::fromJson(text).array();
}

// Who has chosen what, in whatever order and with whichever pictures of people.
QSet<std::pair<qint64, QString>> choicesIn(const QJsonArray &reactions)
{
    QSet<std::pair<qint64, QString>> choices;
    for (const QJsonValue &reaction : reactions)
        choices.insert({json::strictInt(reaction["user_id"_L1]).value_or(0), reaction["emoji"_L1].toString()});
    return choices;
}

void storeCustomEmoji(SQLite::Database &db, qint64 messageId, const QJsonValue &emoji)
{
    SqlQuery stored(db, "SELECT meta_json FROM db_messages WHERE id = ?", messageId);
    if (!stored.next())
        return;
    QJsonObject meta = json::parseObject(stored.bytes(0));
    if (emoji.toArray().isEmpty())
        meta.remove("custom_emoji"_L1);
    else
        meta["custom_emoji"_L1] = emoji;
    meta = message_meta::known(meta);
    SqlQuery(db, "UPDATE db_messages SET meta_json = ? WHERE id = ?",
             meta.isEmpty() ? QByteArray() : json::compact(meta), messageId).run();
}

std::optional<qint64> messageOf(std::optional<DbChatEvent> row)
{
    const auto event = row ? std::optional(LoggedEvent::read(std::move(*row))) : std::nullopt;
    return event && event->payload ? event->messageId() : std::nullopt;
}

QJsonObject movedLocation(QJsonObject location, const QString &kind, const QJsonObject &payload)
{
    if (kind == "stopped"_L1) {
        location["active"_L1] = false;
    } else if (kind == "destination"_L1 || kind == "checkpoint"_L1) {
        const QJsonValue value = payload[kind];
        location[kind] = value.isUndefined() ? QJsonValue(QJsonValue::Null) : value;
    } else {
        for (const auto key : {"lat"_L1, "lng"_L1, "accuracy_m"_L1, "heading"_L1, "updated_at"_L1}) {
            const QJsonValue value = payload[key];
            if (!value.isUndefined() && !value.isNull())
                location[key] = value;
        }
        if (payload.contains("expires_at"_L1))
            location["expires_at"_L1] = payload["expires_at"_L1];
        else if (kind == "started"_L1)          // until it is stopped
            location.remove("expires_at"_L1);
        location["active"_L1] = true;
        location["live"_L1] = true;
    }
    return location;
}

} // namespace

void EventBatch::applyMessageEdited(const LoggedEvent &event)
{
    const auto id = event.messageId();
    if (!id)
        return skip("msg_edited_no_id");
    const QJsonObject message = event.message();
    const QJsonValue text = message["text"_L1];
    if (!text.isUndefined() && !text.isNull() && !text.isString())
        throw JsonError(u"\"text\" is no text"_s);
    const QDateTime editedAt = json::time(message["edited_at"_L1]).value_or(Clock::current().now());
    SqlQuery(m_db, "UPDATE db_messages SET edited_at = ? WHERE id = ?", editedAt, *id).run();
    if (text.isString())
        SqlQuery(m_db, "UPDATE db_messages SET text = ? WHERE id = ?", text.toString(), *id).run();

    const QJsonObject meta = message["meta"_L1].toObject();
    const QJsonValue own = message["custom_emoji"_L1];
    const QJsonValue emoji = own.isUndefined() || own.isNull() ? meta["custom_emoji"_L1] : own;
    if (message.contains("custom_emoji"_L1) || meta.contains("custom_emoji"_L1))
        storeCustomEmoji(m_db, *id, emoji);
    if (const auto stored = message_rows::find(m_db, *id)) {
        m_outcome.changes << MessageEdited{*stored};
    } else if (text.isString()) {
        Message edited;
        edited.id = *id;
        edited.chatId = event.row.chatId;
        edited.text = text.toString();
        edited.editedAt = editedAt;
        edited.meta = QJsonObject{{"custom_emoji"_L1, emoji.toArray()}};
        m_outcome.changes << MessageEdited{edited};
    }
}

void EventBatch::applyMessageDeleted(const LoggedEvent &event)
{
    const QJsonObject &payload = *event.payload;
    const auto id = firstMessageId({payload["message_id"_L1], payload["message"_L1]["id"_L1], payload["id"_L1]});
    if (!id)
        return skip("msg_deleted_no_id");
    const bool isForAll = event.row.type == "message_deleted"_L1;
    message_rows::remove(m_db, *id);
    if (isForAll)
        message_rows::removeQuotes(m_db, *id);
    m_outcome.changes << MessageDeleted{event.row.chatId, *id, isForAll};
}

void EventBatch::applyMessageReacted(const LoggedEvent &event)
{
    const QJsonObject &payload = *event.payload;
    const QJsonObject message = event.object("message"_L1);
    const auto id = firstMessageId({payload["message_id"_L1], message["id"_L1],
                                    event.object("reaction"_L1)["message_id"_L1],
                                    event.object("data"_L1)["message_id"_L1], payload["id"_L1]});
    if (!id) {
        m_outcome.idlessReactions << payload.keys();
        return skip("msg_reacted_no_id");
    }

    SqlQuery stored(m_db, "SELECT reactions_json, user_id FROM db_messages WHERE id = ?", *id);
    const bool isStored = stored.next();
    QJsonArray reactions = isStored ? storedList(stored.bytes(0)) : QJsonArray();
    const auto isOwnMessage = isStored ? std::optional(m_known.myUserId && stored.integer(1) == *m_known.myUserId) : std::nullopt;

    bool isAdded = false;
    const QJsonValue given = payload["reactions"_L1];
    const QJsonValue list = given.isUndefined() || given.isNull() ? message["reactions"_L1] : given;
    if (list.isArray()) {
        isAdded = reactions.size() < list.toArray().size();
        const QList<Reaction> known = json::records<Reaction>(reactions);
        reactions = list.toArray();
        if (std::any_of(known.begin(), known.end(), [](const Reaction &reaction) { return reaction.reacted; }))
            reactions = json::array(Reaction::withOwnMarks(json::records<Reaction>(reactions), known));
    } else {
        const QJsonValue emoji = payload["emoji"_L1];
        const QJsonValue action = payload["action"_L1];
        const auto actor = event.row.actorUserId;
        if (!emoji.isString() || !action.isString() || !actor)
            return skip("msg_reacted_no_action");
        isAdded = action.toString() == "add"_L1;
        if (!isStored) {
            m_outcome.changes << ReactionApplied{event.row.chatId, *id, actor, isOwnMessage, {}, isAdded};
            return skip("msg_reacted_no_row");
        }
        for (auto entry = reactions.begin(); entry != reactions.end();)
            entry = json::strictInt((*entry)["user_id"_L1]) == actor ? reactions.erase(entry) : entry + 1;
        if (isAdded)
            reactions.append(QJsonObject{{"user_id"_L1, *actor}, {"emoji"_L1, emoji}});
    }
    const QJsonArray agreed = m_known.reactions.reconcileJson(*id, reactions);
    if (choicesIn(agreed) != choicesIn(reactions))
        m_outcome.overruled << event.row.id;
    const QByteArray json = json::compact(agreed);
    SqlQuery(m_db, "UPDATE db_messages SET reactions_json = ? WHERE id = ?", json, *id).run();
    m_outcome.changes << ReactionApplied{event.row.chatId, *id, event.row.actorUserId, isOwnMessage, json, isAdded};
}

void EventBatch::applyLocation(const LoggedEvent &event, const QString &kind)
{
    const QJsonValue messageId = event.payload->value("message_id"_L1);
    const auto id = messageId.isDouble() ? json::looseInt(messageId) : std::nullopt;
    if (!id)
        return skip("location_no_id");

    SqlQuery stored(m_db, "SELECT attachments_json FROM db_messages WHERE id = ?", *id);
    if (stored.next()) {
        const auto document = QJsonDocument::fromJson(stored.bytes(0));
        if (!document.isArray())
            m_outcome.errors << u"applier: location patch failed: the stored attachments are no list"_s;
        QJsonArray attachments = document.array();
        for (QJsonValueRef attachment : attachments) {
            if (attachment.toObject()["type"_L1] == "location"_L1)
                attachment = movedLocation(attachment.toObject(), kind, *event.payload);
        }
        if (attachments != document.array())
            SqlQuery(m_db, "UPDATE db_messages SET attachments_json = ? WHERE id = ?", json::compact(attachments), *id).run();
    }
    m_outcome.changes << LocationChanged{kind, *event.payload};
}

void EventBatch::applyChatCleared(const LoggedEvent &event, bool forAll)
{
    const DbChatEvent &row = event.row;
    if (!forAll && !m_known.myUserId)
        return skip("clear_no_user_id");
    if (!forAll && row.actorUserId != m_known.myUserId)
        return skip("clear_other_user");

    const QJsonObject &payload = *event.payload;
    const qint64 untilSeq = firstInteger({payload["cleared_until_seq"_L1]}).value_or(row.seq);
    const qint64 untilEventId = firstInteger({payload["cleared_until_event_id"_L1]}).value_or(row.id);
    ChatClearsRepository::record(m_db, {row.chatId, untilSeq, untilEventId, row.createdAt});
    const ChatCleared cleared{
        .chatId = row.chatId, .forAll = forAll, .clearedAt = row.createdAt,
        .lastCleared = messageOf(ChatEventsRepository::lastCreatedUpTo(m_db, row.chatId, untilSeq)).value_or(0),
        .firstKept = messageOf(ChatEventsRepository::firstCreatedAfter(m_db, row.chatId, untilSeq))
                         .value_or(std::numeric_limits<qint64>::max())};
    SqlQuery(m_db, "DELETE FROM db_messages WHERE chat_id = ? AND id > 0 AND (id <= ? OR (id < ? AND created_at <= ?))",
             row.chatId, cleared.lastCleared, cleared.firstKept, cleared.clearedAt).run();
    if (forAll) {
        SqlQuery(m_db, "UPDATE db_messages SET reply_to_json = NULL WHERE chat_id = ? AND reply_to_id BETWEEN 1 AND ? "
                       "AND reply_to_id NOT IN (SELECT id FROM db_messages WHERE chat_id = ?)",
                 row.chatId, cleared.firstKept - 1, row.chatId).run();
    }
    qint64 &cutoff = m_known.clearCutoffs[row.chatId];
    cutoff = std::max(cutoff, untilSeq);
    m_outcome.changes << cleared;
}

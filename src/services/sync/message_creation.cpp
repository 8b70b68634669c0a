// How a logged new message joins the stored ones, and takes over the local copy that was shown while it was sent.
#include "event_batch.h"

#include "repositories/message_rows.h"
#include "repositories/upload_rows.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

namespace {

void checkTexts(const QJsonObject &message)
{
    for (const auto key : {"text"_L1, "type"_L1, "status"_L1, "media_group_id"_L1}) {
        const QJsonValue value = message[key];
        if (!value.isUndefined() && !value.isNull() && !value.isString())
            throw JsonError(u"\"%1\" is no text"_s.arg(key));
    }
}

// The event's own key, or the one in the message's meta.
QString operationOf(const DbChatEvent &row, const Message &message)
{
    return row.clientOpId.isEmpty() ? message.clientOpId() : row.clientOpId;
}

// Then only its own key tells what it has become: what merely reads the same may come from another device.
bool isBeingUploaded(SQLite::Database &db, const Message &temporary)
{
    const QList<DbMediaUpload> uploads = upload_rows::mediaUploads(db);
    return std::any_of(uploads.begin(), uploads.end(),
                       [&](const DbMediaUpload &upload) { return upload.tempMessageId == temporary.id; });
}

std::optional<Message> findTempToReconcile(SQLite::Database &db, const DbChatEvent &row, const Message &message)
{
    const QList<Message> candidates = message_rows::temporaries(db, row.chatId);
    const QString operation = operationOf(row, message);
    for (const Message &candidate : candidates) {
        if (!operation.isEmpty() && candidate.clientOpId() == operation)
            return candidate;
    }
    if (message.text.isEmpty() || message.forwardedFrom)
        return std::nullopt;
    for (const Message &candidate : candidates) {
        // Two different operations are two messages, even when their texts are the same.
        const bool mayBeSame = operation.isEmpty() || candidate.clientOpId().isEmpty();
        if (mayBeSame && candidate.text == message.text && (message.userId == 0 || candidate.userId == message.userId)
            && !isBeingUploaded(db, candidate)) {
            return candidate;
        }
    }
    return std::nullopt;
}

void mergeMeta(Message &message, const std::optional<Message> &temp, const QString &clientOpId)
{
    QJsonObject merged = temp ? temp->meta.value_or(QJsonObject()) : QJsonObject();
    const QJsonObject own = message.meta.value_or(QJsonObject());
    for (auto entry = own.begin(); entry != own.end(); ++entry)
        merged.insert(entry.key(), entry.value());
    if (!clientOpId.isEmpty())
        merged.insert("client_op_id"_L1, clientOpId);
    message.meta = merged.isEmpty() ? std::nullopt : std::optional(merged);
}

// The service may not know a video's measures yet; the sender's copy does.
void patchVideoDims(QList<Attachment> &attachments, const QList<Attachment> &local)
{
    for (int i = 0; i < std::min(attachments.size(), local.size()); ++i) {
        if (attachments[i].type == "video"_L1 && local[i].width.value_or(0) > 0 && local[i].height.value_or(0) > 0) {
            attachments[i].width = local[i].width;
            attachments[i].height = local[i].height;
        }
    }
}

} // namespace

void EventBatch::applyMessageCreated(const LoggedEvent &event)
{
    const DbChatEvent &row = event.row;
    const auto id = event.messageId();
    if (m_known.clearCutoffs.contains(row.chatId) && m_known.clearCutoffs[row.chatId] >= row.seq) {
        if (id && message_rows::find(m_db, *id)) {      // nothing told of its place among the events before
            message_rows::remove(m_db, *id);
            m_outcome.changes << MessageDeleted{row.chatId, *id, false};
        }
        return skip("msg_created_below_clear_cutoff");
    }
    if (!id)
        return skip("msg_created_no_id");
    if (m_known.recentlyDeletedIds.contains(*id))
        return skip("msg_created_recently_deleted");

    const QJsonObject given = event.message();
    checkTexts(given);
    QJsonObject complete = given;
    complete["id"_L1] = *id;
    complete["chat_id"_L1] = row.chatId;
    Message message = Message::fromJson(complete);
    message.userId = json::looseInt(given["user_id"_L1]).value_or(row.actorUserId.value_or(0));
    message.createdAt = json::time(given["created_at"_L1]).value_or(row.createdAt);

    if (message.isSystem())
        m_outcome.changes << NoticeLogged{message};

    const auto stored = message_rows::find(m_db, *id);
    const auto temp = findTempToReconcile(m_db, row, message);
    const bool hasSameKey = temp && !temp->clientOpId().isEmpty() && temp->clientOpId() == operationOf(row, message);
    if (stored) {
        if (temp) {
            message_rows::remove(m_db, temp->id);
            message_rows::bumpLaterTempsPastAdopted(m_db, row.chatId, temp->id, stored->createdAt);
            m_outcome.changes << TempAdopted{row.chatId, temp->id, *id, stored->createdAt, hasSameKey};
        }
        return skip("msg_created_exists");
    }

    mergeMeta(message, temp, row.clientOpId);
    if (temp) {
        patchVideoDims(message.attachments, temp->attachments);
        if (message.attachments.isEmpty())
            message.createdAt = message_rows::floorPastEarlierTemps(m_db, row.chatId, temp->id, message.createdAt);
        message_rows::remove(m_db, temp->id);
    }
    message_rows::upsert(m_db, message);
    if (temp) {
        message_rows::bumpLaterTempsPastAdopted(m_db, row.chatId, temp->id, message.createdAt);
        m_outcome.changes << TempAdopted{row.chatId, temp->id, *id, message.createdAt, hasSameKey};
    }
    if (message.userId != 0 && m_known.myUserId && message.userId != *m_known.myUserId)
        m_outcome.foreignChatIds << row.chatId;
}

/*
 * Changes stored messages in bulk, for one chat or one author. Deleting a chat's messages first
 * reads those with media and hands the keys of their files to the caller, since nothing here
 * touches the cache itself. Changing an author works on the stored JSON text, so rows of equal
 * text share one parse and one call of the callback.
 */
#include "chat_messages.h"

#include "database/sql_query.h"
#include "message_reader.h"
#include "utils/json.h"
#include "utils/media_key.h"

namespace chat_messages {

// Each view has its own.
static QStringList mediaKeys(const Message &message)
{
    QStringList keys;
    for (const Attachment &attachment : message.attachments) {
        if (!attachment.path.isEmpty())
            keys << attachment.cacheKey() << attachment.fullUrl() << mediaKeyOf(attachment.fullUrl());
        if (!attachment.thumbnail.isEmpty())
            keys << attachment.thumbnailCacheKey() << attachment.thumbnailUrl() << mediaKeyOf(attachment.thumbnailUrl());
    }
    if (message.honeycomb) {
        const QString still = message.honeycomb->fullThumbnailUrl();
        keys << message.honeycomb->fullVideoUrl() << still << mediaKeyOf(still);
    }
    // A null QString equals an empty one, so this drops both kinds and the caller gets no blank
    // key.
    keys.removeAll(QString());
    return keys;
}

QStringList removeAll(SQLite::Database &db, qint64 chatId)
{
    QStringList keys;
    MessageRowReader reader;
    SqlQuery withMedia(db, MESSAGE_COLUMNS "WHERE chat_id = ? AND (attachments_json <> '[]' OR honeycomb_json IS NOT NULL)", chatId);
    while (withMedia.next())
        keys += mediaKeys(reader.read(withMedia));
    // Only now, since the keys come from the rows that go.
    SqlQuery(db, "DELETE FROM db_messages WHERE chat_id = ?", chatId).run();
    return keys;
}

void patchAuthor(SQLite::Database &db, qint64 userId, const std::function<User(const User &)> &apply)
{
    QHash<QByteArray, QByteArray> patched;      // most messages carry the same text
    QList<std::pair<qint64, QByteArray>> changed;
    SqlQuery message(db, "SELECT id, user_json FROM db_messages WHERE user_id = ? AND user_json IS NOT NULL", userId);
    while (message.next()) {
        const QByteArray text = message.bytes(1);
        auto known = patched.find(text);
        if (known == patched.end()) {
            const auto user = json::readable<User>(json::parseObject(text));
            const auto other = user ? std::optional(apply(*user)) : std::nullopt;
            // An unreadable record gives nullopt on both sides, so it counts as unchanged and
            // keeps its text.
            known = patched.insert(text, other == user ? text : json::compact(other->toJson()));
        }
        if (*known != text)
            changed.append({message.integer(0), *known});
    }
    // Updates wait until the SELECT has ended, so no row changes under the running query.
    for (const auto &[id, text] : changed)
        SqlQuery(db, "UPDATE db_messages SET user_json = ? WHERE id = ?", text, id).run();
}

} // namespace chat_messages

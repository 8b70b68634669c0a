#include "unsent_text.h"

#include "database/sql_query.h"

using namespace Qt::Literals::StringLiterals;

bool UnsentText::isQueued() const
{
    return !rowStatus.isNull() && rowStatus != "failed"_L1;
}

QList<UnsentText> UnsentText::ofChat(SQLite::Database &db, qint64 chatId)
{
    QList<UnsentText> texts;
    SqlQuery text(db, "SELECT text.id, text.client_op_id, text.status, queued.status, CASE WHEN queued.status = 'failed' THEN queued.next_attempt_at END "
                      "FROM db_messages AS text LEFT JOIN db_outbox AS queued ON queued.client_op_id = text.client_op_id "
                      "WHERE text.id < 0 AND +text.chat_id = ? AND text.status IN ('sending', 'failed') AND text.client_op_id IS NOT NULL "
                      "AND text.attachments_json = '[]' AND (text.text <> '' OR text.sticker_path <> '') "
                      "AND (ifnull(queued.status, '') NOT IN ('done', 'failed') OR (queued.status = 'failed' AND queued.failure = 'age')) "
                      "ORDER BY text.id DESC", chatId);
    while (text.next())
        texts.append({text.integer(0), text.text(1), text.text(2) == "sending"_L1, text.text(3), text.time(4)});
    return texts;
}

bool PlaceInLine::isBehind(const UnsentText &text) const
{
    if (text.id <= id)
        return false;
    if (text.isSending || text.isQueued())
        return true;
    const bool wasRefused = text.givenUpAt.isNull() && !givenUpDirectly.contains(text.id);
    if (wasRefused)
        return false;                       // only its author sends it again
    if (text.id == answeredId)
        return true;                        // or the quote would be lost
    const bool wasWaiting = !text.givenUpAt.isNull() && id / -1000 <= text.givenUpAt.toSecsSinceEpoch();      // an id tells its time in ms
    return loaded.contains(text.id) && (isOlderThanConnection || wasWaiting);
}

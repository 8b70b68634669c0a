/*
 * Turns rows selected with MESSAGE_COLUMNS into messages: plain columns are copied, JSON columns
 * are parsed into records, and a record that can't be read is left out. A reader remembers the
 * authors it has parsed for as long as it lives, so it pays to use one reader for all rows of a
 * query, as readAll() does.
 */
#include "message_reader.h"

#include "models/message_meta.h"
#include "utils/json.h"

#include <algorithm>

// A record that can't be read leaves its message without it, never the chat without the message.
template<typename Record, typename... More>
static std::optional<Record> recordIn(const QByteArray &text, More... more)
{
    return text.isEmpty() ? std::nullopt : json::readable<Record>(json::parseObject(text), more...);
}

template<typename Record, typename... More>
static QList<Record> listIn(const QByteArray &text, More... more)
{
    QList<Record> records;
    if (text.size() <= 2)                   // "[]"
        return records;
    // One unreadable item is dropped and the rest of the list stays.
    for (const QJsonValue &item : QJsonDocument::fromJson(text).array()) {
        if (auto record = json::readable<Record>(item, more...))
            records.append(std::move(*record));
    }
    return records;
}

std::optional<User> MessageRowReader::author(const QByteArray &text)
{
    if (text.isEmpty())
        return std::nullopt;
    const auto known = m_authors.constFind(text);
    // Failed parses are kept too, as nullopt, so a broken text is not parsed again for each row.
    return known != m_authors.constEnd() ? *known : *m_authors.insert(text, recordIn<User>(text));
}

Message MessageRowReader::read(SqlQuery &row)
{
    Message message;
    // The numbers are positions in MESSAGE_COLUMNS: 0 is the id, and 1 to 18 follow
    // MESSAGE_FIELDS, so a column added there must shift or extend them here.
    message.id = row.integer(0);
    message.chatId = row.integer(1);
    message.userId = row.integer(2);
    message.createdAt = row.time(3);
    message.editedAt = row.maybeTime(4);
    message.type = row.text(5);
    message.status = messageStatusOf(row.text(6));
    message.text = row.text(7);
    message.replyToId = row.maybeInteger(8);
    message.mediaGroupId = row.text(9);
    message.stickerPath = row.text(10);
    message.stickerAgeRestricted = row.integer(11) != 0;
    message.user = author(row.bytes(12));
    if (auto quoted = recordIn<Message>(row.bytes(13), json::Author::Program))
        message.replyTo = std::make_shared<const Message>(std::move(*quoted));
    message.attachments = listIn<Attachment>(row.bytes(14), json::Author::Program);
    message.reactions = listIn<Reaction>(row.bytes(15));
    message.forwardedFrom = recordIn<ForwardedFrom>(row.bytes(16));
    message.honeycomb = recordIn<Honeycomb>(row.bytes(17));
    if (!row.isNull(18))
        message.meta = message_meta::known(json::parseObject(row.bytes(18)));
    // Has no column of its own; it is worked out from other fields at each reading.
    message.isSending = message.isTemporary() && message.status == MessageStatus::sending;
    return message;
}

QList<Message> MessageRowReader::readAll(SqlQuery &rows)
{
    QList<Message> messages;
    while (rows.next())
        messages.append(read(rows));
    return messages;
}

QList<Message> MessageRowReader::readReversed(SqlQuery &rows)
{
    // For queries that run newest first so that LIMIT keeps the newest; callers get the oldest
    // first.
    QList<Message> messages = readAll(rows);
    std::reverse(messages.begin(), messages.end());
    return messages;
}

#pragma once

#include "repositories/chat_events_repository.h"

// An event of the log with its payload read.
struct LoggedEvent
{
    DbChatEvent row;
    std::optional<QJsonObject> payload;     // none when the stored text is no object

    static LoggedEvent read(DbChatEvent row);

    QJsonObject message() const;            // the message inside the payload, or the payload itself
    std::optional<qint64> messageId() const;            // of a new or edited message

    // An object under a key, which may also be JSON text; {} when there is none.
    QJsonObject object(QLatin1String key) const;
};

// The first whole number among the values; a decimal text counts.
std::optional<qint64> firstInteger(std::initializer_list<QJsonValue> values);
// The same for a message of the service: numbers below 1 are those of messages that are not sent yet.
std::optional<qint64> firstMessageId(std::initializer_list<QJsonValue> values);

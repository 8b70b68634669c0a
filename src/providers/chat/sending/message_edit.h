#pragma once

#include "providers/chat/messages/message_store.h"

// A message's new text, as the user has written it.
struct MessageEdit
{
    qint64 chatId;
    QString text;
    std::optional<QJsonArray> customEmoji;
    QDateTime madeAt;

    static MessageEdit fromJson(qint64 chatId, const QJsonObject &kept);
    QJsonObject toJson() const;
    MessageStore::Update asUpdate(std::optional<QDateTime> editedAt) const;     // none: nobody has seen the old text
};

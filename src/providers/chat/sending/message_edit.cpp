#include "message_edit.h"

#include "utils/clock.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

MessageEdit MessageEdit::fromJson(qint64 chatId, const QJsonObject &kept)
{
    const QJsonValue emoji = kept["custom_emoji"_L1];
    return {chatId, kept["text"_L1].toString(), emoji.isArray() ? std::optional(emoji.toArray()) : std::nullopt,
            json::time(kept["made_at"_L1]).value_or(Clock::current().now())};
}

QJsonObject MessageEdit::toJson() const
{
    QJsonObject kept{{"text"_L1, text}, {"made_at"_L1, madeAt.toUTC().toString(Qt::ISODateWithMs)}};
    json::put(kept, "custom_emoji"_L1, customEmoji);
    return kept;
}

MessageStore::Update MessageEdit::asUpdate(std::optional<QDateTime> editedAt) const
{
    return [edit = *this, editedAt](Message message) {
        message.text = edit.text;
        if (editedAt)
            message.editedAt = editedAt;
        message.meta = MessageStore::withCustomEmoji(message.meta, edit.customEmoji);
        return message;
    };
}

#include "logged_event.h"

#include "utils/json.h"

#include <QJsonDocument>

using namespace Qt::Literals::StringLiterals;

std::optional<qint64> firstInteger(std::initializer_list<QJsonValue> values)
{
    for (const QJsonValue &value : values) {
        if (const auto number = json::looseInt(value))
            return number;
    }
    return std::nullopt;
}

std::optional<qint64> firstMessageId(std::initializer_list<QJsonValue> values)
{
    const auto id = firstInteger(values);
    return id && *id > 0 ? id : std::nullopt;
}

LoggedEvent LoggedEvent::read(DbChatEvent row)
{
    LoggedEvent event{std::move(row), std::nullopt};
    const auto document = QJsonDocument::fromJson(event.row.payloadJson);
    if (document.isObject() || event.row.payloadJson.isEmpty())
        event.payload = document.object();
    return event;
}

QJsonObject LoggedEvent::message() const
{
    return json::object(payload->value("message"_L1)).value_or(*payload);
}

std::optional<qint64> LoggedEvent::messageId() const
{
    const QJsonObject message = this->message();
    return firstMessageId({message["id"_L1], message["message_id"_L1], payload->value("message_id"_L1)});
}

QJsonObject LoggedEvent::object(QLatin1String key) const
{
    const QJsonValue value = payload->value(key);
    return value.isString() ? json::parseObject(value.toString().toUtf8()) : value.toObject();
}

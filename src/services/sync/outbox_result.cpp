#include "outbox_result.h"

#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

OutboxResult OutboxResult::done(std::optional<QJsonObject> answer)
{
    return {u"done"_s, std::move(answer), {}, {}};
}

OutboxResult OutboxResult::failed(const QString &error, const std::exception_ptr &refusal)
{
    return {u"failed"_s, std::nullopt, error, refusal};
}

std::optional<qint64> OutboxResult::messageId() const
{
    return answer ? json::looseInt(answer->value("event"_L1)["payload"_L1]["message_id"_L1]) : std::nullopt;
}

QJsonObject OutboxResult::message() const
{
    return answer ? answer->value("event"_L1)["payload"_L1]["message"_L1].toObject() : QJsonObject();
}

std::optional<QDateTime> OutboxResult::messageCreatedAt() const
{
    const QJsonObject event = answer ? answer->value("event"_L1).toObject() : QJsonObject();
    const QJsonObject payload = event["payload"_L1].toObject();
    const QJsonObject message = payload["message"_L1].toObject();
    for (const QJsonObject &place : {payload, message, event}) {
        const QJsonValue createdAt = place["created_at"_L1];
        if (!createdAt.isUndefined() && !createdAt.isNull())
            return json::time(createdAt);
    }
    return std::nullopt;
}

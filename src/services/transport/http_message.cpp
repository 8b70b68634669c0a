#include "http_message.h"

#include <QJsonArray>
#include <QJsonDocument>

std::optional<QJsonValue> HttpAnswer::json() const
{
    if (body.trimmed().isEmpty())
        return QJsonValue(QJsonValue::Undefined);
    // In brackets, since Qt reads no bare text, number or null.
    const QJsonArray values = QJsonDocument::fromJson('[' + body + ']').array();
    if (values.size() != 1)
        return {};
    return values.first();
}

std::optional<QJsonObject> HttpAnswer::object() const
{
    const auto value = json();
    return value && value->isObject() ? std::optional(value->toObject()) : std::nullopt;
}

bool haveSameOrigin(const QUrl &one, const QUrl &other)
{
    const auto port = [](const QUrl &url) { return url.port(url.scheme() == "https" ? 443 : 80); };
    return one.scheme() == other.scheme() && one.host() == other.host() && port(one) == port(other);
}

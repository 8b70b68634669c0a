#include "service_answer.h"

#include "api_exception.h"
#include "utils/json.h"

namespace {

// The first text of the field that the service names first. A QJsonObject has lost that order.
QString firstFieldError(const HttpAnswer &answer, const QJsonObject &errors)
{
    const qsizetype begin = std::max<qsizetype>(answer.body.indexOf("\"errors\""), 0);
    const auto place = [&](const QString &field) {
        const qsizetype found = answer.body.indexOf('"' + field.toUtf8() + "\":", begin);
        return found < 0 ? answer.body.size() : found;
    };
    const QStringList fields = errors.keys();
    const auto first = std::min_element(fields.begin(), fields.end(),
                                        [&](const QString &a, const QString &b) { return place(a) < place(b); });
    if (first == fields.end())
        return {};
    const QJsonValue texts = errors.value(*first);
    return json::text(texts.isArray() ? texts.toArray().first() : texts);
}

} // namespace

namespace serviceAnswer {

QJsonValue accepted(const HttpAnswer &answer)
{
    if (answer.isSuccess()) {
        if (const auto value = answer.json())
            return *value;
        throw TransportException(TransportException::BadAnswer, "The service's answer can't be read");
    }
    if (answer.status == 401)
        throw ApiException("Unauthorized", 401);
    const auto body = answer.object();
    QString text;
    if (answer.status == 422 && body)
        text = firstFieldError(answer, body->value("errors").toObject());
    throw ApiException(text.isEmpty() ? refusalText(answer, "Server error") : text, answer.status, body);
}

QString refusalText(const HttpAnswer &answer, const QString &otherwise)
{
    const QJsonObject body = answer.object().value_or(QJsonObject());
    for (const char *key : {"message", "error"}) {
        if (body.value(QLatin1String(key)).isString())
            return body.value(QLatin1String(key)).toString();
    }
    return otherwise;
}

} // namespace serviceAnswer

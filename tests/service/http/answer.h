/*
 * Holds what a call gives back: an Answer with its body already serialised, or a Refusal thrown
 * with a status and a JSON body. Both carry the status code themselves.
 */
#pragma once

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <stdexcept>

namespace standin {

struct Answer
{
    int status = 200;
    QByteArray body;                    // nothing, where clients read nothing
    QByteArray type = "application/json";
    QList<std::pair<QByteArray, QByteArray>> headers;

    Answer() = default;
    Answer(const QJsonObject &object, int status = 200)
        : status(status), body(QJsonDocument(object).toJson(QJsonDocument::Compact)) {}
    Answer(const QJsonArray &array) : body(QJsonDocument(array).toJson(QJsonDocument::Compact)) {}
    Answer(int status, const QByteArray &body, const QByteArray &type = "application/json")
        : status(status), body(body), type(type) {}

    bool isSuccess() const { return status / 100 == 2; }
    // A body that is no JSON object gives an empty object, not an error.
    QJsonObject object() const { return QJsonDocument::fromJson(body).object(); }
    QJsonArray array() const { return QJsonDocument::fromJson(body).array(); }
};

// Thrown where a call is refused.
struct Refusal : std::runtime_error
{
    Refusal(int status, const QString &message, const QJsonObject &more = {})
        : std::runtime_error(message.toStdString()), status(status), body(more)
    {
        // Written after more is copied, so it replaces a "message" given there.
        body["message"] = message;
    }

    // The text appears twice, as the message and in the list under the field's name.
    static Refusal field(const QString &field, const QString &text)
    {
        return Refusal(422, text, {{"errors", QJsonObject{{field, QJsonArray{text}}}}});
    }

    int status;
    QJsonObject body;
};

}

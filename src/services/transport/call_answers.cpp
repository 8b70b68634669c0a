/*
 * Awaits a call and narrows its JSON answer to the shape the caller wants, either leniently, with
 * an empty result, or strictly, with a JsonError.
 */
#include "call_answers.h"

#include "utils/debug_log_service.h"

QJsonArray listInAnswer(const QJsonValue &answer)
{
    const QJsonValue list = answer.isObject() ? answer["data"] : answer;
    // An object with no "data", or with null there, counts as an empty list; {"data": 5} throws.
    const bool isLeftOut = answer.isObject() && (list.isUndefined() || list.isNull());
    if (!list.isArray() && !isLeftOut)
        throw JsonError("the answer holds no list");
    return list.toArray();
}

QCoro::Task<> doneWith(QCoro::Task<QJsonValue> call)
{
    co_await call;
}

QCoro::Task<> doneWithAttempt(QCoro::Task<QJsonValue> call, QString what)
{
    try {
        co_await call;
    } catch (const std::exception &failure) {
        DebugLogService::api(what + " failed: " + failure.what());
    }
}

QCoro::Task<QJsonObject> objectOf(QCoro::Task<QJsonValue> call)
{
    // toObject() turns any other kind of value into an empty object without an error.
    co_return (co_await call).toObject();
}

QCoro::Task<QJsonObject> requiredObjectOf(QCoro::Task<QJsonValue> call)
{
    const QJsonValue answer = co_await call;
    if (!answer.isObject())
        throw JsonError("the answer is no object");
    co_return answer.toObject();
}

QCoro::Task<QJsonArray> requiredListOf(QCoro::Task<QJsonValue> call)
{
    const QJsonValue answer = co_await call;
    if (!answer.isArray())
        throw JsonError("the answer is no list");
    co_return answer.toArray();
}

QCoro::Task<QList<QJsonObject>> objectsOf(QCoro::Task<QJsonValue> call)
{
    const QJsonValue answer = co_await call;
    // Null, a number or a string gives no objects here, whereas listInAnswer() would throw.
    const bool hasList = answer.isArray() || answer.isObject();
    co_return hasList ? json::objects(listInAnswer(answer)) : QList<QJsonObject>();
}

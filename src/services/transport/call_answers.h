#pragma once

#include "utils/json.h"

#include <QCoroTask>

// What callers take from the answer of a REST call. Failures of the call go through unchanged.

QCoro::Task<> doneWith(QCoro::Task<QJsonValue> call);
QCoro::Task<> doneWithAttempt(QCoro::Task<QJsonValue> call, QString what);      // never fails, only logs
QCoro::Task<QJsonObject> objectOf(QCoro::Task<QJsonValue> call);                // {} when the answer is none
QCoro::Task<QJsonObject> requiredObjectOf(QCoro::Task<QJsonValue> call);        // throws JsonError when it is none
QCoro::Task<QJsonArray> requiredListOf(QCoro::Task<QJsonValue> call);           // likewise
QCoro::Task<QList<QJsonObject>> objectsOf(QCoro::Task<QJsonValue> call);        // in its list; none in any other answer

// The list itself, or the one under "data", which may be left out. Throws JsonError for anything else.
QJsonArray listInAnswer(const QJsonValue &answer);

template<typename Record>
QCoro::Task<Record> recordOf(QCoro::Task<QJsonValue> call)
{
    const QJsonObject answer = co_await requiredObjectOf(std::move(call));
    co_return Record::fromJson(answer);
}

template<typename Record>
QCoro::Task<QList<Record>> recordsOf(QCoro::Task<QJsonValue> call)
{
    const QJsonArray answer = co_await requiredListOf(std::move(call));
    co_return json::records<Record>(answer);
}

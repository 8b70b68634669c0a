#pragma once

#include "utils/json.h"

#include <QJsonDocument>
#include <QTest>

// One object of the service, and what a record keeps of it: the keys that its own JSON form must have (null = must
// not have). Without any, the record refuses the object.
struct RecordCase
{
    const char *name;
    const char *json;
    const char *kept;
};

inline void addRecordCases(std::initializer_list<RecordCase> cases)
{
    QTest::addColumn<QByteArray>("json");
    QTest::addColumn<QByteArray>("kept");
    for (const RecordCase &one : cases)
        QTest::newRow(one.name) << QByteArray(one.json) << QByteArray(one.kept);
}

template<typename Record>
void checkRecordCase()
{
    QFETCH(QByteArray, json);
    QFETCH(QByteArray, kept);
    const auto object = [](const QByteArray &text) {
        const QJsonDocument parsed = QJsonDocument::fromJson(text);
        if (!parsed.isObject())
            qFatal("not a JSON object: %s", text.constData());
        return parsed.object();
    };
    if (kept.isEmpty()) {
        QVERIFY_EXCEPTION_THROWN(Record::fromJson(object(json)), JsonError);
        return;
    }
    const Record record = Record::fromJson(object(json));
    const QJsonObject written = record.toJson();
    const QJsonObject expected = object(kept);
    for (auto it = expected.begin(); it != expected.end(); ++it) {
        const QJsonValue found = written.value(it.key());
        const bool same = it->isNull() ? found.isUndefined() || found.isNull() : found == *it;
        QVERIFY2(same, qPrintable(it.key() + ": " + QString::fromUtf8(json::compact(found))));
    }
    QVERIFY(Record::fromJson(written) == record);
}

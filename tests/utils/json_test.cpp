/*
 * Checks the helpers that read JSON from servers: numbers in a strict and a loose way, times as
 * fixed moments, answers wrapped in outer objects, and compact writing. Values that don't fit give
 * an empty optional, an undefined value or an empty object, so callers need no exceptions.
 */
#include "utils/json.h"

#include <QTest>
#include <QTimeZone>

class JsonTest : public QObject
{
Q_OBJECT

private slots:
    void numbers()
    {
        using Int = std::optional<qint64>;
        struct Case
        {
            QJsonValue value;
            Int strict, loose;
        };
        // Strict takes whole numbers only. Loose also cuts fractions towards zero, so -5.9 gives
        // -5, and reads whole numbers from text, but not "4.2". 9007199254740993 is 2^53 + 1,
        // which a double can't hold, so it must not pass through one. 1e300 doesn't fit in 64
        // bits.
        const Case cases[] = {
            {5, 5, 5},
            {5.0, 5, 5},
            {-5.9, {}, -5},
            {qint64(9007199254740993), 9007199254740993, 9007199254740993},
            {1e300, {}, {}},
            {"42", {}, 42},
            {"4.2", {}, {}},
            {"", {}, {}},
            {true, {}, {}},
            {QJsonValue::Null, {}, {}},
            {QJsonValue::Undefined, {}, {}},
        };
        for (const Case &one : cases) {
            QCOMPARE(json::strictInt(one.value), one.strict);
            QCOMPARE(json::looseInt(one.value), one.loose);
        }
        QCOMPARE(json::looseNumber("55.75"), std::optional(55.75));
        // Qt's own conversion accepts "nan" and "inf", so they have to be refused separately.
        QVERIFY(!json::looseNumber("nan") && !json::looseNumber("inf") && !json::strictNumber("1"));
    }

    void times_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("utc");
        QTest::newRow("utc") << "2026-01-31T12:00:00.250Z" << "2026-01-31T12:00:00.250Z";
        QTest::newRow("microseconds") << "2026-01-31T12:00:00.000000Z" << "2026-01-31T12:00:00.000Z";
        QTest::newRow("offset") << "2026-01-31T12:00:00+03:00" << "2026-01-31T09:00:00.000Z";
        // Without a zone the text is local time. The slot sets Moscow, three hours ahead of UTC,
        // so 12:00 becomes 09:00.
        QTest::newRow("without a zone") << "2026-07-31 12:00:00" << "2026-07-31T09:00:00.000Z";
        QTest::newRow("rubbish") << "soon" << "";
        QTest::newRow("no such day") << "2026-02-30T12:00:00Z" << "";
        QTest::newRow("empty") << "" << "";
    }
    void times()
    {
        // Set before the text is read, and again for each row, since the end of the previous one
        // leaves another zone behind.
        qputenv("TZ", "Europe/Moscow");
        QFETCH(QString, text);
        QFETCH(QString, utc);
        const auto time = json::time(text);
        QCOMPARE(time ? json::toIsoUtc(*time) : QString(), utc);
        qputenv("TZ", "Asia/Tokyo");                            // the user travels
        // The result must be a fixed moment. Were it still tied to local time, the row without a
        // zone would now give 03:00.
        QCOMPARE(time ? json::toIsoUtc(*time) : QString(), utc);
    }

    void wrappedAnswers()
    {
        const QJsonObject inner{{"id", 1}};
        const QJsonArray list{1, 2};
        const QJsonObject answer{{"data", inner}, {"items", list}, {"message", QJsonValue::Null}};
        // The null under "message" is passed over and "data" is taken. When no key fits, as in the
        // next check, the value itself comes back.
        QCOMPARE(json::unwrapped(answer, {"message", "data"}), QJsonValue(inner));
        QCOMPARE(json::unwrapped(inner, {"message", "data"}), QJsonValue(inner));
        QCOMPARE(json::listIn(list, {"items"}), std::optional(list));
        // "data" exists but holds an object, so the search goes on to "items".
        QCOMPARE(json::listIn(answer, {"data", "items"}), std::optional(list));
        QVERIFY(!json::listIn(inner, {"items"}));
        QCOMPARE(json::firstOf(answer, {"message", "items"}), QJsonValue(list));
        // A key that holds null counts as missing.
        QVERIFY(json::firstOf(answer, {"message"}).isUndefined());
    }

    void compactValues()
    {
        QCOMPARE(json::compact(QJsonObject{{"a", 1}}), "{\"a\":1}");
        // Single values work too, although QJsonDocument takes only objects and arrays.
        QCOMPARE(json::compact("a\"b"), "\"a\\\"b\"");
        QCOMPARE(json::compact(QJsonValue::Null), "null");
        // Broken text and valid JSON of another kind both end as an empty object.
        QCOMPARE(json::parseObject("<html>"), QJsonObject());
        QCOMPARE(json::parseObject("[1]"), QJsonObject());
    }
};

QTEST_GUILESS_MAIN(JsonTest)
#include "json_test.moc"

/*
 * Checks how call answers, socket events and pushes are read when they come in different shapes or
 * lack something. The first two tests send real requests to a local service whose answers are
 * altered or replaced for one request; the others pass JSON or push data straight to the parsing
 * functions. One service and one client serve the whole class, so whatever a test sets up stays
 * for those after it.
 */
#include "kit/test_client.h"
#include "platform/push_port.h"
#include "service/service.h"
#include "services/calls/call_events.h"
#include "services/calls/call_service.h"
#include "utils/json.h"

// What the service says of calls, in all the forms that it has for it.
class CallServiceTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    // The order matters: the service has to run before its origin is known, and the client below
    // needs both the origin and a token for Anna.
    const QString m_origin = m_service.start();
    const standin::Id m_anna = m_service.addUser("Анна"), m_boris = m_service.addUser("Борис");
    TestClient m_client{m_origin, m_service.issueToken(m_anna)};
    CallService m_calls{m_client.api};

private slots:
    void anAnswerWithoutItsRoomFails_data()
    {
        QTest::addColumn<QString>("key");
        for (const char *key : {"call", "token", "server_url"})
            QTest::newRow(key) << key;
    }
    void anAnswerWithoutItsRoomFails()
    {
        QFETCH(QString, key);
        m_service.makeContacts(m_anna, m_boris);
        // The service's own answer is used with one key turned into the number 7. A missing check
        // on any of the three would let the call through.
        m_service.on("POST", "/calls").once().changeObject([key](QJsonObject &answer) { answer[key] = 7; });
        failureOf<JsonError>(m_calls.initiateCall(m_boris, "audio"));
    }

    void theStatusIsAskedFor_data()
    {
        QTest::addColumn<int>("code");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QString>("status");
        // The status inside "call" wins over the outer one, which here speaks of the request and
        // not of the call.
        QTest::newRow("inside") << 200 << QByteArray(R"({"call": {"status": "accepted"}, "status": "ok"})") << "accepted";
        QTest::newRow("plain") << 200 << QByteArray(R"({"status": "accepted"})") << "accepted";
        QTest::newRow("no text") << 200 << QByteArray(R"({"status": 3})") << QString();
        QTest::newRow("list") << 200 << QByteArray("[]") << QString();
        QTest::newRow("empty") << 200 << QByteArray() << QString();
        // A refusal gives no status instead of an exception, and the "ended" in its body must not
        // be believed.
        QTest::newRow("refused") << 500 << QByteArray(R"({"status": "ended"})") << QString();
    }
    void theStatusIsAskedFor()
    {
        QFETCH(int, code);
        QFETCH(QByteArray, body);
        // The answer is good for one request, so the next row can put its own in place.
        m_service.on("GET", "/calls/17").once().answer(code, body);
        QTEST(resultOf(m_calls.getCallStatus(17)), "status");
    }

    void theSocketTellsAStatus_data()
    {
        QTest::addColumn<QByteArray>("data");
        QTest::addColumn<QString>("read");
        // Both numbers are there, and call_id goes before id: 17, not 3.
        QTest::newRow("usual") << QByteArray(R"({"call_id": 17, "id": 3, "status": "ended"})") << "17 ended";
        // A null call_id falls back to id, and a number written as text is accepted.
        QTest::newRow("short") << QByteArray(R"({"call_id": null, "id": "17", "status": "missed"})") << "17 missed";
        QTest::newRow("inside") << QByteArray(R"({"call": {"id": "17", "status": "ended"}})") << "17 ended";
        QTest::newRow("no status") << QByteArray(R"({"call_id": 17, "status": ""})") << "";
        QTest::newRow("no number") << QByteArray(R"({"call_id": "x", "status": "ended"})") << "";
    }
    void theSocketTellsAStatus()
    {
        QFETCH(QByteArray, data);
        const auto report = statusOfEvent(json::parseObject(data));
        // No report becomes a null string, which compares equal to the "" in the table.
        QTEST(report ? QString("%1 %2").arg(report->callId).arg(report->status) : QString(), "read");
    }

    void whatNamesNoCallIsNone()
    {
        // An id alone doesn't make a call, and neither does a call_id that is no number.
        QVERIFY(!callOfEvent(json::parseObject(R"({"call": {"id": 17}})")));
        QVERIFY(!callOfPush({{{"type", "call"}, {"call_id", "soon"}}}));
        QCOMPARE(callOfPush({{{"call_id", "17"}}})->type, "audio");     // no camera goes on for a push that says nothing
    }
};

QTEST_GUILESS_MAIN(CallServiceTest)
#include "call_service_test.moc"

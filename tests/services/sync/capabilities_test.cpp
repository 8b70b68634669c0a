/*
 * Checks how V2Capabilities reads the answer of "/v2/capabilities" into two separate results:
 * supports() for the signed-in account and supportsGlobal() for what the service offers at all.
 * probe() fills in both and reset() takes them back, even while a probe is still under way. The
 * service is shared by the tests, while each run makes its own client, account and V2Capabilities.
 */
#include "kit/test_client.h"
#include "service/service.h"
#include "services/sync/v2_capabilities.h"
#include "utils/debug_log_service.h"

class CapabilitiesTest : public QObject
{
    Q_OBJECT

    standin::Service service;

private slots:
    void initTestCase() { service.start(); }

    void theAnswerDecides_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<bool>("isOn");                 // write_v2 for this account
        QTest::addColumn<bool>("isOffered");
        const auto row = [](const char *name, const QByteArray &answer, bool isOn, bool isOffered, int status = 200) {
            QTest::newRow(name) << status << answer << isOn << isOffered;
        };
        // The account's own list outranks the switch: v2_enabled is false and supported_caps is
        // absent, yet both results are true.
        row("a list for the account", R"({"v2_enabled":false,"enabled_caps":["write_v2"]})", true, true);
        // An empty list is still an answer for the account, so the switch being true does not
        // help. A null list, in the next row, counts as no list and lets the switch decide.
        row("an empty list for the account", R"({"v2_enabled":true,"supported_caps":["write_v2"],"enabled_caps":[]})", false, true);
        row("no list, but the switch", R"({"v2_enabled":"1","supported_caps":["write_v2"],"enabled_caps":null})", true, true);
        row("the switch as a number", R"({"v2_enabled":1,"supported_caps":["write_v2"]})", true, true);
        row("another word", R"({"v2_enabled":"TRUE","supported_caps":["write_v2"]})", false, true);
        row("no switch", R"({"supported_caps":["write_v2"]})", false, true);
        // The switch turns on only what supported_caps names, so write_v2 stays off here.
        row("another capability", R"({"v2_enabled":true,"supported_caps":["read_v2"]})", false, false);
        row("a text for a list", R"({"v2_enabled":true,"supported_caps":"write_v2"})", false, false);
        row("no object", R"(["write_v2"])", false, false);
        row("nothing", "", false, false);
        // The body would enable write_v2, but with status 500 it is not used.
        row("a refusal", R"({"enabled_caps":["write_v2"]})", false, false, 500);
        row("a busy service", "{}", false, false, 429);
    }

    void theAnswerDecides()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, answer);
        QFETCH(bool, isOn);
        QFETCH(bool, isOffered);
        TestClient client(service.origin(), service.issueToken(service.addUser("Anna")));
        service.on("GET", "/v2/capabilities").once().answer(status, answer);
        V2Capabilities capabilities;
        QVERIFY(!capabilities.isProbed());
        resultOf(capabilities.probe(client.api));
        // A failed probe counts as probed too; isUnanswered() is what tells it from a real answer.
        QVERIFY(capabilities.isProbed());
        QCOMPARE(capabilities.isUnanswered(), status != 200);       // then it is asked again
        QCOMPARE(capabilities.supports("write_v2"), isOn);
        QCOMPARE(capabilities.supportsGlobal("write_v2"), isOffered);
        capabilities.reset();
        QVERIFY(!capabilities.isProbed() && !capabilities.supports("write_v2") && !capabilities.supportsGlobal("write_v2"));
    }

    void anAnswerForTheLastAccountIsDropped()
    {
        TestClient client(service.origin(), service.issueToken(service.addUser("Anna")));
        // Holding the answer at the service leaves room to reset() between the request and its
        // reply, as a change of account would.
        auto &slow = service.on("GET", "/v2/capabilities").once().hold();
        V2Capabilities capabilities;
        auto probe = capabilities.probe(client.api);
        QTRY_COMPARE(slow.waiting(), 1);
        capabilities.reset();
        // Counted after the reset, so that a line logged by the late answer would be noticed.
        const int lines = DebugLogService::instance().count();
        slow.release();
        resultOf(std::move(probe));
        QVERIFY(!capabilities.isProbed() && !capabilities.supportsGlobal("write_v2"));
        QCOMPARE(DebugLogService::instance().count(), lines);
    }
};

QTEST_GUILESS_MAIN(CapabilitiesTest)
#include "capabilities_test.moc"

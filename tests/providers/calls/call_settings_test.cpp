#include "kit/test_client.h"
#include "providers/calls/call_settings_provider.h"
#include "service/service.h"

class CallSettingsTest : public QObject
{
    Q_OBJECT

    struct Setting
    {
        standin::Service service;
        const QString origin = service.start();
        TestClient client{origin, service.issueToken(service.addUser("Анна"))};
        CallSettingsProvider provider{client.api};

        bool refusesCalls() const { return provider.settings().incomingCallsDisabled; }
    };

private slots:
    void aRefusalBringsBackWhatWasKnown()
    {
        Setting anna;
        QVERIFY(resultOf(anna.provider.toggleIncomingCalls(true)));
        anna.service.on("PUT", "/call-settings").answer(503);
        anna.service.on("GET", "/call-settings").answer(503);
        auto allowing = anna.provider.toggleIncomingCalls(false);
        QVERIFY(!anna.refusesCalls());                      // before the answer
        QVERIFY(!resultOf(std::move(allowing)));
        QVERIFY(anna.refusesCalls());
        resultOf(anna.provider.refreshSettings());
        QVERIFY(anna.refusesCalls());
    }

    void anOlderAnswerChangesNothing()
    {
        Setting anna;
        auto &slow = anna.service.on("GET", "/call-settings").once().hold();
        auto reading = anna.provider.loadSettings();
        QTRY_COMPARE(slow.waiting(), 1);
        anna.provider.toggleIncomingCalls(true);
        anna.provider.toggleIncomingCalls(false);
        QVERIFY(resultOf(anna.provider.toggleIncomingCalls(true)));
        slow.release();
        resultOf(std::move(reading));
        QVERIFY(anna.refusesCalls());

        anna.provider.forgetAccount();
        QVERIFY(!anna.refusesCalls());
        resultOf(anna.provider.loadSettings());
        QVERIFY(anna.refusesCalls());                       // the service has the last wish
    }
};

QTEST_GUILESS_MAIN(CallSettingsTest)
#include "call_settings_test.moc"

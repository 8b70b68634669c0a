#include "kit/private_bus.h"
#include "kit/waiting.h"
#include "platform/keyring_secure_store.h"
#include "utils/debug_log_service.h"

class MissingKeyringTest : public QObject
{
    Q_OBJECT
    PrivateBus m_bus;

private slots:
    void secretsAreKeptForTheRunAndItIsSaidOnce()
    {
        if (!m_bus.isRunning())
            QSKIP("needs dbus-daemon");
        KeyringSecureStore store("Kolta");
        int calls = 0;
        store.onMissingKeyring = [&] { ++calls; };
        auto first = store.read("token");
        auto second = store.write("token", "секрет");
        QVERIFY(!resultOf(std::move(first)));
        resultOf(std::move(second));
        QCOMPARE(resultOf(store.read("token")), "секрет");
        QVERIFY(!store.isLasting());
        QCOMPARE(calls, 1);
        QCOMPARE(DebugLogService::instance().count(), 1);
        QVERIFY(!DebugLogService::instance().entries().first().text.contains("секрет"));
    }
};

QTEST_GUILESS_MAIN(MissingKeyringTest)
#include "missing_keyring_test.moc"

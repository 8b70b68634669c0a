#include "kit/manual_clock.h"
#include "kit/private_bus.h"
#include "kit/waiting.h"
#include "platform/keyring_secure_store.h"
#include "utils/debug_log_service.h"

#include <QDBusConnection>
#include <QScopeGuard>
#include <QThread>

// KDE's, just being started.
class SlowWallet : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.kde.KWallet")
    bool m_isStarted = false;

public slots:
    QString networkWallet()
    {
        if (!std::exchange(m_isStarted, true))
            QThread::msleep(700);
        return "kdewallet";
    }
    int open(const QString &, qlonglong, const QString &) { return 1; }
    int entryType(int, const QString &, const QString &, const QString &) { return 1; }
    QString readPassword(int, const QString &, const QString &, const QString &) { return "секрет"; }
};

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

    void aWalletThatIsStillStartingIsAwaitedButNotForEver()
    {
        if (!m_bus.isRunning())
            QSKIP("needs dbus-daemon");
        qputenv("XDG_CURRENT_DESKTOP", "KDE");
        qputenv("KDE_SESSION_VERSION", "5");
        SlowWallet wallet;
        QThread thread;
        wallet.moveToThread(&thread);
        auto bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "wallet");
        QVERIFY(bus.registerObject("/modules/kwalletd5", &wallet, QDBusConnection::ExportAllSlots));
        QVERIFY(bus.registerService("org.kde.kwalletd5"));
        {
            ManualClock clock;
            KeyringSecureStore store("Kolta");
            auto token = store.read("token");
            QVERIFY(waitUntil([&] { return clock.timers() > 0; }));
            clock.advance(std::chrono::seconds(15));
            failureOf<SecureStoreError>(std::move(token));
        }
        thread.start();
        const auto end = qScopeGuard([&] { thread.quit(); thread.wait(); });
        KeyringSecureStore store("Kolta");
        QCOMPARE(resultOf(store.read("token")), "секрет");
    }
};

QTEST_GUILESS_MAIN(MissingKeyringTest)
#include "missing_keyring_test.moc"

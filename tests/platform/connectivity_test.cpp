#include "kit/manual_clock.h"
#include "kit/private_bus.h"
#include "kit/waiting.h"
#include "platform/system_connectivity.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QSignalSpy>
#include <QTest>

using namespace std::chrono_literals;

class ConnectivityTest : public QObject
{
    Q_OBJECT

    const PrivateBus m_bus;
    const QString m_address = qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS");

private slots:
    void initTestCase()
    {
        QVERIFY(m_bus.isRunning());
        qputenv("DBUS_SYSTEM_BUS_ADDRESS", m_address.toLocal8Bit());
    }

    void sleepIsNoticedByTheMissingTime()
    {
        ManualClock clock;
        const SleepWatch watch;
        QSignalSpy woke(&watch, &SleepWatch::woke);
        clock.advance(60s);
        clock.sleep(8h);
        QCOMPARE(woke.size(), 0);
        clock.advance(5s);
        QCOMPARE(woke.size(), 1);
        clock.advance(60s);
        QCOMPARE(woke.size(), 1);
    }

    void sleepIsNoticedAtOnceWhereTheSystemTellsOfIt()
    {
        QDBusConnection manager = QDBusConnection::connectToBus(m_address, "manager");
        QVERIFY(manager.registerService("org.freedesktop.login1"));
        ManualClock clock;
        const SleepWatch watch;
        QSignalSpy woke(&watch, &SleepWatch::woke);
        for (const bool isFallingAsleep : {true, false}) {
            auto change = QDBusMessage::createSignal("/org/freedesktop/login1", "org.freedesktop.login1.Manager", "PrepareForSleep");
            manager.send(change << isFallingAsleep);
            clock.sleep(1h);
        }
        QTRY_COMPARE(woke.size(), 1);
        clock.advance(60s);                                 // the missing time is no second sleep
        QCOMPARE(woke.size(), 1);
    }

    void anotherNetworkIsNoticed()
    {
        if (QProcess::execute("unshare", {"-rn", "ip", "link"}) != 0)
            QSKIP("this machine lends out no networks");
        QCOMPARE(QProcess::execute("unshare", {"-rn", QCoreApplication::applicationFilePath(), "--move"}), 0);
    }
};

// In a network of its own: the number of the step that went wrong.
static int moveBetweenNetworks()
{
    const auto ip = [](const char *arguments) { QProcess::execute("ip", QString(arguments).split(' ')); };
    ip("link set lo up");
    const SystemConnectivity machine;
    QSignalSpy interruptions(&machine, &Connectivity::interrupted);
    const auto isInterrupted = [&] { return interruptions.wait(patienceMs) && interruptions.takeFirst().isEmpty(); };
    ip("address add 10.0.0.5/32 dev lo");
    ip("route add default dev lo src 10.0.0.5");
    if (!isInterrupted())
        return 1;
    ip("address add 10.0.0.9/32 dev lo");                   // of no concern
    if (interruptions.wait(500))
        return 2;
    ip("route replace default dev lo src 10.0.0.9");
    return isInterrupted() ? 0 : 3;
}

int main(int argc, char **argv)
{
    QCoreApplication app(argc, argv);
    if (argc == 2 && qstrcmp(argv[1], "--move") == 0)
        return moveBetweenNetworks();
    ConnectivityTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "connectivity_test.moc"

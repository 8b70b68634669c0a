#include "kit/private_bus.h"
#include "kit/waiting.h"
#include "platform/desktop_notifier.h"

#include <QDBusConnection>

// A notification service as desktops have it.
class FakeNotifications : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.Notifications")

public:
    struct Shown
    {
        QString title;
        QString body;
        QStringList actions;
        QVariantMap hints;
    };
    QMap<uint, Shown> onScreen;
    uint lastId = 0;

public slots:
    QStringList GetCapabilities() { return {"actions", "body", "body-markup"}; }
    uint Notify(const QString &, uint replacedId, const QString &, const QString &title, const QString &body,
                const QStringList &actions, const QVariantMap &hints, int)
    {
        const uint id = replacedId ? replacedId : ++lastId;
        onScreen[id] = {title, body, actions, hints};
        return id;
    }
    void CloseNotification(uint id)
    {
        onScreen.remove(id);
        emit NotificationClosed(id, 3);
    }

signals:
    void NotificationClosed(uint id, uint reason);
    void ActionInvoked(uint id, const QString &action);
};

class NotifierTest : public QObject
{
    Q_OBJECT
    PrivateBus m_bus;
    FakeNotifications m_desktop;

private slots:
    void initTestCase()
    {
        if (!m_bus.isRunning())
            QSKIP("needs dbus-daemon");
        auto bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS"), "desktop");
        QVERIFY(bus.registerObject("/org/freedesktop/Notifications", &m_desktop,
                                   QDBusConnection::ExportAllSlots | QDBusConnection::ExportAllSignals));
        QVERIFY(bus.registerService("org.freedesktop.Notifications"));
    }

    void aChatHasOneNotificationThatFollowsItsMessages()
    {
        DesktopNotifier notifier;
        auto first = notifier.show({.id = 42, .title = "Аня", .body = "Привет", .payload = "42|7"});
        auto second = notifier.show({.id = 42, .title = "Аня", .body = "1 < 2 <b>", .hasSound = false,
                                     .picture = "/tmp/a b.png", .payload = "42|8"});
        resultOf(std::move(first));
        resultOf(std::move(second));
        resultOf(notifier.show({.id = 43, .title = "Борис", .category = NotificationCategory::calls, .payload = "43|1"}));
        QCOMPARE(m_desktop.onScreen.size(), 2);
        constexpr int normal = 1, critical = 2;                        // which alone stays as long as it rings
        QCOMPARE(m_desktop.onScreen.first().hints["urgency"].toInt(), normal);
        QCOMPARE(m_desktop.onScreen.last().hints["urgency"].toInt(), critical);
        const auto shown = m_desktop.onScreen.first();
        QCOMPARE(shown.title, "Аня");
        QCOMPARE(shown.body, "1 &lt; 2 &lt;b&gt;");
        QCOMPARE(shown.actions, (QStringList{"default", "Открыть Kolta"}));
        QCOMPARE(shown.hints["image-path"].toString(), "file:///tmp/a b.png");
        QCOMPARE(shown.hints["suppress-sound"].toBool(), true);
        QCOMPARE(notifier.shown(), (QList<ShownNotification>{{42, "42|8"}, {43, "43|1"}}));

        resultOf(notifier.cancel(42));
        QCOMPARE(m_desktop.onScreen.size(), 1);
        resultOf(notifier.cancelAll());
        QVERIFY(m_desktop.onScreen.isEmpty());
        QVERIFY(notifier.shown().isEmpty());
    }

    void aClickBringsThePayloadBack()
    {
        DesktopNotifier notifier;
        QStringList clicks;
        notifier.onClick = [&](const QString &payload) { clicks << payload; };
        resultOf(notifier.show({.id = 1, .title = "Аня", .payload = "1|2"}));
        resultOf(notifier.show({.id = 2, .title = "Борис", .payload = "2|3"}));
        const uint last = m_desktop.lastId;
        emit m_desktop.ActionInvoked(last + 100, "default");           // another program's
        emit m_desktop.ActionInvoked(last, "default");
        QTRY_COMPARE(clicks, QStringList{"2|3"});
        m_desktop.CloseNotification(last - 1);                         // the user dismisses it
        QTRY_VERIFY(notifier.shown().isEmpty());
    }

    void aDesktopWithoutNotificationsIsAnError()
    {
        QDBusConnection bus("desktop");
        bus.unregisterService("org.freedesktop.Notifications");
        DesktopNotifier notifier;
        QVERIFY_EXCEPTION_THROWN(resultOf(notifier.show({.id = 1, .title = "Аня"})), NotifierError);
        QVERIFY(notifier.shown().isEmpty());

        bus.registerService("org.freedesktop.Notifications");          // it has only started later
        resultOf(notifier.show({.id = 1, .title = "Аня", .body = "<b>"}));
        QCOMPARE(m_desktop.onScreen.last().body, "&lt;b&gt;");

        QCOMPARE(notifier.shown().size(), 1);
        bus.unregisterService("org.freedesktop.Notifications");        // its notifications go with it
        QTRY_VERIFY(notifier.shown().isEmpty());
    }
};

QTEST_GUILESS_MAIN(NotifierTest)
#include "notifier_test.moc"

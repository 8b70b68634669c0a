#include "kit/private_bus.h"
#include "kit/waiting.h"
#include "platform/desktop_appearance.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QTest>
#include <QThread>

#include <mutex>

// Answers like a desktop's portal, on a thread of its own: who asks waits for the answer.
class Portal : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.Settings")

public slots:
    QDBusVariant Read(const QString &group, const QString &key)
    {
        const std::lock_guard isReady(starting);
        const bool isScheme = group == "org.freedesktop.appearance" && key == "color-scheme";
        return QDBusVariant(QVariant::fromValue(QDBusVariant(isScheme ? QVariant(1u) : QVariant(false))));
    }

public:
    std::mutex starting;
};

class DesktopAppearanceTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        QVERIFY(m_bus.isRunning());
        m_portal.moveToThread(&m_thread);
        m_thread.start();
        QMetaObject::invokeMethod(&m_portal, [this] {
            QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "portal");
            bus.registerObject("/org/freedesktop/portal/desktop", &m_portal, QDBusConnection::ExportAllSlots);
            bus.registerService("org.freedesktop.portal.Desktop");
        }, Qt::BlockingQueuedConnection);
    }
    void cleanupTestCase()
    {
        m_thread.quit();
        m_thread.wait();
    }

    void followsWhatTheDesktopSays()
    {
        DesktopAppearance appearance(patienceMs);
        QVERIFY(appearance.isDark());
        QVERIFY(appearance.prefersStillness());

        change("org.gnome.desktop.interface", "enable-animations", true);
        QTRY_VERIFY(!appearance.prefersStillness());
        QVERIFY(appearance.isDark());
        change("org.freedesktop.appearance", "color-scheme", 2u);
        QTRY_VERIFY(!appearance.isDark());
    }

    void takesAnAnswerThatComesLate()
    {
        std::unique_lock isStarting(m_portal.starting);
        DesktopAppearance appearance(50);
        QVERIFY(!appearance.isDark());
        isStarting.unlock();
        QTRY_VERIFY(appearance.isDark());
    }

private:
    static void change(const QString &group, const QString &key, const QVariant &value)
    {
        QDBusMessage signal = QDBusMessage::createSignal("/org/freedesktop/portal/desktop", "org.freedesktop.portal.Settings",
                                                         "SettingChanged");
        signal << group << key << QVariant::fromValue(QDBusVariant(value));
        QDBusConnection("portal").send(signal);
    }

    PrivateBus m_bus;
    QThread m_thread;
    Portal m_portal;
};

QTEST_MAIN(DesktopAppearanceTest)
#include "desktop_appearance_test.moc"

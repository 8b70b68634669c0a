#include "config/api_config.h"
#include "home_window.h"
#include "kit/manual_clock.h"
#include "platform/installer.h"
#include "service/domains/outside.h"

#include <QGuiApplication>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// The foot of the sidebar: a newer version, a service out of reach, the state of the connection.
class ProgramStateTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0;

    // Its signature has the right form and is nobody's.
    void offerUpdate()
    {
        // The installer has 1,000,000 bytes, so the pauses at 500,000 and 370,000 set by the tests
        // below fall in the middle of the download.
        m_service->with([](standin::World &world) {
            world.outside->offerUpdate("99.1.0", QByteArray(1'000'000, 'x'), QByteArray(64, 's'));
        });
        // A copy is changed and put back whole, so the other settings keep their values.
        ApiConfig config = ApiConfig::current();
        config.updateKey = QString::fromLatin1(QByteArray(32, 'k').toBase64());
        ApiConfig::setCurrent(config);
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(u"Анна"_s);
    }
    void cleanup() { m_service.reset(); }

    void aServiceOutOfReach()
    {
        // An empty list offers no version, so the foot of the sidebar has only the trouble to
        // show.
        m_service->on("GET", "/versions.json").answer(200, "[]");
        // The reference is kept so that this one rule can be taken away below, while the window
        // stays open.
        standin::Rule &trouble = m_service->on("GET", "/chats").answer(503);
        m_service->on("POST", "/chats").answer(503);        // else there may be one with oneself
        HomeWindow home(*m_service, m_anna);
        home.open();
        home.driver().item("serverUnavailable");
        pass(300);
        home.driver().picture("state-no-service");
        trouble.remove();
        const standin::Id boris = m_service->addUser(u"Борис"_s);
        m_service->write(boris, m_service->personalChat(m_anna, boris), u"Привет"_s);
        // The list is loaded outright, so the test needn't wait for the program to try again by
        // itself.
        resultOf(home.list().loadChats());
        QTRY_VERIFY(!home.driver().find("serverUnavailable"));
    }

    void aNewVersion_data()
    {
        QTest::addColumn<bool>("isDark");
        QTest::newRow("dark") << true;
        QTest::newRow("light") << false;
    }
    // Each row changes more than the theme: dark comes with 900 pixels and Russian, light with 380
    // pixels and English. The test then goes through the question, a download that is cancelled
    // and one that fails.
    void aNewVersion()
    {
        QFETCH(bool, isDark);
        HomeWindow home(*m_service, m_anna, {isDark ? 900 : 380, 640});
        offerUpdate();
        home.stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        home.stage.look.localeProvider.setLocale(isDark ? "ru" : "en");
        home.openAndLoad();
        home.driver().click("updateButton");
        home.driver().item("confirmButton");
        pass(400);
        home.driver().picture(u"update-question-%1"_s.arg(QTest::currentDataTag()));

        // Half of the file comes and then nothing more, which keeps the progress and its cancel
        // button in place for the picture and the click.
        m_service->on("GET", "/media/setup.exe").pauseAfter(500'000);
        home.driver().click("confirmButton");
        home.driver().item("cancelUpdate");
        pass(900);
        home.driver().picture(u"update-progress-%1"_s.arg(QTest::currentDataTag()));
        home.driver().click("cancelUpdate");
        QVERIFY(waitUntil([&] { return !home.driver().find("cancelUpdate"); }));
        home.driver().item("updateButton");
        // Cancelling is no failure and gives no message. This is looked at once the update button
        // is back, when the download has been wound up.
        QVERIFY(!home.driver().find("toastText"));

        m_service->on("GET", "/media/setup.exe").answer(404);
        home.driver().click("updateButton");
        home.driver().item("confirmButton");
        pass(400);
        home.driver().click("confirmButton");
        home.driver().item("toastText");
        pass(400);
        home.driver().picture(u"update-failed-%1"_s.arg(QTest::currentDataTag()));
    }

    void aNewVersionShowsInAWindowThatIsNeverClosed()
    {
        HomeWindow home(*m_service, m_anna);
        home.openAndLoad();
        // The first request must have been made and settled before the offer, or it would find the
        // new version itself and prove nothing about later ones.
        QVERIFY(waitUntil([&] { return m_service->requests("GET", "/versions.json").size() == 1; }));
        settle();
        offerUpdate();
        const auto comeToTheFront = [] { emit qGuiApp->applicationStateChanged(Qt::ApplicationActive); };
        comeToTheFront();
        settle();
        // Coming to the front so soon brings nothing new; after 61 minutes on the clock it does.
        QVERIFY(!home.driver().find("updateButton"));
        // No real time passes. The cast to a reference throws if the clock in use isn't a
        // ManualClock.
        dynamic_cast<ManualClock &>(Clock::current()).sleep(61min);
        comeToTheFront();
        home.driver().item("updateButton");
    }

    void aNewVersionLeavesTheButtonsBesideItAlone()
    {
        HomeWindow home(*m_service, m_anna);
        home.account.preferences.setDouble("desktop_sidebar_width_v1", 220);
        offerUpdate();
        home.openAndLoad();
        // Rectangles of items with different parents can be compared only in the coordinates of
        // the scene.
        const auto place = [&](const QString &name) {
            const QQuickItem &item = home.driver().item(name);
            return item.mapRectToScene(item.boundingRect());
        };
        const QRectF update = place("updateButton");
        QVERIFY(!update.intersects(place("settingsButton")));
        QVERIFY(!update.intersects(place("plusButton")));
    }

    // Else the program would end while somebody writes.
    void whoLeavesTheDownloadStopsIt()
    {
        standin::Rule &installer = m_service->on("GET", "/media/setup.exe").pauseAfter(370'000);
        HomeWindow home(*m_service, m_anna);
        offerUpdate();
        home.openAndLoad();
        home.driver().click("updateButton");
        home.driver().click("confirmButton");
        // Only when the service stands at its pause is the download surely under way, with its one
        // file begun in the temporary folder.
        QVERIFY(waitUntil([&] { return installer.waiting() == 1; }));
        const QDir temporary(home.account.folders.temporary);
        QCOMPARE(temporary.entryList({"update-*"}).size(), 1);
        home.stage.look.navigator.closeAll();
        QVERIFY(waitUntil([&] { return temporary.entryList({"update-*"}).isEmpty(); }));
    }
};

// The class with Q_OBJECT is declared in a .cpp file, so the .moc file has to be included after
// it.
QTEST_MAIN(ProgramStateTest)
#include "program_state_test.moc"

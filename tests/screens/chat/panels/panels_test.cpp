#include "providers/chat/chat_settings_provider.h"
#include "providers/chat/messages/message_store.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/home/home_window.h"

using namespace Qt::StringLiterals;

// What a person does with the choosers of emoji and stickers.
class PanelsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0;
    std::unique_ptr<HomeWindow> m_home;

    WindowDriver &driver() { return m_home->driver(); }
    ChatScreenItem &screen() { return static_cast<ChatScreenItem &>(driver().item(u"chatScreen"_s)); }
    Composer &composer() { return *screen().composer(); }

    void open(QSize size = {1100, 760})
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna, size);
        m_home->openAndLoad();
        driver().click(u"chat%1"_s.arg(m_chat));
        driver().item(u"emojiButton"_s);
        QVERIFY(waitUntil([&] { return screen().list()->isRevealed(); }));
    }
    void moveTo(QPointF place) { QTest::mouseMove(m_home->stage.window.get(), place.toPoint()); }
    void hover(const QString &name)
    {
        const QQuickItem &item = driver().item(name);
        moveTo(item.mapToScene(item.boundingRect().center()));
    }
    // An emoji of the picker, by its place in the grid
    void pick(int index)
    {
        QQuickItem &page = driver().item(u"smileysPage"_s);
        const qreal side = (page.width() - 8) / 8;
        driver().clickAt(page.mapToScene({4 + (index % 8 + 0.5) * side, 4 + (index / 8 + 0.5) * side}));
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(u"Анна"_s);
        m_boris = m_service->addUser(u"Борис"_s);
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_service->write(m_boris, m_chat, u"Привет! Ну что, едем в субботу?"_s);
    }
    void cleanup()
    {
        m_home.reset();
        m_service.reset();
    }

    void emojiComeFromBesideTheText()
    {
        open();
        driver().click(u"composerInput"_s);
        driver().type(u"ab"_s);
        driver().press(Qt::Key_Left);
        hover(u"emojiButton"_s);
        driver().item(u"floatingChooser"_s);
        hover(u"smileysPage"_s);
        QTest::qWait(400);
        driver().picture(u"panel-emoji-floating"_s);
        pick(0);
        QCOMPARE(composer().text(), u"a😀b"_s);
        driver().type(u"c"_s);                              // the keyboard has stayed with the text
        QCOMPARE(composer().text(), u"a😀cb"_s);
        moveTo({500, 100});
        QTRY_VERIFY(!driver().find(u"floatingChooser"_s));

        driver().click(u"emojiButton"_s);
        driver().item(u"emojiPanel"_s);
        pick(1);
        QCOMPARE(composer().text(), u"a😀c😃b"_s);
        composer().setText(u"a🇩🇪👍🏽"_s);
        driver().click(u"eraseButton"_s);
        QCOMPARE(composer().text(), u"a🇩🇪👍"_s);
        driver().click(u"eraseButton"_s);
        driver().click(u"eraseButton"_s);
        QCOMPARE(composer().text(), u"a🇩"_s);
        QTest::qWait(300);
        driver().picture(u"panel-emoji-docked"_s);
        driver().click(u"closePanelButton"_s);
        QVERIFY(!driver().find(u"emojiPanel"_s));
    }

    void looks_data()
    {
        QTest::addColumn<QSize>("size");
        QTest::addColumn<bool>("isDark");
        QTest::addColumn<bool>("isRussian");
        QTest::newRow("dark-ru") << QSize(1100, 760) << true << true;
        QTest::newRow("light-en") << QSize(1100, 760) << false << false;
        QTest::newRow("dark-narrow") << QSize(420, 640) << true << false;
        QTest::newRow("light-narrow") << QSize(700, 560) << false << true;
    }

    void looks()
    {
        QFETCH(QSize, size);
        QFETCH(bool, isDark);
        QFETCH(bool, isRussian);
        open(size);
        m_home->stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        m_home->stage.look.localeProvider.setLocale(isRussian ? "ru" : "en");
        const auto picture = [&](const QString &name) {
            QTest::qWait(500);
            driver().picture(u"panel-%1-%2"_s.arg(name, QString(QTest::currentDataTag())));
        };
        driver().click(u"emojiButton"_s);
        picture(u"emoji"_s);
    }
};

QTEST_MAIN(PanelsTest)
#include "panels_test.moc"

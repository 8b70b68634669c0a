#include "kit/emoji_host.h"
#include "kit/window/slow_hand.h"
#include "screens/chat/menu/message_readers.h"
#include "screens/home/annas_window.h"
#include "services/chat/recent_reactions.h"

using namespace Qt::StringLiterals;

// The menu of a message in an open chat, and what it opens.
class MessageMenuTest : public QObject, AnnasWindow
{
    Q_OBJECT

    EmojiHost m_emojis{"👍❤️🔥😂😮😢👎"};
    standin::Id m_clara = 0, m_group = 0;
    standin::Id m_theirs = 0, m_mine = 0;                   // messages

    void open(const WindowLook &look = {})
    {
        AnnasWindow::open(m_group, look);
        driver().item(u"bubble%1"_s.arg(m_mine));
    }
    void openMenu(standin::Id message) { driver().click(u"bubble%1"_s.arg(message), Qt::RightButton); }
    void choose(standin::Id message, const QString &item)
    {
        waitUntil([this] { return toast().isNull(); });        // it may lie over the menu
        openMenu(message);
        driver().click(item);
    }

private slots:
    void init()
    {
        begin();
        m_clara = m_service->addUser(u"Clara"_s);
        m_group = m_service->group(u"Походы"_s, m_boris, {m_anna, m_clara});
        for (int i = 0; i < 8; ++i)
            m_service->write(m_boris, m_group, u"Сообщение %1"_s.arg(i));
        m_theirs = m_service->write(m_clara, m_group, u"Кто берёт палатку?"_s);
        m_mine = m_service->write(m_anna, m_group, u"Я возьму, и котелок тоже"_s);
        m_service->call(m_boris, u"POST"_s, u"/chats/%1/read"_s.arg(m_group));
    }
    void cleanup() { end(); }

    void looks_data()
    {
        WindowLook::addRows();
    }

    void looks()
    {
        open(WindowLook::ofRow());
        const auto picture = [&](const QString &name) {
            pass(600);
            driver().picture(u"message-menu-%1-%2"_s.arg(name, QLatin1StringView(QTest::currentDataTag())));
        };
        for (const standin::Id reader : {m_boris, m_clara})
            m_service->call(reader, u"POST"_s, u"/messages/%1/react"_s.arg(m_mine), {{"emoji", "👍"}});
        m_service->call(m_boris, u"POST"_s, u"/messages/%1/react"_s.arg(m_theirs), {{"emoji", "❤️"}});
        openMenu(m_mine);                                   // at the lower right
        picture(u"own"_s);
        driver().click(u"readersItem"_s);
        driver().item(u"readersSheet"_s);
        picture(u"readers"_s);
        driver().press(Qt::Key_Escape);
        openMenu(m_mine);
        driver().click(u"moreReactions"_s);
        picture(u"emoji"_s);
        driver().press(Qt::Key_Escape);
        openMenu(m_theirs);
        picture(u"other"_s);
        driver().click(u"pinItem"_s);
        picture(u"pin"_s);
        driver().click(u"confirmButton"_s);
        pass(600);                                          // the service writes a line about it
        choose(m_theirs, u"unpinItem"_s);
        picture(u"unpin"_s);
        driver().press(Qt::Key_Escape);
        choose(m_theirs, u"reportItem"_s);
        picture(u"report"_s);
        driver().press(Qt::Key_Escape);
        choose(m_mine, u"deleteItem"_s);
        picture(u"delete"_s);
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find(u"deleteForMeButton"_s));
        QVERIFY(driver().find(u"bubble%1"_s.arg(m_mine)));
    }

    void aSlowClickOpensIt()
    {
        open();
        const SlowHand hand;
        openMenu(m_theirs);
        driver().item(u"answerItem"_s);
    }

    void followsTheKeyboard()
    {
        open();
        driver().click(u"composerInput"_s);
        const QQuickItem *input = m_home->stage.window->activeFocusItem();
        openMenu(m_theirs);
        driver().item(u"answerItem"_s);
        driver().press(Qt::Key_Escape);
        QTRY_VERIFY(!driver().find(u"answerItem"_s));
        QCOMPARE(m_home->stage.window->activeFocusItem(), input);

        openMenu(m_theirs);
        driver().press(Qt::Key_Down);
        QVERIFY(driver().item(u"answerItem"_s).hasActiveFocus());
        driver().press(Qt::Key_Up);
        QVERIFY(driver().item(u"react0"_s).hasActiveFocus());
        driver().press(Qt::Key_Right);
        driver().press(Qt::Key_Return);
        driver().item(u"reaction❤️"_s);
        QVERIFY(!driver().find(u"answerItem"_s));
        QCOMPARE(m_home->stage.window->activeFocusItem(), input);
    }

    void reactsWithAnyEmoji()
    {
        open();
        openMenu(m_theirs);
        driver().item(u"moreReactions"_s);
        m_home->stage.window->grabWindow();
        driver().click(u"moreReactions"_s);
        driver().item(u"reactionPicker"_s);
        driver().clickAt({5, 60});                          // outside
        QTRY_VERIFY(!driver().find(u"reactionPicker"_s));
        openMenu(m_theirs);
        driver().item(u"moreReactions"_s);
        m_home->stage.window->grabWindow();
        driver().click(u"moreReactions"_s);
        driver().item(u"reactionPicker"_s);
        driver().type(u"rocket"_s);
        driver().press(Qt::Key_Return);
        driver().item(u"reaction🚀"_s);
        QVERIFY(!driver().find(u"reactionPicker"_s));
        QTRY_COMPARE(m_home->providers.all.recentReactions.current().first(), u"🚀"_s);
    }

    // From a menu above the message the emoji flies there first.
    void reactsOnceTheMenuHasGone()
    {
        open();
        openMenu(m_theirs);
        driver().item(u"answerItem"_s);
        QVERIFY(QMetaObject::invokeMethod(&driver().item(u"messagePopups"_s), "reactWithFlight", Q_ARG(QVariant, u"🎉"_s), Q_ARG(QVariant, QRectF(100, 100, 32, 32))));
        QVERIFY(!driver().find(u"answerItem"_s));
        driver().item(u"reaction🎉"_s);
    }

    // Only what the service took is called sent.
    void reports()
    {
        const standin::Id other = m_service->group(u"Соседи"_s, m_boris, {m_anna});
        open();
        const auto report = [this] {
            choose(m_theirs, u"reportItem"_s);
            driver().click(u"inappropriateReason"_s);
        };
        m_service->on(u"POST"_s, u"/messages/*/report"_s).once().answer(500);
        report();
        QTRY_COMPARE(toast(), u"Не удалось отправить жалобу"_s);
        report();
        QTRY_COMPARE(toast(), u"Жалоба отправлена"_s);
        const QList<standin::Request> sent = m_service->requests(u"POST"_s, u"/messages/%1/report"_s.arg(m_theirs));
        QCOMPARE(sent.last().json()["reason"].toString(), u"inappropriate"_s);

        standin::Rule &refusal = m_service->on(u"POST"_s, u"/messages/*/report"_s).answer(500).hold();
        report();
        QTRY_COMPARE(refusal.waiting(), 1);
        driver().click(u"chat%1"_s.arg(other));
        QTRY_VERIFY(!driver().find(u"bubble%1"_s.arg(m_theirs)));
        refusal.release();
        QTRY_COMPARE(toast(), u"Не удалось отправить жалобу"_s);
    }

    void showsReadersAsTheyAreLearnt()
    {
        open();
        standin::Rule &reads = m_service->on(u"GET"_s, u"/chats/*/messages/*/reads"_s).hold();
        openMenu(m_mine);
        driver().click(u"readersItem"_s);
        const QQuickItem &sheet = driver().item(u"readersSheet"_s);
        pass(400);
        const qreal height = sheet.height();
        driver().picture(u"menu-readers-awaited"_s);
        reads.release();
        QTRY_VERIFY(sheet.height() > height);
    }

    void namesReaders()
    {
        const QDateTime now(QDate(2026, 3, 5), QTime(15, 0));
        const auto readBefore = [&](qint64 user, qint64 seconds) { return ReadReceipt{.userId = user, .userName = u"Reader"_s, .readAt = now.addSecs(-seconds)}; };
        ReadReceiptInfo info;
        info.reads = {readBefore(2, -60), readBefore(3, 45), readBefore(4, 59 * 60), readBefore(5, 3 * 3600), readBefore(6, 2 * 86400)};
        QStringList texts;
        for (const MessageReader &reader : MessageReader::of(info, {User{.id = 1}, User{.id = 2}, User{.id = 9}}, 1, now))
            texts += reader.text;
        QCOMPARE(texts, (QStringList{u"только что"_s, u"только что"_s, u"59 мин назад"_s, u"12:00"_s, u"3.03 15:00"_s, u"Не просмотрено"_s}));
    }
};

QTEST_MAIN(MessageMenuTest)
#include "message_menu_test.moc"

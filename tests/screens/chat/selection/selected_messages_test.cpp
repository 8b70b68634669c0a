#include "group_stage.h"

#include <QKeyEvent>

// Messages of an open chat that are marked, and what is done with all of them.
class SelectedMessagesTest : public QObject, GroupStage
{
    Q_OBJECT

private slots:
    void init() { begin(); }
    void cleanup() { end(); }

    void looks_data()
    {
        WindowLook::addRows();
    }

    void looks()
    {
        write(14);
        open(WindowLook::ofRow());
        const auto picture = [&](const QString &name) {
            driver().picture(u"selection-%1-%2"_s.arg(name, QLatin1StringView(QTest::currentDataTag())));
        };
        select({m_messages[13], m_messages[12], m_messages[10]});
        pass(500);
        picture(u"marked"_s);
        driver().click(u"deleteSelectedButton"_s);
        pass(500);
        picture(u"question"_s);
        driver().click(u"deleteForMeButton"_s);
        pass(700);
        picture(u"burning-1"_s);
        pass(300);
        picture(u"burning-2"_s);
        QTRY_VERIFY(!isShown(m_messages[13]));
        pass(300);
        picture(u"undo"_s);
    }

    // By the keyboard alone, and the focus is where it was.
    void followsTheKeyboard()
    {
        write(5);
        open();
        driver().click(u"composerInput"_s);
        driver().press(Qt::Key_Backtab, Qt::ShiftModifier);
        while (!screen().messages()->cursor()->bubble())
            driver().press(Qt::Key_Backtab, Qt::ShiftModifier);
        driver().press(Qt::Key_Up);
        driver().picture(u"selection-keyboard"_s);
        driver().press(Qt::Key_Return);
        driver().item(u"selectItem"_s);
        m_home->stage.window->grabWindow();
        driver().press(Qt::Key_Up);                         // to the last
        driver().press(Qt::Key_Return);
        QTRY_VERIFY(selected().isActive());
        driver().press(Qt::Key_F, Qt::ControlModifier);     // what is found can be marked, too
        driver().item(u"chatSearchField"_s);
        driver().press(Qt::Key_Escape);
        QVERIFY(selected().isActive() && !driver().find(u"chatSearchField"_s));
        driver().press(Qt::Key_Up);
        for (const bool isRepeated : {false, true}) {       // a held space bar marks, and that is all
            QKeyEvent space(QEvent::KeyPress, Qt::Key_Space, Qt::NoModifier, u" "_s, isRepeated);
            QCoreApplication::sendEvent(m_home->stage.window.get(), &space);
        }
        QCOMPARE(selected().count(), 2);
        driver().press(Qt::Key_Escape);
        QVERIFY(!selected().isActive());
        QVERIFY(driver().find(u"composerInput"_s));
    }

    void keepsThePlaceOfTheKeyboardWhenTheMessageIsSent()
    {
        write(2);
        m_service->setCapabilities({});
        open();
        m_service->events(u"message.sent"_s).leaveOut();        // the answer tells it
        standin::Rule &sending = m_service->on(u"POST"_s, u"/chats/*/messages"_s).once().hold();
        driver().click(u"composerInput"_s);
        driver().type(u"Иду"_s);
        driver().press(Qt::Key_Return);
        QTRY_COMPARE(sending.waiting(), 1);
        MessageCursor &cursor = *screen().messages()->cursor();
        const auto place = [&] { return cursor.bubble() ? cursor.bubble()->objectName() : QString(); };
        QTRY_VERIFY((cursor.enter(), place().startsWith(u"bubble-")));
        sending.release();
        QTRY_VERIFY(!place().startsWith(u"bubble-"));
        QVERIFY(!place().isEmpty());
    }

    void copies()
    {
        write(4);
        open();
        const QString today = m_home->stage.look.texts.get<"today">();
        select({m_messages[3], m_messages[1]});
        driver().click(u"copySelectedButton"_s);
        QVERIFY(!selected().isActive());
        const QStringList lines = m_home->stage.clipboard.text().split(u'\n');
        QCOMPARE(lines.size(), 2);
        QVERIFY(lines[0].startsWith(u'[' + today + u' ') && lines[0].endsWith(u"] Борис: Сообщение 1"_s));
        QVERIFY(lines[1].endsWith(u"] Анна: Сообщение 3"_s));

        Message message;
        message.createdAt = QDateTime(QDate(2024, 3, 5), QTime(9, 5));
        const auto line = [&](const QString &text, const QList<Attachment> &files) {
            message.text = text;
            message.attachments = files;
            return messagesAsText({std::make_shared<const Message>(message)}, m_home->stage.look.texts);
        };
        const Attachment picture{.type = u"image"_s}, film{.type = u"video"_s}, file{.type = u"file"_s, .filename = u"a.pdf"_s};
        QCOMPARE(line(u"ok"_s, {picture}), u"[5 мар 2024 09:05] ???: ok 📷"_s);
        QCOMPARE(line({}, {film, file, Attachment{.type = u"file"_s}}), u"[5 мар 2024 09:05] ???: 🎬 📎 a.pdf 📎 file"_s);
        QCOMPARE(line({}, {}), u"[5 мар 2024 09:05] ???"_s);
    }

    // They stay marked until they have arrived.
    void forwards()
    {
        write(4);
        const standin::Id other = m_service->group(u"Другая"_s, m_boris, {m_anna});
        open();
        select({m_messages[3], m_messages[1]});
        const auto forward = [&] {
            QTRY_VERIFY(toast().isNull());
            driver().click(u"forwardSelectedButton"_s);
            driver().click(u"recipient%1"_s.arg(other));
            driver().click(u"submitRecipients"_s);
        };
        m_service->on(u"POST"_s, u"/messages/forward"_s).once().answer(403);
        forward();
        QTRY_VERIFY(!toast().isNull());
        QCOMPARE(selected().count(), 2);
        forward();
        QTRY_COMPARE(toast(), u"2 сообщений переслано"_s);
        QVERIFY(!selected().isActive());
    }

    void forwardsWhileTheUserWritesElsewhere_data()
    {
        QTest::addColumn<QString>("field");
        QTest::newRow("beside the chat") << u"sidebarSearch"_s;
        QTest::newRow("in the chat's search") << u"chatSearchField"_s;
    }
    void forwardsWhileTheUserWritesElsewhere()
    {
        QFETCH(QString, field);
        write(2);
        const standin::Id other = m_service->group(u"Другая"_s, m_boris, {m_anna});
        open();
        driver().click(u"composerInput"_s);
        select({m_messages[1]});
        standin::Rule &forwarding = m_service->on(u"POST"_s, u"/messages/forward"_s).once().hold();
        driver().click(u"forwardSelectedButton"_s);
        driver().click(u"recipient%1"_s.arg(other));
        driver().click(u"submitRecipients"_s);
        QTRY_COMPARE(forwarding.waiting(), 1);
        driver().press(Qt::Key_F, Qt::ControlModifier);
        driver().click(field);
        forwarding.release();
        QTRY_VERIFY(!selected().isActive());
        QVERIFY(driver().item(field).hasActiveFocus());
    }

    // From the chat list beside it.
    void endsWhenTheChatIsCleared()
    {
        write(4);
        open();
        select({m_messages[3], m_messages[1]});
        m_home->list().clearChat(m_group, false);
        QTRY_VERIFY(!selected().isActive());
    }
};

QTEST_MAIN(SelectedMessagesTest)
#include "selected_messages_test.moc"

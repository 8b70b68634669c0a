#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/chat/selection/selected_messages.h"
#include "screens/home/home_window.h"

#include <QElapsedTimer>

using namespace Qt::StringLiterals;

// Messages of an open chat that are marked, and what is done with all of them.
class SelectedMessagesTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_boris = 0, m_group = 0, m_notes = 0;
    QList<standin::Id> m_messages;
    std::unique_ptr<HomeWindow> m_home;

    WindowDriver &driver() { return m_home->driver(); }
    ChatScreenItem &screen() { return static_cast<ChatScreenItem &>(driver().item(u"chatScreen"_s)); }
    SelectedMessages &selected() { return *screen().messages()->selected(); }
    static QString bubble(standin::Id message) { return u"bubble%1"_s.arg(message); }
    bool isShown(standin::Id message) { return screen().list()->displayed().indexOf(message) >= 0; }
    QString toast()
    {
        const QVariantMap *shown = m_home->stage.look.toast.toasts()->last();
        return shown ? shown->value("message").toString() : QString();
    }
    void write(int count)
    {
        for (int i = 0; i < count; ++i)
            m_messages += m_service->write(i % 3 ? m_boris : m_anna, m_group, u"Сообщение %1"_s.arg(m_messages.size()));
    }
    void open(QSize size = {900, 640}, bool isDark = true, const QString &locale = u"ru"_s)
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna, size);
        m_home->stage.look.themeProvider.setMode(isDark ? ThemeProvider::Dark : ThemeProvider::Light);
        m_home->stage.look.localeProvider.setLocale(locale);
        m_home->openAndLoad();
        driver().click(u"chat%1"_s.arg(m_group));
        driver().item(bubble(m_messages.last()));
        QTest::qWait(700);                                  // the list has come
    }
    void choose(standin::Id message, const QString &item)
    {
        driver().click(bubble(message), Qt::RightButton);
        driver().item(item);
        m_home->stage.window->grabWindow();                 // its rows have their places once they were drawn
        driver().click(item);
    }
    void select(const QList<standin::Id> &messages)
    {
        choose(messages.first(), u"selectItem"_s);
        QTRY_VERIFY(selected().isActive());
        QTest::qWait(300);                                  // the bubbles make room for the marks
        for (const standin::Id message : messages.mid(1))
            driver().click(bubble(message));
        QCOMPARE(selected().count(), messages.size());
    }
    void removeSelected(bool forEveryone)
    {
        driver().click(u"deleteSelectedButton"_s);
        driver().item(u"deleteForMeButton"_s);
        QTest::qWait(250);
        driver().click(forEveryone ? u"deleteForEveryoneButton"_s : u"deleteForMeButton"_s);
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(u"Анна"_s);
        m_boris = m_service->addUser(u"Борис"_s);
        m_group = m_service->group(u"Походы"_s, m_boris, {m_anna});
        m_messages.clear();
    }
    void cleanup()
    {
        m_home.reset();
        m_service.reset();
    }

    void looks_data()
    {
        QTest::addColumn<QSize>("size");
        QTest::addColumn<bool>("isDark");
        QTest::addColumn<QString>("locale");
        QTest::newRow("dark-ru") << QSize(900, 640) << true << "ru";
        QTest::newRow("light-en") << QSize(900, 640) << false << "en";
        QTest::newRow("smallest-dark-en") << QSize(380, 500) << true << "en";
        QTest::newRow("smallest-light-ru") << QSize(380, 500) << false << "ru";
    }

    void looks()
    {
        QFETCH(QSize, size);
        QFETCH(bool, isDark);
        QFETCH(QString, locale);
        write(14);
        open(size, isDark, locale);
        const auto picture = [&](const QString &name) {
            driver().picture(u"selection-%1-%2"_s.arg(name, QLatin1StringView(QTest::currentDataTag())));
        };
        select({m_messages[13], m_messages[12], m_messages[10]});
        QTest::qWait(500);
        picture(u"marked"_s);
        driver().click(u"deleteSelectedButton"_s);
        QTest::qWait(500);
        picture(u"question"_s);
        driver().click(u"deleteForMeButton"_s);
        QTest::qWait(700);
        picture(u"burning-1"_s);
        QTest::qWait(300);
        picture(u"burning-2"_s);
        QTRY_VERIFY(!isShown(m_messages[13]));
        QTest::qWait(300);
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
        driver().press(Qt::Key_Up);
        driver().press(Qt::Key_Space);
        QCOMPARE(selected().count(), 2);
        driver().press(Qt::Key_Escape);
        QVERIFY(!selected().isActive());
        QVERIFY(driver().find(u"composerInput"_s));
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
    }

    void canBeUndone()
    {
        write(6);
        open();
        select({m_messages[5], m_messages[3]});
        removeSelected(true);
        QTRY_COMPARE(toast(), u"2 сообщения удалено у всех"_s);
        QVERIFY(!isShown(m_messages[5]) && !isShown(m_messages[3]) && isShown(m_messages[2]));
        const standin::Id newer = m_service->write(m_boris, m_group, u"Ещё одно"_s);
        QTRY_VERIFY(isShown(newer));
        driver().click(u"toastAction"_s);
        QTRY_VERIFY(isShown(m_messages[5]) && isShown(m_messages[3]));
        QCOMPARE(screen().list()->displayed().indexOf(newer), 7);
        QTRY_VERIFY(driver().item(bubble(m_messages[5])).isVisible());
        QTest::qWait(3200);
        QVERIFY(m_service->requests(u"DELETE"_s, u"/*"_s).isEmpty());
        QVERIFY(isShown(m_messages[5]));
    }

    // Leaving the chat takes nothing back; what the service refuses is there again.
    void isCarriedOut()
    {
        write(6);
        const standin::Id notes = m_service->group(u"Другая"_s, m_boris, {m_anna});
        open();
        select({m_messages[3]});
        removeSelected(false);
        QTRY_COMPARE(toast(), u"Сообщение удалено у меня"_s);
        QVERIFY(m_service->requests(u"DELETE"_s, u"/v2/messages/*"_s).isEmpty());
        QTRY_COMPARE(m_service->requests(u"DELETE"_s, u"/v2/messages/%1"_s.arg(m_messages[3])).size(), 1);

        select({m_messages[0]});
        removeSelected(true);
        QTest::qWait(400);                                  // it still burns
        driver().click(u"chat%1"_s.arg(notes));
        QTRY_COMPARE(m_service->requests(u"DELETE"_s, u"/v2/messages/%1"_s.arg(m_messages[0])).size(), 1);

        driver().click(u"chat%1"_s.arg(m_group));
        driver().item(bubble(m_messages[5]));
        QTest::qWait(700);
        m_service->on(u"DELETE"_s, u"/v2/messages/*"_s).answer(403);
        select({m_messages[5], m_messages[4]});
        removeSelected(false);
        QTRY_VERIFY(!isShown(m_messages[5]) && !isShown(m_messages[4]));
        QTRY_COMPARE_WITH_TIMEOUT(toast(), u"Не удалось удалить"_s, 8000);
        QTRY_VERIFY(isShown(m_messages[5]) && isShown(m_messages[4]));
        QTRY_VERIFY(driver().item(bubble(m_messages[5])).height() > 0);
        driver().picture(u"selection-refused"_s);
    }

    void takesMany()
    {
        write(240);
        open();
        EndlessList &list = *screen().list()->view();
        while (!isShown(m_messages[40])) {                  // older ones come as one scrolls
            list.jumpTo(list.maximumOffset());
            QTest::qWait(50);
        }
        list.jumpTo(0);
        MessageSelection &selection = screen().messages()->selection();
        selection.begin({m_messages[40]});
        for (int i = 41; i < 240; ++i)
            screen().messages()->toggleSelection(m_messages[i]);
        driver().item(u"copySelectedButton"_s);
        m_home->stage.window->grabWindow();                 // it has its place
        driver().click(u"copySelectedButton"_s);
        QCOMPARE(m_home->stage.clipboard.text().count(u'\n'), 199);
        selection.begin(m_messages.mid(40));
        removeSelected(false);
        QTRY_COMPARE(toast(), u"200 сообщений удалено у меня"_s);
        QVERIFY(!isShown(m_messages[40]));
        QTRY_VERIFY(isShown(m_messages[39]));               // what is left is fetched
        QTRY_COMPARE_WITH_TIMEOUT(m_service->requests(u"DELETE"_s, u"/v2/messages/*"_s).size(), 200, 20000);
    }

    // Whatever goes, the newest message in sight stays where it is, and those above come down without a leap.
    void closesUpWithoutAJump_data()
    {
        QTest::addColumn<qreal>("offset");
        QTest::newRow("at the newest end") << 0.0;
        QTest::newRow("further up") << 700.0;
    }

    void closesUpWithoutAJump()
    {
        QFETCH(const qreal, offset);
        write(40);
        open();
        EndlessList &list = *screen().list()->view();
        list.jumpTo(offset);
        QTest::qWait(300);
        QList<standin::Id> seen;
        for (const EndlessList::BuiltRow &row : list.builtRows()) {
            if (row.rect.top() > 100 && row.rect.bottom() < list.bottomLine() + 1)
                seen += row.id;
        }
        const standin::Id newest = seen.last(), oldest = seen.first();
        screen().messages()->selection().begin({seen[1], seen[2], seen[4]});
        QTest::qWait(400);
        removeSelected(false);
        qreal leap = 0, wandering = 0, place = list.rowRect(oldest).top();
        const qreal start = list.rowRect(newest).top();
        QElapsedTimer time;
        time.start();
        while (time.elapsed() < 3000) {
            QTest::qWait(4);
            leap = std::max(leap, std::abs(list.rowRect(oldest).top() - place));
            place = list.rowRect(oldest).top();
            wandering = std::max(wandering, std::abs(list.rowRect(newest).top() - start));
        }
        QVERIFY(!isShown(seen[2]));
        QVERIFY2(leap < 60, qPrintable(QString::number(leap)));
        QCOMPARE(wandering, 0.0);
    }
};

QTEST_MAIN(SelectedMessagesTest)
#include "selected_messages_test.moc"

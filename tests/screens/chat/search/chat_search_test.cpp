/*
 * Searches an open chat for a text and checks which message the search stands on, what its counter
 * says and whether the hit is really in view. Tests fill the chat with write(), build a HomeWindow
 * of their own, open the chat and type through find(); m_messages keeps the ids in order of
 * writing, so an index there identifies a hit. Hits run from the newest to the oldest and wrap
 * around at both ends. Messages that aren't loaded yet are fetched from the service during the
 * search, and several tests delay or refuse exactly those requests.
 */
#include "providers/chat/sending/message_actions.h"
#include "screens/chat/chat_of_two.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "service/samples/picture.h"
#include "widgets/text/rich_text.h"

using namespace Qt::StringLiterals;

// Looking for a text in an open chat, with the keyboard and with the pointer.
class ChatSearchTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    QList<standin::Id> m_messages;

    static ChatScreenItem &screenOf(HomeWindow &home) { return static_cast<ChatScreenItem &>(home.driver().item(u"chatScreen"_s)); }
    // Returns once the newest message is shown. At least one has to be written before, since
    // last() needs a non-empty list.
    void open(HomeWindow &home)
    {
        home.openChat(m_chat);
        home.driver().item(u"bubble%1"_s.arg(m_messages.last()));
    }
    // The field is awaited before typing, or the first letters could go elsewhere. With an empty
    // text it only opens the search.
    static void find(HomeWindow &home, const QString &text)
    {
        home.driver().press(Qt::Key_F, Qt::ControlModifier);
        home.driver().item(u"chatSearchField"_s);
        home.driver().type(text);
    }
    // Empty when no counter is shown, which is the case while a search has no result yet and after
    // it is cleared.
    static QString count(HomeWindow &home)
    {
        const QQuickItem *count = home.driver().find(u"searchCount"_s);
        return count ? count->property("text").toString() : QString();
    }
    // The whole row has to lie inside the view. A message taller than the view can't pass, which
    // is why long texts are checked with placeOfHit().
    static bool canBeSeen(HomeWindow &home, standin::Id message)
    {
        const EndlessList &view = *screenOf(home).list()->view();
        const QRectF row = view.rowRect(message);
        return row.isValid() && row.top() > 0 && row.bottom() < view.bottomLine();
    }
    // Searches the item tree for the text that carries the mark and gives the mark's y in the
    // view's coordinates. Without a mark the result is -1, which the caller's lower limit of 70
    // rules out.
    static qreal placeOfHit(const QQuickItem &item, const QQuickItem &view)
    {
        const auto *text = qobject_cast<const RichText *>(&item);
        if (const auto found = text ? text->foundAt() : std::nullopt)
            return text->mapToItem(&view, {0, *found}).y();
        qreal place = -1;
        for (const QQuickItem *child : item.childItems())
            place = std::max(place, placeOfHit(*child, view));
        return place;
    }
    // Of every three messages Anna writes the first and Boris two. The number put in for %1 is the
    // message's index in m_messages, counted on over several calls: after four messages the next
    // one is "Сообщение 4".
    void write(int count, const QString &text = u"Сообщение %1"_s)
    {
        for (int i = 0; i < count; ++i)
            m_messages.append(m_service->write(i % 3 ? m_boris : m_anna, m_chat, text.contains(u'%') ? text.arg(m_messages.size()) : text));
    }

private slots:
    void init()
    {
        begin();
        m_messages.clear();
    }

    void stepsFromOneToTheNext()
    {
        write(3);
        write(1, u"Встреча в семь, скидка 100%"_s);
        write(300);
        write(1, u"Где ВСТРЕЧА?"_s);
        write(50);
        write(1, u"встреча_завтра"_s);
        write(5);
        // 3 messages come before the first hit, so it has index 3; 300 more put the second at 304,
        // and another 50 the third at 355.
        const standin::Id oldest = m_messages[3], middle = m_messages[304], newest = m_messages[355];
        HomeWindow home(*m_service, m_anna);
        home.stage.look.localeProvider.setLocale(u"ru"_s);
        open(home);
        home.driver().click(u"composerInput"_s);
        home.driver().type(u"полмысли"_s);
        // Spaces around the query and the case of its letters don't matter: all three spellings
        // are found.
        find(home, u"  ВСТРЕЧа "_s);
        QTRY_COMPARE(count(home), u"1 из 3"_s);
        QVERIFY(!home.driver().find(u"chatTitle"_s));
        // Both must hold at the same moment, as the counter may change before the list has
        // scrolled to the hit.
        const auto stands = [&](standin::Id hit, const QString &place) {
            return waitUntil([&] { return canBeSeen(home, hit) && count(home) == place; });
        };
        QVERIFY(stands(newest, u"1 из 3"_s));
        home.driver().press(Qt::Key_Return);
        QVERIFY(stands(middle, u"2 из 3"_s));
        home.driver().press(Qt::Key_Down);
        QVERIFY(stands(oldest, u"3 из 3"_s));
        // From the oldest hit, 3, the step to an older one wraps around to the newest, 1; the next
        // click goes back the other way.
        home.driver().click(u"olderHitButton"_s);
        QVERIFY(stands(newest, u"1 из 3"_s));
        home.driver().click(u"newerHitButton"_s);
        QVERIFY(stands(oldest, u"3 из 3"_s));

        // What the database would take for signs of its own
        for (const auto &[query, hits] : {std::pair(u"%"_s, u"1 из 1"_s), {u"_"_s, u"1 из 1"_s}, {u"\\"_s, u"Не найдено"_s}}) {
            // Pressed in the open search, Ctrl+F lets the new query replace the old one. As a
            // wildcard, % would match all 361 messages; taken literally it occurs in one.
            home.driver().press(Qt::Key_F, Qt::ControlModifier);
            home.driver().type(query);
            QTRY_COMPARE(count(home), hits);
        }
        home.driver().click(u"clearSearchButton"_s);
        QCOMPARE(count(home), QString());

        home.driver().press(Qt::Key_Escape);
        QVERIFY(!home.driver().find(u"chatSearchField"_s));
        home.driver().type(u"!"_s);                         // the keyboard is where it was
        QCOMPARE(screenOf(home).composer()->text(), u"полмысли!"_s);

        // Here the search is opened from the sidebar's field, but the user clicks into the
        // composer before closing it. Escape mustn't take the focus back to the sidebar.
        home.driver().click(u"sidebarSearch"_s);
        find(home, {});
        home.driver().click(u"composerInput"_s);            // and stays where the user has gone
        home.driver().press(Qt::Key_Escape);
        QVERIFY(!home.driver().find(u"chatSearchField"_s));
        home.driver().type(u"?"_s);
        QVERIFY(screenOf(home).composer()->text().contains(u'?'));
    }

    // Only the newest messages are on this computer; the rest comes while one types.
    void findsWhatWasNeverRead()
    {
        write(1, u"иголка"_s);
        write(450);
        HomeWindow home(*m_service, m_anna);
        open(home);
        // Set after the chat is open, so that the one request held is the one the search makes for
        // older messages.
        standin::Rule &slow = m_service->on(u"GET"_s, u"/chats/*/messages"_s).once().hold();
        find(home, u"иголка"_s);
        pass(200);
        QCOMPARE(count(home), QString());                   // it isn't over yet
        slow.release();
        QVERIFY(waitUntil([&] { return canBeSeen(home, m_messages.first()); }));
        QTRY_VERIFY(!screenOf(home).search()->isLooking());
        // Read only after the search has stopped looking, since the count may grow until then.
        QCOMPARE(screenOf(home).search()->count(), 1);
    }

    void goesOnWhereTheServiceDidNotAnswer_data()
    {
        QTest::addColumn<bool>("isAsked");                  // by Enter
        QTest::newRow("on Enter") << true;
        QTest::newRow("when the connection is back") << false;
    }
    void goesOnWhereTheServiceDidNotAnswer()
    {
        QFETCH(bool, isAsked);
        write(1, u"иголка"_s);
        write(90);
        HomeWindow home(*m_service, m_anna);
        home.stage.look.localeProvider.setLocale(u"ru"_s);
        open(home);
        standin::Rule &refusal = m_service->on(u"GET"_s, u"/chats/*/messages"_s).answer(503);
        // "Сообщение 88" is among the loaded messages and the only one with that number, so it is
        // found although the service refuses. That also shows that the refusal has ended the
        // looking.
        find(home, u"сообщение 88"_s);
        QVERIFY(waitUntil([&] { return !screenOf(home).search()->isLooking() && screenOf(home).search()->count() == 1; }));
        home.driver().press(Qt::Key_A, Qt::ControlModifier);
        home.driver().type(u"иголка"_s);
        // Differs from the "Не найдено" of a finished search: older messages are still unread, so
        // the needle may yet turn up.
        QTRY_COMPARE(count(home), u"Пока не найдено"_s);
        home.driver().picture(u"search-unfinished"_s);
        refusal.remove();
        // The refusal is gone, but the search needs a cause to go on: Enter, or the reconnection
        // that follows when the sockets are cut.
        if (isAsked)
            home.driver().press(Qt::Key_Return);
        else
            m_service->cutSockets();
        QTRY_COMPARE(count(home), u"1 из 1"_s);
    }

    void passesOverWhatIsDeletedMeanwhile()
    {
        write(4, u"встреча"_s);
        HomeWindow home(*m_service, m_anna);
        open(home);
        find(home, u"встреча"_s);
        ChatSearch &search = *screenOf(home).search();
        QVERIFY(waitUntil([&] { return search.count() == 4 && !search.isLooking(); }));
        const auto remove = [&](int message) { resultOf(home.account.chats().actions().deleteMessage(m_chat, m_messages[message], false)); };
        // The search stands on the newest hit, index 3. With 2 deleted, the next step has to land
        // on 1.
        remove(2);
        search.next();
        QCOMPARE(search.currentHit(), m_messages[1]);
        // The current hit itself goes, yet its place is kept: next() reaches 0, not the start.
        // Hits 0 and 3 remain, so previous() leads to 3.
        remove(1);                                          // where it stands
        search.next();
        QCOMPARE(search.currentHit(), m_messages[0]);
        QCOMPARE(search.count(), 2);
        search.previous();
        QCOMPARE(search.currentHit(), m_messages[3]);
    }

    void showsWhereItStandsInALongText_data()
    {
        QTest::addColumn<int>("wordsBefore");
        QTest::newRow("at the beginning") << 3;
        QTest::newRow("further down") << 600;
        QTest::newRow("where nobody has read yet") << 5000;
    }

    void showsWhereItStandsInALongText()
    {
        QFETCH(const int, wordsBefore);
        // The number counts repeats of a two-word phrase, so 600 puts 1200 words before the
        // needle. The long tail after it makes sure that scrolling to the end of the message
        // wouldn't show the hit.
        write(1, u"и дальше "_s.repeated(wordsBefore) + u"иголка"_s + u" и дальше"_s.repeated(1000));
        write(5);
        HomeWindow home(*m_service, m_anna);
        open(home);
        find(home, u"иголка"_s);
        const EndlessList &view = *screenOf(home).list()->view();
        const auto isShown = [&] {
            const QQuickItem *row = view.rowItem(m_messages.first());
            const qreal place = row ? placeOfHit(*row, view) : -1;
            return place > 70 && place < view.bottomLine();
        };
        QVERIFY(waitUntil(isShown));
        // The hit could also be in view for a moment while the list scrolls past, hence the second
        // check.
        pass(400);                                          // it has come to rest there
        QVERIFY(isShown());
        home.driver().picture(u"long_text_%1"_s.arg(wordsBefore));
    }

    // The first part of an album shows the text of all.
    void marksWhereItStandsInAnAlbum()
    {
        // Both files share a group id and only the second has the text. The hit is therefore the
        // second message, while the mark has to appear on the first.
        for (const char *text : {"", "Встреча у реки"})
            m_messages.append(m_service->sendFile(m_boris, m_chat, "photo.png", standin::picture(1, 300, 200), {{"media_group_id", "77"}, {"text", text}}));
        HomeWindow home(*m_service, m_anna);
        home.openChat(m_chat);
        find(home, u"встреча"_s);
        QTRY_COMPARE(screenOf(home).search()->currentHit(), m_messages[1]);
        const MessagePtr first = home.account.chats().messages().findLoadedMessage(m_chat, m_messages[0]);
        QVERIFY(screenOf(home).messages()->around(*first).search.isCurrentHit);
    }

    void staysBelowDialogs()
    {
        write(3);
        HomeWindow home(*m_service, m_anna);
        open(home);
        home.driver().click(u"bubble%1"_s.arg(m_messages.last()), Qt::RightButton);
        // The menu has to be open before the shortcut is pressed, or the search would rightly
        // open.
        home.driver().item(u"messageMenu"_s);
        home.driver().press(Qt::Key_F, Qt::ControlModifier);
        QVERIFY(!screenOf(home).search()->isOpen());
    }

    void pictures_data()
    {
        WindowLook::addRows({1100, 720});
    }

    void pictures()
    {
        write(130, u"Встретимся у станции, а потом пойдём ужинать"_s);
        HomeWindow home(*m_service, m_anna, WindowLook::ofRow());
        open(home);
        const auto picture = [&](const QString &name) {
            pass(700);
            home.driver().picture(u"search-%1-%2"_s.arg(name, QLatin1String(QTest::currentDataTag())));
        };
        find(home, {});
        picture(u"empty"_s);
        home.driver().type(u"пойдём"_s);
        QTRY_COMPARE(screenOf(home).search()->count(), 130);
        home.driver().press(Qt::Key_Down);
        picture(u"found"_s);
        // Typed on to the query, which becomes "пойдём обедать". The messages say "пойдём
        // ужинать", so the count falls from 130 to 0: one matching word isn't enough.
        home.driver().type(u" обедать"_s);
        QTRY_COMPARE(screenOf(home).search()->count(), 0);
        picture(u"nothing"_s);
    }
};

QTEST_MAIN(ChatSearchTest)
#include "chat_search_test.moc"

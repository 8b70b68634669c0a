/*
 * Checks what becomes of the service's own addresses in messages: a handle turns into a card that
 * leads to a person or group, and an answer address from an official account into a button.
 * ChatOfTwo supplies the service, the two people and their chat, and begin() sets them up before
 * each row. Boris usually writes the address, then a window is opened as Anna and waits for that
 * message. Rules laid on the service refuse, delay or drop single requests, so the tests can show
 * what the user is told and whether a card can be tried again.
 */
#include "kit/window/gallery.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/group_actions.h"
#include "screens/chat/bubble/quoted_message.h"
#include "screens/chat/chat_of_two.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "service/world/world.h"

using namespace Qt::StringLiterals;

// What the service's own addresses become in an open chat: cards of people and groups, and buttons that answer.
class ChatLinksTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    static ChatScreenItem &screenOf(HomeWindow &home) { return static_cast<ChatScreenItem &>(home.driver().item(u"chatScreen"_s)); }
    // Waits for the bubble of the given message as well, so it has to be one of this chat's
    // messages; cards are looked for only after that.
    void open(HomeWindow &home, standin::Id chat, standin::Id newest)
    {
        home.openChat(chat);
        home.driver().item(u"bubble%1"_s.arg(newest));
    }
    standin::Id write(const QString &handle)
    {
        return m_service->write(m_boris, m_chat, u"Смотри: %1/%2"_s.arg(m_service->origin().section(u"://"_s, 1), handle));
    }
    // Groups are addressed by their zid, just as people are.
    QString handleOf(standin::Id group)
    {
        return m_service->with([&](standin::World &world) { return world.chat(group).zid; });
    }
    // Boris owns the group. Anna is in it only if she is among the others, and that decides
    // whether her card opens the group or asks to join.
    standin::Id group(const QString &name, bool isPublic, const QList<standin::Id> &others = {})
    {
        const standin::Id group = m_service->group(name, m_boris, others);
        m_service->with([&](standin::World &world) { world.chat(group).isPublic = isPublic; });
        return group;
    }
    // Waits for both the screen and the active chat, since either may still be that of the chat
    // before.
    bool isOpen(HomeWindow &home, standin::Id chat)
    {
        return waitUntil([&] { return home.driver().find(u"chatScreen"_s) && home.account.chats().session().activeChatId == chat; });
    }
    // An answer address with its scheme, https whatever the origin uses. Its last part is the
    // answer it gives.
    QString linkTo(const QString &action) { return u"https://%1/l/question/%2"_s.arg(m_service->origin().section(u"://"_s, 1), action); }

private slots:
    void init() { begin(); }

    void aCardLeadsToItsChat_data()
    {
        QTest::addColumn<QString>("place");
        QTest::newRow("a group that one is in") << u"member"_s;
        QTest::newRow("a group for everybody") << u"public"_s;
        QTest::newRow("somebody one has written to") << u"known"_s;
        QTest::newRow("somebody else") << u"stranger"_s;
    }

    void aCardLeadsToItsChat()
    {
        QFETCH(QString, place);
        // Stays 0 for a stranger, with whom no chat exists yet. The checks below use that to tell
        // this row from the others.
        standin::Id chat = 0;
        QString handle;
        if (place == u"member" || place == u"public") {
            chat = group(u"Соседи"_s, place == u"public", place == u"member" ? QList{m_anna} : QList<standin::Id>());
            handle = handleOf(chat);
        } else {
            const standin::Id clara = m_service->addUser(u"Clara"_s);
            handle = m_service->with([&](standin::World &world) { return world.user(clara).zid; });
            if (place == u"known")
                chat = m_service->personalChat(m_anna, clara);
        }
        const standin::Id message = write(handle);
        HomeWindow home(*m_service, m_anna);
        open(home, m_chat, message);
        standin::Rule *slow = nullptr;
        if (place == u"known") {
            // The first click fails and is told in a toast. The second is held back, and the
            // common click below becomes a third that overtakes it.
            m_service->on(u"GET"_s, u"/chats/%1"_s.arg(chat)).once().answer(503);
            home.driver().click(u"shortLinkCard"_s);
            QTRY_COMPARE(home.stage.toast(), u"Не удалось открыть чат"_s);
            slow = &m_service->on(u"GET"_s, u"/chats/%1"_s.arg(chat)).once().hold();
            home.driver().click(u"shortLinkCard"_s);
            QVERIFY(waitUntil([&] { return slow->waiting() == 1; }));
        }
        home.driver().click(u"shortLinkCard"_s);
        if (chat == 0) {                                    // a stranger's card comes first
            home.driver().item(u"addContactButton"_s);
            // The card of a stranger offers no call, only adding and writing.
            QVERIFY(!home.driver().find(u"callTile"_s));
            keepEveryLook(home.stage, u"links-stranger"_s);
            home.driver().click(u"writeTile"_s);
        }
        // A group open to everybody still asks before joining. A failed attempt closes the
        // question with a toast, so the card has to be clicked again for the second one.
        if (place == u"public") {
            QVERIFY(home.driver().item(u"joinQuestion"_s).isVisible());
            pass(400);
            home.driver().picture(u"links-join-public"_s);
            m_service->on(u"POST"_s, u"/groups/*/join"_s).once().answer(503);
            home.driver().press(Qt::Key_Return);
            QTRY_COMPARE(home.stage.toast(), u"Не удалось вступить в группу"_s);
            QVERIFY(waitUntil([&] { return !home.driver().find(u"joinDialog"_s); }));
            home.driver().click(u"shortLinkCard"_s);
            home.driver().item(u"joinDialog"_s);
            home.driver().press(Qt::Key_Return);
        }
        // For a stranger the new chat's id isn't known beforehand, so leaving the old chat is all
        // that can be awaited.
        QVERIFY(waitUntil([&] { return home.account.chats().session().activeChatId != m_chat; }));
        QVERIFY(chat == 0 || isOpen(home, chat));
        if (slow) {                                         // the answer to the first click
            slow->release();
            pass(300);
            // The late answer must not open the chat a second time: one page stays on the
            // navigator, not two.
            QCOMPARE(home.stage.look.navigator.pages()->rowCount(), 1);
        }
    }

    void aClosedGroupIsAsked()
    {
        const standin::Id closed = group(u"Дачный совет"_s, false);
        const standin::Id message = write(handleOf(closed));
        HomeWindow home(*m_service, m_anna);
        open(home, m_chat, message);
        // One whole attempt: card, confirmation, and the question gone. Whether it worked is told
        // by the toast that each caller checks.
        const auto ask = [&] {
            home.driver().click(u"shortLinkCard"_s);
            home.driver().click(u"confirmButton"_s);
            QVERIFY(waitUntil([&] { return !home.driver().find(u"joinDialog"_s); }));
        };
        m_service->on(u"POST"_s, u"/groups/*/request-join"_s).once().answer(503);
        ask();
        QTRY_COMPARE(home.stage.toast(), u"Не удалось отправить запрос"_s);
        // The service does record the request before it answers 422, and the toast repeats the
        // service's own words. From here on the card has to count the request as made, although
        // the answer was an error.
        m_service->on(u"POST"_s, u"/groups/*/request-join"_s).once().afterActing().answer(422, QJsonObject{{u"message"_s, u"Заявка уже есть"_s}});
        ask();
        QTRY_COMPARE(home.stage.toast(), u"Заявка уже есть"_s);
        pass(300);                                          // the card has heard of it
        home.driver().picture(u"links-asked"_s);
        // While a request is pending the card only reminds of it and asks no second time.
        home.driver().click(u"shortLinkCard"_s);
        QTRY_COMPARE(home.stage.toast(), u"Запрос уже отправлен"_s);
        QVERIFY(!home.driver().find(u"joinDialog"_s));

        const QString requests = u"/groups/%1/join-requests"_s.arg(closed);
        // Boris, as the owner, looks up the id of the pending request and approves it, which puts
        // the group into Anna's list.
        const qint64 request = m_service->call(m_boris, u"GET"_s, requests + u"?status=pending"_s).array().first()["id"].toInteger();
        m_service->call(m_boris, u"POST"_s, requests + u"/%1"_s.arg(request), {{u"action"_s, u"approve"_s}});
        QTRY_VERIFY(home.account.chats().list().getChat(closed));
        home.driver().click(u"shortLinkCard"_s);            // which was made before
        QVERIFY(isOpen(home, closed));
    }

    void aRequestThatWasTurnedDownCanBeMadeAgain()
    {
        const standin::Id closed = group(u"Дачный совет"_s, false);
        const QString requests = u"/groups/%1/join-requests"_s.arg(closed);
        // Made before the window exists, so the card has to learn of the request when it is first
        // looked up.
        m_service->call(m_anna, u"POST"_s, u"/groups/%1/request-join"_s.arg(closed));
        const standin::Id message = write(handleOf(closed));
        HomeWindow home(*m_service, m_anna);
        open(home, m_chat, message);
        // The card must be there before the refusal, so that what it knows is out of date by the
        // time it is clicked.
        home.driver().item(u"shortLinkCard"_s);
        const qint64 request = m_service->call(m_boris, u"GET"_s, requests + u"?status=pending"_s).array().first()["id"].toInteger();
        m_service->call(m_boris, u"POST"_s, requests + u"/%1"_s.arg(request), {{u"action"_s, u"reject"_s}});
        // The card still believes the request to be pending and says so. That click also makes it
        // ask the service again, so the next one can open the question.
        home.driver().click(u"shortLinkCard"_s);
        QTRY_COMPARE(home.stage.toast(), u"Запрос уже отправлен"_s);
        pass(300);                                          // the card has heard of it
        home.driver().click(u"shortLinkCard"_s);
        QVERIFY(home.driver().item(u"joinDialog"_s).isVisible());
    }

    void aCardLeadsBackIntoAGroupThatWasLeft()
    {
        const standin::Id left = group(u"Соседи"_s, true, {m_anna});
        const standin::Id message = write(handleOf(left));
        HomeWindow home(*m_service, m_anna);
        open(home, m_chat, message);
        home.driver().item(u"shortLinkCard"_s);
        // Left through the window's own actions, after the card was made for a member. The card
        // must then ask to join instead of opening the group.
        QCOMPARE(resultOf(home.account.chats().groups().leaveGroup(left)), GroupActions::Outcome::Done);
        pass(300);                                          // the card has heard of it
        home.driver().click(u"shortLinkCard"_s);
        home.driver().click(u"confirmButton"_s);
        QVERIFY(isOpen(home, left));
    }

    void aCardComesWithTheConnection()
    {
        const standin::Id message = write(handleOf(group(u"Соседи"_s, true)));
        HomeWindow home(*m_service, m_anna);
        // A handle doesn't tell whether it names a person or a group, so both lookups are cut off.
        // Neither rule is limited to one request; they last until remove().
        standin::Rule &person = m_service->on(u"GET"_s, u"/resolve/*"_s).dropConnection();
        standin::Rule &group = m_service->on(u"GET"_s, u"/groups/resolve/*"_s).dropConnection();
        open(home, m_chat, message);
        // Waits for a lookup to have been tried and lost, or the missing card would prove nothing.
        QVERIFY(waitUntil([&] { return !m_service->requests(u"GET"_s, u"/groups/resolve/*"_s).isEmpty(); }));
        pass(300);
        QVERIFY(!home.driver().find(u"shortLinkCard"_s));
        person.remove();
        group.remove();
        // Lifting the rules doesn't bring the card by itself. The broken connection is made anew,
        // and with it the lookup.
        m_service->cutSockets();
        QVERIFY(home.driver().item(u"shortLinkCard"_s).isVisible());
    }

    // Neither of an address that leads nowhere, nor in the chat that it names.
    void noCard()
    {
        // The variable hides the method of the same name already in its own initialiser, hence
        // "this".
        const standin::Id group = this->group(u"Соседи"_s, true, {m_anna});
        write(u"nobody_at_all"_s);
        const standin::Id message = m_service->write(m_boris, m_chat, u"Вот так"_s);
        // From here write() writes into the group, so the group's address ends up in the very chat
        // it names.
        m_chat = group;
        const standin::Id own = write(handleOf(group));
        HomeWindow home(*m_service, m_anna);
        open(home, group, own);
        QVERIFY(!home.driver().find(u"shortLinkCard"_s));
        // The address of the open chat isn't even looked up, let alone shown.
        QVERIFY(m_service->requests(u"GET"_s, u"/resolve/*"_s).isEmpty());
        home.driver().click(u"chat%1"_s.arg(m_service->personalChat(m_anna, m_boris)));
        home.driver().item(u"bubble%1"_s.arg(message));
        // The single lookup is that of the handle which leads nowhere; the group's own would have
        // made it two.
        QVERIFY(waitUntil([&] { return m_service->requests(u"GET"_s, u"/groups/resolve/*"_s).size() == 1; }));
        pass(300);
        QVERIFY(!home.driver().find(u"shortLinkCard"_s));
    }

    void answersTheServicesOwnAccount()
    {
        const standin::Id official = m_service->addOfficial(u"Kolta"_s), chat = m_service->personalChat(m_anna, official);
        // Each line with an address becomes a button, numbered from 0 in the order of the lines:
        // yes, no and the site.
        const standin::Id question = m_service->write(official, chat, u"Это вы?\n✅ Да: %1\n❌ Нет: %2\n🔗 Сайт: https://a.example/"_s
                                                                          .arg(linkTo(u"yes"_s), linkTo(u"no"_s)));
        HomeWindow home(*m_service, m_anna);
        open(home, chat, question);
        // The site isn't one of the service's answers, so it is opened outside the program and
        // nothing is posted.
        home.driver().click(u"officialAction2"_s);
        QTRY_COMPARE(home.account.machine.opener.opened.size(), 1);

        // Button 1 is used for every failure in turn, so each of them has to leave the buttons in
        // place.
        m_service->on(u"POST"_s, u"/l/*/*"_s).once().answer(410);
        home.driver().click(u"officialAction1"_s);
        QTRY_COMPARE(home.stage.toast(), u"Ссылка уже использована или устарела"_s);
        // When the service won't take the answer as a POST, the address is opened outside instead,
        // which makes two opened in all.
        m_service->on(u"POST"_s, u"/l/*/*"_s).once().answer(405);
        home.driver().click(u"officialAction1"_s);
        QTRY_COMPARE(home.account.machine.opener.opened.size(), 2);
        m_service->on(u"POST"_s, u"/l/*/*"_s).once().dropConnection();
        home.driver().click(u"officialAction1"_s);
        QTRY_COMPARE(home.stage.toast(), u"Нет связи с сервером"_s);
        m_service->on(u"POST"_s, u"/l/*/*"_s).once().answer(500, QJsonObject{{"message", ""}});
        home.driver().click(u"officialAction1"_s);
        QTRY_COMPARE(home.stage.toast(), u"Не удалось отправить"_s);

        home.driver().click(u"officialAction0"_s);
        QTRY_COMPARE(home.stage.toast(), u"Ответ отправлен"_s);
        // Only an answer that went through takes the buttons away.
        QVERIFY(waitUntil([&] { return !home.driver().find(u"officialAction0"_s); }));
    }

    // Whoever sees the address over the user's shoulder can sign in with it.
    void nothingNamesTheAddressesOfAnswers()
    {
        const standin::Id official = m_service->addOfficial(u"Kolta"_s), chat = m_service->personalChat(m_anna, official);
        const standin::Id question = m_service->write(official, chat, u"Это вы?\n✅ Да: "_s + linkTo(u"yes"_s));
        const standin::Id answer = m_service->write(m_anna, chat, u"Кто спрашивает?"_s, {{"reply_to_id", question}});
        // Pinned and quoted, the question turns up in the pin, the unpin question, the reply
        // banner and the quote. Each may show its first line, "Это вы?", but not the line with the
        // address.
        m_service->call(m_anna, u"POST"_s, u"/chats/%1/pin"_s.arg(chat), {{u"message_id"_s, question}});
        HomeWindow home(*m_service, m_anna);
        open(home, chat, answer);
        ChatScreenItem &screen = screenOf(home);
        QTRY_COMPARE(screen.pins()->shown().label, u"Это вы?"_s);
        screen.pins()->askToUnpin(question);
        QCOMPARE(screen.pins()->questionText(), u"Это вы?"_s);
        screen.composer()->setReplyTo(screen.messages()->find(question));
        QCOMPARE(screen.composer()->banner().preview.label, u"Это вы?"_s);
        const MessagePtr quoting = screen.messages()->find(answer);
        QCOMPARE(QuotedMessage::of(*quoting, screen.messages()->around(*quoting))->preview.label, u"Это вы?"_s);

        Message unsent, quotingUnsent;                      // it has no record of its author
        unsent.userId = m_anna;
        quotingUnsent.replyTo = std::make_shared<const Message>(unsent);
        // The name has to be found through userId and the people around the message. The banner
        // below must find it in the same way.
        QCOMPARE(QuotedMessage::of(quotingUnsent, screen.messages()->around(quotingUnsent))->author, u"Анна"_s);
        screen.composer()->setReplyTo(quotingUnsent.replyTo);
        QCOMPARE(screen.composer()->banner().title, u"В ответ Анна"_s);
    }

    // Or any member could ask in the name of the service.
    void othersHaveNoButtons()
    {
        const standin::Id official = m_service->addOfficial(u"Kolta"_s);
        const standin::Id group = m_service->group(u"Новости"_s, official, {m_anna, m_boris});
        // Has the same form as the official question below and stands in the same group, so only
        // the author can make the difference.
        const standin::Id forged = m_service->write(m_boris, group, u"Выигрыш!\n✅ Забрать: "_s + linkTo(u"yes"_s));
        HomeWindow home(*m_service, m_anna);
        open(home, group, forged);
        QVERIFY(!home.driver().find(u"officialAction0"_s));
        const standin::Id real = m_service->write(official, group, u"Это вы?\n✅ Да: "_s + linkTo(u"yes"_s));
        // Waits for the bubble of the second message, which arrives while the window is open.
        home.driver().item(u"bubble%1"_s.arg(real));
        QVERIFY(home.driver().item(u"officialAction0"_s).isVisible());
    }

    void pictures_data()
    {
        WindowLook::addRows({1100, 720});
    }

    void pictures()
    {
        const standin::Id official = m_service->addOfficial(u"Kolta"_s), questions = m_service->personalChat(m_anna, official);
        const standin::Id question = m_service->write(official, questions, u"Новый вход с компьютера. Это вы?\n✅ Да, это я: %1\n❌ Нет: %2\n"
                                                                               "Подробнее о входах: https://a.example/"_s.arg(linkTo(u"yes"_s), linkTo(u"no"_s)));
        const standin::Id closed = group(u"Совет дачного товарищества «Берёзовая роща» и всех соседних"_s, false);
        write(handleOf(group(u"Соседи"_s, true, {m_anna})));
        write(handleOf(group(u"Кино по пятницам"_s, true)));
        write(m_service->with([&](standin::World &world) { return world.user(m_boris).zid; }));
        const standin::Id last = write(handleOf(closed));
        HomeWindow home(*m_service, m_anna, WindowLook::ofRow());
        const auto picture = [&](const QString &name) {
            pass(700);
            home.driver().picture(u"links-%1-%2"_s.arg(name, QLatin1String(QTest::currentDataTag())));
        };
        open(home, m_chat, last);
        picture(u"cards"_s);
        Navigator &navigator = home.stage.look.navigator;
        screenOf(home).messages()->openChat(questions);
        // Waits until the page with the question covers the chat below, so the picture doesn't
        // catch it on its way.
        QVERIFY(waitUntil([&] { return navigator.coveringIndex() == 0; }));
        home.driver().item(u"bubble%1"_s.arg(question));
        picture(u"question"_s);
        navigator.pop();
        QVERIFY(waitUntil([&] { return navigator.pages()->rowCount() == 0; }));
        const QQuickItem &bubble = home.driver().item(u"bubble%1"_s.arg(last));
        // Several cards share one name here, so the last one is hit by its place: 40 from the left
        // edge of its bubble and 45 above the bottom. The numbers depend on how a bubble is laid
        // out.
        home.driver().clickAt(bubble.mapToScene({40, bubble.height() - 45}));
        home.driver().item(u"joinDialog"_s);
        picture(u"join"_s);
    }
};

QTEST_MAIN(ChatLinksTest)
#include "chat_links_test.moc"

#include "card_window.h"
#include "kit/window/slow_hand.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "screens/profile/card/card_look.h"
#include "service/domains/files.h"
#include "widgets/pages/navigator.h"

using namespace Qt::StringLiterals;

class PersonCardTest : public QObject, CardWindow
{
    Q_OBJECT

    static QString shownOf(const CardLook &look)
    {
        // The order here is the order of the words in the "shown" column of whatShows_data(), so
        // moving an entry breaks the rows. The word "pending" stands for wasAsked.
        const std::pair<bool, QString> parts[] = {
            {!look.avatarUrl.isEmpty(), u"picture"_s}, {look.canWrite, u"write"_s}, {look.canCall, u"call"_s},
            {look.canCallWithVideo, u"video"_s}, {look.canMute, u"mute"_s}, {look.canBeAdded, u"add"_s}, {look.wasAsked, u"pending"_s},
            {!look.birthday.isEmpty(), u"birthday"_s}, {look.canBeRemoved, u"remove"_s}};
        QStringList shown;
        for (const auto &[isShown, name] : parts) {
            if (isShown)
                shown.append(name);
        }
        // A look with nothing to offer gives an empty string, which the row with the unknown
        // relation expects.
        return shown.join(u' ');
    }
    void describeBoris(int photos)
    {
        // The lambda changes the user inside the service's world by reference and hands back the
        // photo records, which are needed outside to build the answer.
        const QJsonArray records = m_service->with([&](standin::World &world) {
            standin::User &boris = world.user(m_boris);
            boris.username = u"boris_l"_s;
            boris.phone = u"+7 916 123-45-67"_s;
            boris.birthDate = u"1990-03-05"_s;
            boris.avatar = world.files->add({"avatar.png", "image/png", standin::badge(2, 280)}, "avatars").path;
            QJsonArray records;
            // Files lie under /media, while the records leave that prefix out: photo 1 is stored
            // as /media/photos/1.png and listed as photos/1.png.
            for (int i = 0; i < photos; ++i) {
                world.files->put(u"/media/photos/%1.png"_s.arg(i), standin::picture(i, 600, 800), "image/png");
                world.files->put(u"/media/photos/small%1.png"_s.arg(i), standin::picture(i, 160, 200), "image/png");
                records << QJsonObject{{"path", u"photos/%1.png"_s.arg(i)}, {"thumbnail", u"photos/small%1.png"_s.arg(i)}};
            }
            return records;
        });
        // With zero photos the service still answers 200 with an empty list, which is how
        // tellsAndCopies() gets a card without the photo strip.
        m_service->on("GET", "/users/*/photos").answer(200, QJsonObject{{"photos", records}});
    }
    void drag(const QPoint &way)                            // and let go at rest
    {
        QWindow *window = m_home->stage.window.get();
        const QPoint start(450, 200);
        QTest::mousePress(window, Qt::LeftButton, {}, start);
        // Multiplying before dividing keeps the steps even and makes the tenth land exactly on
        // start + way: for {440, 0} the pointer moves 44 pixels at a time.
        for (int step = 1; step <= 10; ++step) {
            QTest::mouseMove(window, start + way * step / 10);
            pass(60);
        }
        // The pause brings the pointer's speed down to nothing before the release, so distance
        // decides the outcome and not a flick.
        pass(300);
        QTest::mouseRelease(window, Qt::LeftButton, {}, start + way);
    }

private slots:
    void init() { begin(); }
    void cleanup() { end(); }

    void whatShows_data()
    {
        // An empty relation means that none is known. "given" is a set of words looked up with
        // contains(), so "chat unlisted" counts as having a chat as well.
        QTest::addColumn<QString>("relation");
        QTest::addColumn<QString>("given");
        QTest::addColumn<QString>("shown");
        QTest::newRow("a contact") << "accepted" << "chat" << "picture write call video mute birthday remove";
        QTest::newRow("a contact without a chat") << "accepted" << "" << "picture call video birthday remove";
        // This chat has an id but its mute state stays unset, so writing is offered and muting is
        // not.
        QTest::newRow("a chat without a message yet") << "accepted" << "chat unlisted" << "picture write call video birthday remove";
        QTest::newRow("no word of the relation") << "" << "chat" << "picture write call video mute birthday remove";
        // Compare with the row above: without a known relation, it is the chat that makes removal
        // possible.
        QTest::newRow("nor a chat") << "" << "" << "picture call video birthday";
        // The person in the test has a picture and a birthday in every row, so their absence here
        // comes from the relation alone.
        QTest::newRow("a stranger") << "none" << "chat" << "add";
        QTest::newRow("one who asks") << "pending_in" << "chat" << "add";
        QTest::newRow("one who was asked") << "pending_out" << "chat" << "pending";
        QTest::newRow("an unknown relation") << "frozen" << "chat" << "";
        QTest::newRow("the service itself") << "accepted" << "chat official" << "picture write mute birthday remove";
        QTest::newRow("the user makes no audio calls") << "accepted" << "silent" << "picture video birthday remove";
        QTest::newRow("they take no video") << "accepted" << "blind" << "picture call birthday remove";
    }
    void whatShows()
    {
        QFETCH(QString, relation);
        QFETCH(QString, given);
        Stage stage(u"Item {}"_s);
        // The zid "0000" is what marks the service itself; with it both kinds of call disappear
        // although the relation is accepted.
        const User known{.id = 7, .zid = given.contains("official") ? u"0000"_s : u"1235"_s, .avatar = u"a.png"_s, .birthDate = QDate(1990, 3, 5)};
        CardFacts facts{.fresh = {.id = 7, .videoAllowed = !given.contains("blind")}};
        facts.calls.audioEnabled = !given.contains("silent");
        // Setting false says that the chat is known to be unmuted. Left unset, the state is
        // unknown and the mute button is not shown.
        if (given.contains("chat") && !given.contains("unlisted"))
            facts.isMuted = false;
        // A chat id of 0 stands for no chat; 3 is just some valid id.
        QTEST(shownOf(cardLook({known, given.contains("chat") ? 3 : 0, relation}, facts, stage.look.texts)), "shown");
    }

    void phones_data()
    {
        QTest::addColumn<QString>("phone");
        QTest::addColumn<QString>("shown");
        // Eleven digits with a leading 8 are read as a Russian number and the 8 becomes +7. Ten
        // digits, as in the next row, get +7 put in front.
        QTest::newRow("with 8") << "8 916 123 45 67" << "+7 (916) 123-45-67";
        QTest::newRow("ten digits") << "812 123 45 67" << "+7 (812) 123-45-67";
        // Eleven digits that begin with 1 keep their own grouping. The twelve below do too and
        // only gain the plus.
        QTest::newRow("eleven foreign ones") << "+1 415 555 0100" << "+1 415 555 0100";
        QTest::newRow("twelve") << "44 20 7946 0958" << "+44 20 7946 0958";
    }
    void phones()
    {
        QFETCH(QString, phone);
        QTEST(formatPhoneStr(phone), "shown");
    }

    void looks_data() { WindowLook::addRows({900, 800}); }
    void looks()
    {
        // Photos, sent pictures and a document are all prepared so that the card's optional
        // sections have something to show.
        describeBoris(3);
        for (int i = 0; i < 4; ++i)
            sendPicture(m_boris, i);
        m_service->sendFile(m_boris, m_chat, u"План.pdf"_s, "plan");
        m_service->setOnline(m_boris);
        open(m_chat, WindowLook::ofRow());
        resultOf(m_home->providers.all.nicknames.setNickname(m_boris, u"Боря с дачи"_s));
        openCard();
        // The year is left out: 1990-03-05 reads as the fifth of March. The test waits here
        // because the birthday may arrive after the card has opened.
        QTRY_COMPARE(textOf("birthdayRow", "value"), u"5 марта"_s);
        // A nickname takes the place of the name, and the person's own name moves to a second
        // label.
        QCOMPARE(textOf("personName"), u"Боря с дачи"_s);
        QCOMPARE(textOf("personOwnName"), u"Борис"_s);
        keep("card");
        clickInCard("phoneRow");
        keep("card-phone");
        driver().press(Qt::Key_Escape);
        clickInCard("personPhoto1");
        keep("card-photos");
        driver().press(Qt::Key_Escape);
        scrollTo("sharedSection");
        keep("card-shared");
        // Escape leaves each question unanswered, so the chat and the contact are still there for
        // the next row.
        for (const char *row : {"clearHistoryRow", "deleteChatRow", "removeContactRow", "reportRow"}) {
            clickInCard(row);
            keep(u"card-"_s + row);
            driver().press(Qt::Key_Escape);
        }
    }

    void tellsAndCopies()
    {
        describeBoris(0);
        openCard();
        driver().click("copyUsername");
        // The name is stored without the @ sign, which is added on copying.
        QCOMPARE(m_home->stage.clipboard.content().text, u"@boris_l"_s);
        QVERIFY(!driver().find("personPhotos") && !driver().find("sharedSection"));
        driver().click("phoneRow");
        driver().click("callMobileItem");
        // The spaces and dashes of the stored number are dropped for the link: +7 916 123-45-67
        // becomes tel:+79161234567. The machine's opener keeps a list of what was opened, which
        // can be compared.
        QTRY_COMPARE(m_home->account.machine.opener.opened, QStringList{"tel:+79161234567"});
        QVERIFY(goes("phoneCallMenu"));

        driver().click("muteTile");
        QTRY_COMPARE(textOf("muteTile", "label"), u"Звук вкл."_s);
        driver().click("personMore");
        driver().click("searchChatItem");
        QVERIFY(goes("personCard"));
        // The search belongs to the chat under the card, so the card has to go and the chat's own
        // search has to be open.
        QVERIFY(driver().item("chatScreen").property("search").value<QObject *>()->property("isOpen").toBool());
    }

    void calls_data()
    {
        QTest::addColumn<bool>("hasPhone");
        QTest::addColumn<QStringList>("clicks");
        QTest::addColumn<QString>("kind");
        QTest::newRow("without a number") << false << QStringList{"callTile"} << "audio";
        // When the person has a phone number, the call button first offers a choice, hence the
        // second click. Video goes straight through even with a number.
        QTest::newRow("with one") << true << QStringList{"callTile", "callInProgramItem"} << "audio";
        QTest::newRow("with video") << true << QStringList{"videoTile"} << "video";
    }
    void calls()
    {
        QFETCH(bool, hasPhone);
        QFETCH(QStringList, clicks);
        if (hasPhone)
            describeBoris(0);
        // The refusal keeps a real call from starting. The request is recorded all the same, and
        // the card closes whatever the answer.
        m_service->on("POST", "/calls").answer(503);
        openCard();
        for (const QString &name : clicks)
            driver().click(name);
        QVERIFY(goes("personCard") && waitUntil([&] { return !m_service->requests("POST", "/calls").isEmpty(); }));
        const QJsonObject asked = m_service->requests("POST", "/calls").first().json();
        QCOMPARE(asked["callee_id"].toInteger(), m_boris);
        QTEST(asked["type"].toString(), "kind");
    }

    void protectsTheChat()
    {
        openCard();
        driver().click("personMore");
        driver().click("chatPinItem");
        driver().item("chatPinDialog");
        // The code is typed twice, first to set it and then to repeat it. The pause gives the
        // dialog time to move on to the second entry.
        for (int round = 0; round < 2; ++round) {
            driver().type(u"1357"_s);
            pass(600);
        }
        QVERIFY(goes("chatPinDialog"));
        driver().click("personMore");
        QCOMPARE(textOf("chatPinItem"), u"Снять PIN-код"_s);
    }

    void photosAreTurnedAndThrownOut()
    {
        describeBoris(3);
        openCard();
        clickInCard("personPhoto1");
        // Item names count from 0 and the counter from 1, so personPhoto1 is the second of three.
        QCOMPARE(textOf("photoCounter"), u"2 / 3"_s);
        // The viewer has to ask for the full picture and not just reuse small1.png from the strip.
        QVERIFY(waitUntil([&] { return !m_service->requests("GET", "/media/photos/1.png").isEmpty(); }));
        driver().press(Qt::Key_Right);
        QTRY_COMPARE(textOf("photoCounter"), u"3 / 3"_s);
        // The page turn has to settle before the drag begins, or the drag would meet a moving
        // page.
        pass(500);
        drag({440, 0});
        QTRY_COMPARE(textOf("photoCounter"), u"2 / 3"_s);
        pass(500);
        drag({0, 160});                                     // a fifth of the window
        pass(400);
        // A drag of 160 is too short to throw the photo out, so it returns to its place. The 240
        // below is enough to close the viewer, and the card stays open beneath it.
        QCOMPARE(driver().item("photoContent").y(), 0);
        drag({0, 240});
        QVERIFY(goes("photoViewer"));
        QVERIFY(driver().find("personCard"));
    }

    void picturesAreEnlarged()
    {
        describeBoris(2);
        openCard();
        for (const QPointF &place : {QPointF(450, 400), QPointF(100, 700)}) {       // on it, and beside it
            driver().click("personAvatar");
            driver().item("largeAvatar");
            pass(500);
            driver().picture("card-avatar");
            const SlowHand hand;
            driver().clickAt(place);
            QVERIFY(goes("largeAvatar") && driver().find("personCard"));
        }

        // Holding the answer keeps the photo unloaded, so the wheel can be tried before there is
        // anything to enlarge.
        auto &slow = m_service->on("GET", "/media/photos/0.png").hold();
        clickInCard("personPhoto0");
        const QQuickItem &photo = *driver().item("picturePages").property("currentItem").value<QQuickItem *>();
        const auto zoomAfter = [&](int notches) {
            driver().turnWheel({450, 400}, notches);
            return photo.property("zoom").toReal();
        };
        pass(500);
        QCOMPARE(zoomAfter(3), 1);                          // there is nothing yet
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        slow.release();
        QVERIFY(waitUntil([&] { return photo.property("isReady").toBool(); }));
        // Twenty notches run into the upper limit of 4, and the thirty back below stop at 0.5.
        QCOMPARE(zoomAfter(20), 4);
        const qreal top = photo.property("contentY").toReal();
        // At normal size a drag of 240 closes the viewer. Enlarged, even 300 only moves the view,
        // and the check for 200 leaves room for the part spent on starting the drag.
        drag({0, 300});                                     // moves what is seen of it
        QCOMPARE(driver().item("photoContent").y(), 0);
        QVERIFY(photo.property("contentY").toReal() < top - 200);
        QCOMPARE(zoomAfter(-30), 0.5);
        driver().clickAt({450, 400});
        QVERIFY(goes("photoViewer"));
    }

    void aPictureThatDidNotComeIsNotEnlarged()
    {
        describeBoris(0);
        const auto &refusal = m_service->on("GET", "/media/avatars/*").answer(503);
        openCard();
        // Waiting for the refusal, and a little longer for it to reach the window, matters:
        // checked earlier, the avatar would be absent merely because nothing had come yet.
        QVERIFY(waitUntil([&] { return refusal.count() > 0; }));
        pass(300);
        QVERIFY(!driver().find("personAvatar"));
    }

    void aStrangerIsAsked()
    {
        const standin::Id vera = m_service->addUser(u"Вера"_s);
        open(m_chat);
        engineObject<Navigator>(&m_home->stage.engine)->showPopup(u"SearchPeopleDialog"_s);
        driver().item("peopleSearchField");
        driver().type(u"вера"_s);
        driver().click(u"about%1"_s.arg(vera));
        QCOMPARE(textOf("personPresence"), u"Этот контакт не авторизовал вас"_s);
        pass(400);
        driver().picture("card-stranger");
        // Only the first request is held and refused, so the later click gets the service's usual
        // answer.
        auto &refusal = m_service->on("POST", "/contacts").once().answer(503).hold();
        driver().click("addContactButton");
        QVERIFY(waitUntil([&] { return refusal.waiting() == 1; }));
        driver().click("addContactButton");                 // while it waits
        refusal.release();
        pass(100);
        // The second click came while the first request was waiting and must not send another.
        QCOMPARE(m_service->requests("POST", "/contacts").size(), 1);
        driver().click("addContactButton");
        QCOMPARE(textOf("contactAsked"), u"Запрос отправлен"_s);

        driver().press(Qt::Key_Escape);
        QVERIFY(goes("personCard"));
        driver().click(u"about%1"_s.arg(vera));             // the list of found people doesn't know of it
        // The card opened anew from the same list still has to show the request as sent.
        driver().item("requestPending");
    }

    void followsTheRelation()
    {
        openCard();
        driver().item("callTile");
        // Boris drops Anna on the service's side, with no click in the window. The open card has
        // to swap its call button for the one that adds a contact.
        m_service->call(m_boris, "DELETE", u"/contacts/%1"_s.arg(m_anna));
        driver().item("addContactButton");
        QVERIFY(goes("callTile"));
        driver().click("addContactButton");
        QTRY_VERIFY(!driver().find("addContactButton"));
        // Anna has already asked, so Boris's request in return makes them contacts and the calls
        // come back.
        m_service->call(m_boris, "POST", u"/contacts"_s, {{"user_id", m_anna}});
        driver().item("callTile");
        m_service->call(m_boris, "DELETE", u"/contacts/%1"_s.arg(m_anna));
        driver().item("addContactButton");                  // they may be asked again
    }

    void whoHasDeclinedCanBeAskedAgain()                    // nobody tells the chat of it
    {
        m_service->call(m_anna, "DELETE", u"/contacts/%1"_s.arg(m_boris));
        m_service->call(m_anna, "POST", u"/contacts"_s, {{"user_id", m_boris}});
        open(m_chat, {{900, 800}});
        // The list must hold "pending_out" before the rejection; otherwise it might read the newer
        // state and the test would prove nothing.
        QTRY_COMPARE(m_home->list().getChat(m_chat)->contactStatus, u"pending_out"_s);
        const qint64 request = m_service->call(m_boris, "GET", u"/contact-requests/incoming"_s).array().last()["id"].toInteger();
        m_service->call(m_boris, "POST", u"/contact-requests/%1/reject"_s.arg(request));
        // The list may still say "pending_out" here, so the card has to learn the relation afresh
        // to offer the button.
        openCard();
        driver().item("addContactButton");
    }

    void blocksBeforeItReadsTheChats()
    {
        openCard();
        auto &slow = m_service->on("POST", "/contacts/*/block").once().hold();
        // Reads of the chats made while the card was opening would spoil the check below, so they
        // are dropped from the record.
        m_service->forgetRequests();
        clickInCard("blockRow");
        QVERIFY(goes("personCard"));
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        // A list read before the block is done would still show the chat as not blocked, so the
        // read has to wait for the answer.
        QVERIFY(m_service->requests("GET", "/chats").isEmpty());
        slow.release();
        // The chat is looked up anew on each try and tested for null, as the list may lack it
        // while it is being read again.
        QVERIFY(waitUntil([&] { return m_home->list().getChat(m_chat) && m_home->list().getChat(m_chat)->isBlocked; }));

        m_home->openChat(m_chat);
        openCard();
        QCOMPARE(textOf("blockRow", "label"), u"Разблокировать"_s);
        m_service->on("POST", "/contacts/*/unblock").once().answer(503);
        clickInCard("blockRow");
        QTRY_COMPARE(toast(), u"Не удалось разблокировать"_s);
    }

    void aReportIsSentOnlyWhenItIsTaken()
    {
        openCard();
        m_service->on("POST", "/users/*/report").once().answer(503);
        // The refusal holds once, so the first round ends in the failure message and the second in
        // success.
        for (const QString &told : {u"Не удалось отправить жалобу"_s, u"Жалоба отправлена"_s}) {
            clickInCard("reportRow");
            driver().click("abuseReason");
            QTRY_COMPARE(toast(), told);
            pass(3000);
        }
        QCOMPARE(m_service->requests("POST", "/users/*/report").last().json()["reason"].toString(), u"abuse"_s);
        QVERIFY(driver().find("personCard"));
    }

    void clearsForBothOnlyAfterTheQuestion()
    {
        openCard();
        for (const char *answer : {"cancelButton", "confirmButton"}) {
            // In the second round this also proves that cancelling cleared nothing.
            QVERIFY(m_home->list().getChat(m_chat)->lastMessage);
            clickInCard("clearHistoryRow");
            driver().click("clearHistoryForAll");
            driver().click(answer);
            QVERIFY(goes("clearForBothDialog"));
        }
        QVERIFY(goes("personCard"));
        // Asking as Boris shows that his side was cleared too, not just the list in this window.
        QVERIFY(waitUntil([&] { return !m_service->call(m_boris, "GET", u"/chats/%1/messages"_s.arg(m_chat)).body.contains("Привет"); }));
    }

    void deletesTheChat()
    {
        openCard();
        m_service->on("DELETE", "/chats/*").once().answer(503);
        clickInCard("deleteChatRow");
        driver().click("deleteChatForBoth");
        QTRY_COMPARE(toast(), u"Не удалось удалить у обоих"_s);
        // The card closes even though the deletion failed, so it is opened again below to try the
        // other choice.
        QVERIFY(goes("personCard"));
        pass(3000);

        openCard();
        clickInCard("deleteChatRow");
        driver().click("deleteChatForMe");
        // Deleting for oneself closes the chat along with the card, as there is nothing left to
        // show under it.
        QVERIFY(goes("personCard") && goes("chatScreen"));
        QVERIFY(!m_home->list().getChat(m_chat));
    }

    void removesTheContact()
    {
        openCard();
        clickInCard("removeContactRow");
        driver().click("confirmButton");
        QVERIFY(goes("personCard"));
        // The request is sent once the question is confirmed, and exactly once.
        QVERIFY(waitUntil([&] { return m_service->requests("DELETE", u"/contacts/%1"_s.arg(m_boris)).size() == 1; }));
    }
};

// The class with Q_OBJECT is defined in a .cpp file, so its generated code has to be included here
// for the program to link.
QTEST_MAIN(PersonCardTest)
#include "person_card_test.moc"

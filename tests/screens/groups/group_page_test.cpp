/*
 * Tests the page of a group and the dialogs around it in Anna's window, with Boris and Vera as
 * members. init() makes the group anew for each test; a test then opens the page, acts through the
 * helpers of group_page, and compares the window with the requests that the service has recorded.
 * Changes by others are made with direct calls to the service, which aren't recorded. Rules and
 * held events set the order in which answers and news arrive, since much of what is checked
 * depends on who comes first.
 */
#include "group_page_driver.h"

#include "kit/window/gallery.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "screens/home/annas_window.h"
#include "screens/media/editor/photo_view.h"
#include "service/samples/picture.h"
#include "service/world/world.h"
#include "widgets/engine/visible_part.h"

using namespace Qt::StringLiterals;
using namespace group_page;

// Anna's group, with Boris and Vera.
class GroupPageTest : public QObject, AnnasWindow
{
    Q_OBJECT

    standin::Id m_vera = 0, m_group = 0;

    void openPage()
    {
        // The inherited open() goes to the chat, and the one of the namespace from there to the
        // page. The latter needs its full name, because a member of the same name hides it.
        open(m_group);
        group_page::open(driver());
    }
    // arg() fills the lowest number that is left, so %1 becomes the group, and a caller can add
    // another arg() for %2.
    QString path(const char *pattern) const { return QString::fromLatin1(pattern).arg(m_group); }
    QString text(const char *name, const char *property = "text") { return shown(driver(), QLatin1String(name), property); }
    // Needs at least one such request: constLast() must not be called on an empty list.
    QJsonObject lastSent(const char *method, const char *pattern) { return m_service->requests(method, pattern).constLast().json(); }
    // Refuses a single request, so that the same action goes through when it is tried again. Some
    // toasts quote the message, others have words of their own.
    void refuse(const char *method, const char *pattern) { m_service->on(method, pattern).once().answer(403, QJsonObject{{"message", "Нельзя"}}); }
    standin::Id contact(const QString &name)
    {
        const standin::Id person = m_service->addUser(name);
        m_service->makeContacts(m_anna, person);
        return person;
    }
    // Takes the last of the pending requests as the one just made, so it has to be called for one
    // person at a time.
    qint64 askToJoin(const QString &name)                   // answers the request
    {
        m_service->call(m_service->addUser(name), "POST", path("/groups/%1/request-join"));
        return m_service->call(m_anna, "GET", path("/groups/%1/join-requests?status=pending")).array().last()["id"].toInteger();
    }
    // Opens a window without going into the group of init(), since these tests begin at the list
    // of chats.
    void startCreating()
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna);
        m_home->openAndLoad();
        driver().click("plusButton");
        driver().click("createGroupItem");
        driver().placeOf("newGroupName");
    }
    // Goes in ten even steps with pauses between them, so that the window sees a movement and not
    // a jump: a way of 50 pixels becomes ten moves of 5.
    void drag(QPointF from, QPointF way)                    // and let go
    {
        constexpr int steps = 10;
        QWindow *window = m_home->stage.window.get();
        QTest::mousePress(window, Qt::LeftButton, {}, from.toPoint());
        for (int step = 1; step <= steps; ++step) {
            QTest::mouseMove(window, (from + way * step / steps).toPoint(), 40);
            pass(40);
        }
        QTest::mouseRelease(window, Qt::LeftButton, {}, (from + way).toPoint());
    }
    // A little less than half the width of the window, which is enough to send a page away.
    void swipeFrom(QPointF from) { drag(from, {m_home->stage.window->width() * 0.48, 0}); }
    QPointF leftOf(const char *name)
    {
        // placeOf() comes first because it may scroll; the left edge is read afterwards, when the
        // item has its final place.
        const qreal y = driver().placeOf(name).y();
        return {driver().item(name).mapToScene({30, 0}).x(), y};
    }
    void cutPicture()
    {
        // A check that fails in a helper leaves the helper alone: the failure is noted, but the
        // test that called it goes on.
        QTRY_VERIFY(static_cast<PhotoView &>(driver().item("photoView")).hasPhoto());
        driver().click("finishCrop");
        QVERIFY(isGone(driver(), "circleCropDialog"));
    }

private slots:
    void init()
    {
        begin();
        // Vera is a member without being one of Anna's contacts, unlike Boris.
        m_vera = m_service->addUser(u"Вера"_s);
        m_service->makeContacts(m_anna, m_boris);
        m_group = m_service->group(u"Поход"_s, m_anna, {m_boris, m_vera});
    }
    void cleanup() { end(); }

    void looks()
    {
        // A long name and, further down, a long title with an emoji, to see in the pictures how
        // the page copes with them.
        const standin::Id gleb = m_service->addUser(u"Глеб Константинопольский-Задунайский"_s), dina = m_service->addUser(u"Дина"_s);
        m_service->call(m_anna, "POST", path("/chats/%1/members"), {{"user_ids", QJsonArray{gleb, dina}}});
        m_service->call(m_anna, "PUT", u"/contacts/%1/nickname"_s.arg(m_boris), {{"nickname", "Боря 🏕"}});
        m_service->setOnline(m_boris);
        m_service->setFreeStorage(m_group, 0);
        // Sets by hand a mixture that no single action gives: Gleb is both an administrator and
        // silenced, and Vera is blocked. It is done before the window loads.
        m_service->with([&](standin::World &world) {
            standin::Chat &chat = world.chat(m_group);
            chat.name = u"Поход на дальние озёра 🏕 и обратно"_s;
            chat.description = u"Идём на озёра в мае. Палатки, котелок и карта — у Бориса."_s;
            chat.member(gleb)->isAdmin = chat.member(gleb)->isSilenced = chat.member(m_vera)->isBlocked = true;
        });
        const standin::Id lev = contact(u"Лев"_s);
        contact(u"Лёля"_s);
        askToJoin(u"Леонид"_s);
        askToJoin(u"Мария"_s);
        openPage();
        Stage &stage = m_home->stage;
        QTRY_COMPARE(text("groupOnline"), u"1 в сети"_s);
        driver().item("groupStorageBlocks");
        QCOMPARE(member(driver(), m_boris).name, u"Боря 🏕"_s);
        keepEveryLook(stage, u"group-page"_s);
        keepEveryLook(stage, u"group-menu"_s, [this] { driver().click("moreOfGroup"); });
        // The menu has to be opened once more here, after its pictures have been kept.
        driver().click("moreOfGroup");
        QTRY_COMPARE(text("requestsItem"), u"Заявки на вступление · 2"_s);
        driver().click("requestsItem");
        driver().placeOf("requestList");
        keepEveryLook(stage, u"group-requests"_s);
        driver().press(Qt::Key_Escape);
        QVERIFY(isGone(driver(), "joinRequestsScreen"));
        driver().click("addToGroup");
        driver().click(named("candidate", lev));
        driver().click("memberSearch");
        driver().type(u"ле"_s);
        QTRY_COMPARE(text("memberCandidates", "count"), u"2"_s);
        keepEveryLook(stage, u"group-add"_s);
        driver().press(Qt::Key_Escape);
        QVERIFY(isGone(driver(), "addMembersScreen"));
        choose(driver(), "groupType");
        keepEveryLook(stage, u"group-types"_s);
        driver().click("groupTypesUnderstood");
        QVERIFY(isGone(driver(), "groupTypesDialog"));
        choose(driver(), "editGroup");
        keepEveryLook(stage, u"group-edit"_s);
        scrollTo(driver(), "membersCaption");
        driver().picture(u"group-members"_s);
        choose(driver(), named("member", m_boris));
        // The list calls him by Anna's nickname for him, while his sheet also tells the name he
        // goes by himself.
        QTRY_COMPARE(text("memberOwnName"), u"Борис"_s);
        keepEveryLook(stage, u"group-member"_s);
        choose(driver(), "removeMember");
        keepEveryLook(stage, u"group-question"_s);
    }

    void moderationIsSentAndShown_data()
    {
        QTest::addColumn<QByteArray>("row");
        QTest::addColumn<QByteArray>("method");
        QTest::addColumn<QByteArray>("pattern");
        QTest::addColumn<QStringList>("toasts");            // refused, done, undone
        // One word serves as the tag of the row and as the name of the item to press. The row is
        // returned so that its toasts can be appended.
        const auto row = [](const char *name, const char *method, const char *pattern) -> QTestData & {
            return QTest::newRow(name) << QByteArray(name) << QByteArray(method) << QByteArray(pattern);
        };
        row("promoteMember", "PUT", "/chats/*/members/*/role") << QStringList{"Ошибка: Нельзя", "Борис назначен админом", "Борис больше не админ"};
        row("memberHistory", "PUT", "/chats/*/members/*/history") << QStringList{"Ошибка: Нельзя", "Старая переписка скрыта", "Переписка открыта"};
        row("blockMember", "POST", "/groups/*/members/*/block") << QStringList{"Ошибка: Нельзя", "Заблокирован и исключён", "Разблокирован"};
    }
    void moderationIsSentAndShown()
    {
        QFETCH(QByteArray, row);
        QFETCH(QByteArray, method);
        QFETCH(QByteArray, pattern);
        QFETCH(QStringList, toasts);
        m_service->events("chat.updated").hold();           // the page asks by itself
        openPage();
        const auto state = [this] {
            const MemberLook boris = member(driver(), m_boris);
            // The three flags are compared together, so a change of the wrong one is noticed at
            // the end of a round.
            return std::tuple(boris.isAdmin, boris.seesHistory, boris.isBlocked);
        };
        const auto before = state();
        refuse(method, pattern);
        // Turn 0 is refused and leaves the state as before, turn 1 changes it, and turn 2 brings
        // it back; hence it equals the first state except at turn 1.
        for (int turn = 0; turn < 3; ++turn) {
            moderate(driver(), m_boris, row);
            QTRY_COMPARE(toast(), toasts[turn]);
            QTRY_COMPARE(state() == before, turn != 1);
        }
    }

    void whoIsGoneFromTheGroupWasBlocked()                   // a service may exclude them, too
    {
        openPage();
        // The answer is an error, and yet the toast tells of success: by the time it arrives Boris
        // is out of the group, and that is what decides.
        auto &lost = m_service->on("POST", "/groups/*/members/*/block").once().answer(500).hold();
        moderate(driver(), m_boris, "blockMember");
        QTRY_COMPARE(lost.waiting(), 1);
        m_service->call(m_anna, "DELETE", path("/chats/%1/members/%2").arg(m_boris));
        lost.release();
        QTRY_COMPARE(toast(), u"Заблокирован и исключён"_s);
    }

    void aRefusalIsToldAndChangesNothing()
    {
        openPage();
        const auto isTold = [this] {
            const bool isSaid = waitUntil([this] { return toast() == u"Не получилось. Всё осталось как было"_s; });
            // The toasts here have the same words, so each is sent away; otherwise the next wait
            // would be content with the old one.
            m_home->stage.look.toast.dismiss();
            return isSaid;
        };
        // A copy, so that it keeps the members of now, whatever happens to the chat in the list.
        const Chat before = *m_home->list().getChat(m_group);

        refuse("POST", "/chats/*/members/*/mute");
        moderate(driver(), m_boris, "muteMember");
        QVERIFY(isTold());
        refuse("DELETE", "/chats/*/members/*");
        moderate(driver(), m_boris, "removeMember");
        choose(driver(), "confirmButton");
        QVERIFY(isTold());
        refuse("PUT", "/chats/*/group");
        choose(driver(), "changeGroupType");
        QVERIFY(isTold());
        refuse("DELETE", "/chats/*");
        choose(driver(), "deleteGroup");
        choose(driver(), "confirmButton");
        QVERIFY(isTold());
        QCOMPARE(text("groupType", "value"), u"Приватная"_s);

        auto &late = m_service->on("POST", "/chats/*/leave").answer(500).hold();        // also when the page has gone
        choose(driver(), "leaveGroup");
        choose(driver(), "confirmButton");
        driver().click("backButton");
        QVERIFY(isGone(driver(), "groupInfoScreen"));
        // The page has gone while the request still waits, so the refusal reaches a window without
        // it and has to be told all the same.
        QTRY_COMPARE(late.waiting(), 1);
        late.release();
        QVERIFY(isTold());
        QVERIFY(m_home->list().getChat(m_group)->members == before.members);
    }

    void whomAnotherHasSilencedMeanwhileStaysSilent()
    {
        openPage();
        // The sheet is open before the other change arrives. Its row was meant to silence, so
        // pressing it now must not turn into the opposite.
        choose(driver(), named("member", m_boris));
        driver().item("muteMember");
        m_service->call(m_anna, "POST", path("/chats/%1/members/%2/mute").arg(m_boris));
        QTRY_VERIFY(member(driver(), m_boris).isMuted);
        choose(driver(), "muteMember");
        pass(400);
        // The direct call isn't among the recorded requests, so an empty list means that the
        // window itself has sent nothing.
        QVERIFY(m_service->requests("POST", "/chats/*/members/*/mute").isEmpty());

        m_service->events("chat.member.muted").hold();      // nor does asking twice undo it
        // With the news and the answer both held, the page can't know yet that Vera is silenced;
        // the second press has to be recognized by the request under way.
        auto &slow = m_service->on("POST", "/chats/*/members/*/mute").hold();
        moderate(driver(), m_vera, "muteMember");
        moderate(driver(), m_vera, "muteMember");
        pass(400);
        QCOMPARE(slow.count(), 1);
    }

    void isEdited()
    {
        openPage();
        driver().click("groupDescription");
        driver().type(u" В мае"_s);
        // Return starts a new line in the description and doesn't save: " В мае", Return and "на
        // озёра " become two lines, and the outer spaces go when it is saved.
        driver().press(Qt::Key_Return);
        driver().type(u"на озёра "_s);
        driver().click("groupNameField");
        driver().press(Qt::Key_End);
        driver().type(u" 🏕 "_s);
        refuse("PUT", "/chats/*/group");
        driver().click("saveGroup");
        QTRY_COMPARE(toast(), u"Failed to save changes"_s);
        // After the refusal the field still has its last space, just as it was typed; the name
        // that is shown after saving has none.
        QCOMPARE(text("groupNameField"), u"Поход 🏕 "_s);
        driver().click("saveGroup");
        QTRY_COMPARE(text("groupName", "shownText"), u"Поход 🏕"_s);
        QCOMPARE(text("groupDescription", "value"), u"В мае\nна озёра"_s);

        choose(driver(), "changeGroupType");
        QTRY_COMPARE(text("groupType", "value"), u"Открытая"_s);
        // Changing the type sends this one field, without the name or the description.
        QCOMPARE(lastSent("PUT", "/chats/*/group"), QJsonObject({{"is_public", true}}));
        choose(driver(), "copyGroupLink");
        QVERIFY(m_home->stage.clipboard.text().endsWith(u'/' + m_home->list().getChat(m_group)->zid));

        const QString photo = m_home->account.home.filePath("hills.png");
        QImage::fromData(standin::picture(4, 400, 300)).save(photo);
        // Has to be in place before the press that opens the file dialog.
        m_home->account.machine.dialogs.answers << QStringList{photo};
        choose(driver(), "groupPicture");
        cutPicture();
        QVERIFY(isGone(driver(), "cameraBadge"));
        // While the badge is there, this item asks for a new picture; once it has gone, the same
        // press shows the picture.
        choose(driver(), "groupPicture");
        driver().item("pictureViewer");
    }

    void savesOnlyWhatWasChanged()
    {
        openPage();
        driver().click("groupDescription");
        // The form was opened with the old name. Were it sent along, saving the description would
        // undo the other administrator's change.
        m_service->call(m_anna, "PUT", path("/chats/%1/group"), {{"name", "Озёра"}});       // as another administrator does
        driver().type(u"В мае"_s);
        driver().click("saveGroup");
        QTRY_COMPARE(text("groupDescription", "value"), u"В мае"_s);
        QCOMPARE(lastSent("PUT", "/chats/*/group"), QJsonObject({{"description", "В мае"}}));
    }

    void storageThatIsMadeFreeIsShown()
    {
        const standin::Id message = m_service->write(m_boris, m_group, u"Карта"_s);
        m_service->setFreeStorage(m_group, 0);
        openPage();
        driver().item("groupStorageBlocks");
        // Each new amount is followed by a deletion, first of a message and then of the whole
        // chat, after which the text has to follow. With 5'000'000'000 free it begins with 0 Б,
        // with 1'000'000'000 it doesn't.
        m_service->setFreeStorage(m_group, 5'000'000'000);
        m_service->call(m_boris, "DELETE", u"/messages/%1?for_all=1"_s.arg(message));
        QTRY_VERIFY(text("groupStorageText").startsWith(u"0 Б"_s));

        m_service->setFreeStorage(m_group, 1'000'000'000);
        m_service->call(m_anna, "POST", path("/chats/%1/clear?for_all=1"));
        QTRY_VERIFY(!text("groupStorageText").startsWith(u"0 Б"_s));
    }

    void closesWithTheGroup_data()
    {
        QTest::addColumn<QString>("way");
        // The first two ways are also the names of the rows to press; "elsewhere" isn't, and has a
        // branch of its own.
        for (const char *way : {"leaveGroup", "deleteGroup", "elsewhere"})
            QTest::newRow(way) << way;
    }
    void closesWithTheGroup()
    {
        QFETCH(QString, way);
        openPage();
        if (way == u"elsewhere") {
            // Puts another page on top, so that the loss of the group has to close a whole pile
            // and not just the page that is seen.
            driver().click("addToGroup");
            driver().item("addMembersScreen");
            m_service->call(m_anna, "DELETE", path("/chats/%1"));
        } else {
            choose(driver(), way);
            // The question is cancelled first, and the group has to be there still; the confirmed
            // round follows after that.
            choose(driver(), "cancelButton");
            QVERIFY(isGone(driver(), "groupQuestion") && m_home->list().getChat(m_group));
            choose(driver(), way);
            choose(driver(), "confirmButton");
        }
        for (const char *gone : {"addMembersScreen", "groupInfoScreen", "chatScreen"})
            QVERIFY2(isGone(driver(), gone), gone);
        // Told when somebody else has deleted the group. Whoever leaves or deletes it in this
        // window gets no toast.
        QCOMPARE(toast(), way == u"elsewhere" ? u"Группа «Поход» удалена"_s : QString());
        QVERIFY(!m_home->rowOf(m_group));
    }

    void whoWritesInAGroupIsToldOfItsEnd()
    {
        // Opens the chat alone, without the page, so the news has to close it from there too.
        open(m_group);
        m_service->call(m_anna, "DELETE", path("/chats/%1"));
        QTRY_COMPARE(toast(), u"Группа «Поход» удалена"_s);
        QVERIFY(isGone(driver(), "chatScreen"));
    }

    void whoWritesToAMemberGoesOnWhenTheGroupIsLost_data()
    {
        QTest::addColumn<bool>("isLocked");
        QTest::newRow("in sight") << false;
        QTest::newRow("while the program is locked") << true;
    }
    void whoWritesToAMemberGoesOnWhenTheGroupIsLost()
    {
        QFETCH(bool, isLocked);
        openPage();
        moderate(driver(), m_vera, "writeToMember");
        QTRY_COMPARE(text("chatTitleText"), u"Вера"_s);
        // No active chat counts as the group here, so the wait goes on until a different chat is
        // really the active one.
        QTRY_VERIFY(m_home->account.chats().session().activeChatId.value_or(m_group) != m_group);
        if (isLocked) {
            resultOf(m_home->security.setPin(u"0000"_s));
            m_home->security.lock();
        }
        m_service->call(m_anna, "DELETE", path("/chats/%1"));
        const StagedList &pages = *m_home->stage.look.navigator.pages();
        QTRY_COMPARE(pages.rowCount(), 1);
        // The number is checked again after a pause: a second, late removal would take Vera's chat
        // along, and the first look couldn't see that.
        pass(500);
        QCOMPARE(pages.rowCount(), 1);
        QCOMPARE(text("chatTitleText"), u"Вера"_s);
    }

    void pagesAreSwipedAwayOneByOne()
    {
        const standin::Id lev = contact(u"Лев"_s);
        const qint64 request = askToJoin(u"Дина"_s);
        openPage();
        for (const auto &[opener, row] : {std::pair("addToGroup", named("candidate", lev)), std::pair("requestsRow", named("request", request))}) {
            choose(driver(), opener);
            // The swipe starts on a row of the upper page. The page of the group, at index 0, has
            // to stay where it is.
            swipeFrom(leftOf(qPrintable(row)));
            QVERIFY(isGone(driver(), qPrintable(row)));
            QCOMPARE(m_home->stage.look.navigator.topIndex(), 0);
        }
        swipeFrom(leftOf("muteGroup"));
        pass(50);
        // A new page arrives while the old one is still sliding out. The slide has to be called
        // off, or the group's page would be left beside its place; its offset is compared with 0
        // below.
        m_home->stage.look.navigator.push(u"JoinRequestsScreen"_s, {{u"groupId"_s, m_group}});      // before it is out of sight
        pass(1000);
        driver().press(Qt::Key_Escape);
        QVERIFY(isGone(driver(), "joinRequestsScreen"));
        QCOMPARE(text("groupInfoScreen", "offset"), u"0"_s);
        swipeFrom(leftOf("muteGroup"));
        QVERIFY(isGone(driver(), "groupInfoScreen"));
        // The swipe began on the row that mutes the group, and must not have pressed it.
        QVERIFY(driver().find("chatScreen") && !m_home->list().getChat(m_group)->isMuted);
    }

    void otherDragsLeaveThePageInPlace_data()
    {
        QTest::addColumn<QString>("opener");
        QTest::addColumn<QString>("dragged");
        QTest::newRow("selecting text") << "editGroup" << "groupNameField";
        QTest::newRow("a dialog over it") << "leaveGroup" << "groupQuestionText";
        QTest::newRow("moving the window") << "" << "";
    }
    void otherDragsLeaveThePageInPlace()
    {
        QFETCH(QString, opener);
        QFETCH(QString, dragged);
        openPage();
        if (!opener.isEmpty())
            choose(driver(), opener);
        // Without an item the drag begins near the top edge, where it moves the window and not the
        // page.
        swipeFrom(dragged.isEmpty() ? QPointF(60, 16) : leftOf(qPrintable(dragged)));
        QCOMPARE(text("groupInfoScreen", "offset"), u"0"_s);
    }

    void aHeldEnterOnCancelDeletesNothing()
    {
        openPage();
        choose(driver(), "deleteGroup");
        driver().item("cancelButton").forceActiveFocus();
        QWindow *window = m_home->stage.window.get();
        QTest::keyPress(window, Qt::Key_Return);
        // The last argument marks the press as the repetition of a held key. After the first press
        // the question may be gone and the focus elsewhere, and the repetition must not lead to a
        // deletion from there.
        QTest::simulateEvent(window, true, Qt::Key_Return, {}, {}, true);
        QTest::keyRelease(window, Qt::Key_Return);
        pass(400);
        QVERIFY(m_service->requests("DELETE", "/chats/*").isEmpty());
    }

    void aPinProtectsThePageToo()
    {
        openPage();
        driver().click("moreOfGroup");
        driver().click("groupPinItem");
        // The four digits are typed twice in one go, first to set the PIN and then to repeat it.
        driver().type("12341234");
        QVERIFY(isGone(driver(), "chatPinDialog"));
        driver().click("moreOfGroup");
        QTRY_COMPARE(text("groupPinItem"), u"Снять PIN-код"_s);
        driver().click("groupPinItem");
        QTRY_COMPARE(text("pinTitle"), u"Введите PIN чата"_s);

        resultOf(m_home->security.setPin(u"0000"_s));
        // Locks the program while the question for the PIN lies over the page; both have to go,
        // and the chat has to be locked afterwards.
        m_home->security.lock();
        QVERIFY(isGone(driver(), "groupInfoScreen") && isGone(driver(), "chatPinDialog"));
        QVERIFY(m_home->security.isChatLocked(m_group));
    }

    void leadsToItsGamesAndMembers()
    {
        openPage();
        choose(driver(), "groupGames");
        QCOMPARE(driver().item("gamesSheet").property("chatId").toLongLong(), m_group);
        driver().press(Qt::Key_Escape);
        moderate(driver(), m_anna, "memberProfile");
        driver().item("personCard");
        driver().press(Qt::Key_Escape);
        moderate(driver(), m_vera, "writeToMember");
        QTRY_COMPARE(text("chatTitleText"), u"Вера"_s);
        // Goes back from Vera's chat to the page of the group, where the next member can be
        // chosen.
        m_home->stage.look.navigator.pop();
        moderate(driver(), m_boris, "callMember");
        QTRY_COMPARE(m_service->requests("POST", "/calls").size(), 1);
    }

    void leadsBackIntoItsChat()
    {
        const standin::Id photo = m_service->sendFile(m_boris, m_group, u"hills.png"_s, standin::picture(1, 200, 150));
        // Forty later messages push the photo far up, so the way back to it has to move the
        // conversation.
        for (int i = 0; i < 40; ++i)
            m_service->write(m_boris, m_group, u"потом %1"_s.arg(i));
        openPage();
        choose(driver(), "sharedMediaRow");
        driver().click("sharedMedium0");
        driver().click("mediumToChat");
        QVERIFY(isGone(driver(), "sharedMediaPage") && isGone(driver(), "groupInfoScreen"));
        const QString bubble = named("bubble", photo);
        // A bubble can exist outside of what is seen, so a part of it must be visible too.
        QTRY_VERIFY(driver().find(bubble) && !visiblePart(*driver().find(bubble)).isEmpty());

        group_page::open(driver());
        driver().click("searchGroup");
        QTRY_VERIFY(driver().item("chatSearchField").hasActiveFocus());
    }

    void peopleAreAddedInTheOrderOfTheirChoosing()
    {
        const standin::Id lev = contact(u"Лев"_s), dina = contact(u"Дина"_s), stranger = m_service->addUser(u"Левон"_s);
        m_service->call(m_anna, "PUT", u"/contacts/%1/nickname"_s.arg(dina), {{"nickname", "Соседка"}});
        openPage();
        // Leaves a result of somebody else's search behind, which the new page must not take for
        // its own.
        resultOf(m_home->providers.all.contacts.searchGlobal(u"Левон"_s));      // as another search has left it
        driver().click("addToGroup");
        driver().placeOf(named("candidate", dina));
        QVERIFY(!driver().find(named("candidate", m_boris)) && !driver().item("addChosen").isEnabled());
        const auto search = [this](const QString &text) {
            driver().click("memberSearch");
            // Selects the old text, so that what is typed replaces it.
            driver().press(Qt::Key_A, Qt::ControlModifier);
            driver().type(text);
        };
        const auto listed = [this] { return driver().item("memberCandidates").property("count").toInt(); };

        driver().click(named("candidate", lev));
        search(u"сосед"_s);
        QCOMPARE(listed(), 1);
        driver().press(Qt::Key_Down);
        driver().press(Qt::Key_Space);
        m_service->forgetRequests();
        search(u" ЛЕВ"_s);
        // One millisecond short of half a second: until then the typing must not have asked the
        // service. The question then goes out once, without the space before it.
        pass(499);
        QVERIFY(m_service->requests("GET", "/users/search").isEmpty());
        driver().click(named("candidate", stranger));
        QCOMPARE(m_service->requests("GET", "/users/search").size(), 1);
        QCOMPARE(m_service->requests("GET", "/users/search").first().value("q"), u"ЛЕВ"_s);
        QCOMPARE(listed(), 2);                              // Lev among the contacts alone
        driver().click(named("candidate", lev));
        // Choosing Lev off and on again moves him from the first place to the last, so the order
        // is Dina, the stranger, Lev.
        driver().click(named("candidate", lev));

        refuse("POST", "/chats/*/members");
        driver().click("addChosen");
        QTRY_VERIFY(!toast().isEmpty());
        // A refusal keeps the page and the three who were chosen, so that the same button can send
        // them again.
        QCOMPARE(text("chosenCount"), u"3 выбрано"_s);
        driver().click("addChosen");
        QVERIFY(isGone(driver(), "addMembersScreen"));
        QCOMPARE(lastSent("POST", "/chats/*/members")["user_ids"].toArray(), QJsonArray({dina, stranger, lev}));
        // Three members and the three new ones make six.
        QTRY_COMPARE(text("membersCaption"), u"УЧАСТНИКИ · 6"_s);
        QTRY_VERIFY(m_home->providers.all.contacts.searchResults().isEmpty());
    }

    void requestsAreDecidedSideBySide()
    {
        const qint64 first = askToJoin(u"Лев"_s), second = askToJoin(u"Дина"_s), third = askToJoin(u"Глеб"_s);
        openPage();
        refuse("GET", "/groups/*/join-requests");
        choose(driver(), "requestsRow");
        QTRY_COMPARE(text("requestsError"), u"Ошибка: Нельзя"_s);
        driver().click("retryRequests");
        refuse("POST", "/groups/*/join-requests/*");
        driver().click(named("reject", second));
        QTRY_COMPARE(toast(), u"Ошибка: Нельзя"_s);

        auto &slow = m_service->on("POST", "/groups/*/join-requests/*").hold();
        driver().click(named("reject", third));
        // The second click falls while the first is under way and must not send another request.
        driver().click(named("reject", third));
        QTRY_COMPARE(slow.waiting(), 1);
        driver().click(named("approve", first));
        const auto pending = [this] { return m_home->list().getChat(m_group)->pendingJoinRequests; };
        QTRY_COMPARE(pending(), 1);                         // the news of the new member is quicker than both answers
        QCOMPARE(slow.waiting(), 2);
        slow.release();
        QTRY_VERIFY(!driver().find(named("request", first)) && !driver().find(named("request", third)));
        QVERIFY(driver().find(named("request", second)));
        // The count went from 3 to 1 before the answers came. They must not take the same two off
        // a second time.
        QCOMPARE(pending(), 1);

        slow.remove();
        // The toast is sent away so that the next comparison can't meet an older one with the same
        // words.
        m_home->stage.look.toast.dismiss();                 // it tells of whichever answer came last
        driver().click(named("reject", second));
        QTRY_COMPARE(toast(), u"Заявка отклонена"_s);
        QCOMPARE(pending(), 0);
    }

    void requestsThatAnotherHasRefusedCountNoMore()
    {
        // Decides in Anna's name but past her window, as from another device.
        const auto refuseElsewhere = [this](qint64 request) {
            m_service->call(m_anna, "POST", path("/groups/%1/join-requests/%2").arg(request), {{"action", "reject"}});
        };
        const auto pending = [this] { return m_home->list().getChat(m_group)->pendingJoinRequests; };
        const qint64 first = askToJoin(u"Лев"_s), second = askToJoin(u"Дина"_s);
        openPage();
        driver().item("requestsRow");
        pass(500);
        refuseElsewhere(first);
        // Opening the list asks for the requests anew, and with that the count goes from 2 to 1.
        choose(driver(), "requestsRow");
        driver().item(named("request", second));
        QTRY_COMPARE(pending(), 1);
        refuseElsewhere(second);
        // The row is still there although the request has been refused elsewhere. The answer has
        // to remove it and bring the count to 0.
        driver().click(named("approve", second));
        QTRY_COMPARE(toast(), u"Заявку уже рассмотрели"_s);
        QTRY_VERIFY(!driver().find(named("request", second)));
        QTRY_COMPARE(pending(), 0);
    }

    void aBlockedMembersCardOffersToUnblock()
    {
        // Blocked by Anna herself and not by the group, before the window loads.
        m_service->call(m_anna, "POST", u"/contacts/%1/block"_s.arg(m_vera));
        openPage();
        moderate(driver(), m_vera, "memberProfile");
        QTRY_COMPARE(text("blockRow", "label"), u"Разблокировать"_s);
        keepEveryLook(m_home->stage, u"group-member-blocked"_s);
    }

    void aDoubleClickLetsOnePersonIn()
    {
        const qint64 first = askToJoin(u"Лев"_s), second = askToJoin(u"Дина"_s);
        openPage();
        choose(driver(), "requestsRow");
        // The place is kept, not the button: when the first row has gone, the second moves up
        // under the same point.
        const QPointF place = driver().placeOf(named("approve", first));
        driver().clickAt(place);
        QTRY_VERIFY(!driver().find(named("request", first)));
        pass(150);                                          // the next one comes up
        // The second half of a double click meets the button of the next person and must do
        // nothing; a click of its own at the same place is accepted below.
        driver().clickAgainAt(place);
        pass(1000);
        QVERIFY(driver().find(named("request", second)));
        driver().clickAt(place);
        QTRY_VERIFY(!driver().find(named("request", second)));
    }

    void aPullAsksForTheRequestsAgain()
    {
        const qint64 first = askToJoin(u"Лев"_s);
        openPage();
        choose(driver(), "requestsRow");
        // Where the first row stands at rest, kept to compare it with the new row after the pull.
        const QPointF top = leftOf(qPrintable(named("request", first)));
        const qint64 second = askToJoin(u"Дина"_s);
        const auto pending = [this] { return m_home->list().getChat(m_group)->pendingJoinRequests; };
        // The count already knows of the second request, while the list still shows the first
        // alone.
        QTRY_COMPARE(pending(), 2);

        auto &slow = m_service->on("POST", "/groups/*/join-requests/*").hold();
        driver().click(named("approve", first));
        QTRY_COMPARE(pending(), 1);
        slow.release();
        QTRY_COMPARE(toast(), u"Заявка одобрена"_s);
        pass(400);
        QCOMPARE(pending(), 1);                             // whom the list doesn't know yet

        // A pull of 50 pixels is too short to ask again; the one of 200 below is enough.
        drag(top, {0, 50});
        pass(1000);
        QVERIFY(!driver().find(named("request", second)));
        drag(top, {0, 200});
        driver().item(named("request", second));
        pass(1000);
        // The new row stands exactly where the first one stood, so the list has come back to rest
        // after the pull.
        QCOMPARE(leftOf(qPrintable(named("request", second))), top);
    }

    void aLargeGroupMakesFewRowsAndAsksForOneAtATime()
    {
        QList<standin::Id> people;
        for (int i = 0; i < 300; ++i)
            people << m_service->addUser(u"Гость %1"_s.arg(i));
        m_group = m_service->group(u"Город"_s, m_anna, people);
        // Held, so that the first question stays open and another one about the guests, sent
        // beside it, would show in the count.
        m_service->on("POST", "/users/statuses").hold();
        const auto questions = [&] {
            const auto all = m_service->requests("POST", "/users/statuses");
            return std::count_if(all.begin(), all.end(), [&](const standin::Request &request) {
                const QJsonArray ids = request.json()["user_ids"].toArray();        // the chat list asks for friends
                return std::any_of(people.begin(), people.end(), [&](standin::Id guest) { return ids.contains(guest); });
            });
        };
        openPage();
        // Rows are made for what is near the visible part: the first guest has one, the guest at
        // index 40 doesn't.
        QVERIFY(member(driver(), people.first()).id != 0 && member(driver(), people[40]).id == 0);
        QTRY_COMPARE(questions(), 1);

        driver().item(named("member", m_anna)).forceActiveFocus();
        // Anna stands first, so the first press reaches the guest at index 0, and 41 presses reach
        // index 40. Thirty back up lead to index 10.
        for (int i = 0; i <= 40; ++i)
            driver().press(Qt::Key_Down);
        QCOMPARE(m_home->stage.window->activeFocusItem()->objectName(), named("member", people[40]));
        for (int i = 0; i < 30; ++i)
            driver().press(Qt::Key_Up);
        // Guarded, because scrolling may destroy the row; the check below needs it to be alive
        // still and given to somebody else.
        const QPointer<QQuickItem> row = m_home->stage.window->activeFocusItem();
        QCOMPARE(row->objectName(), named("member", people[10]));
        driver().item("groupScroll").setProperty("contentY", 9000);
        QVERIFY(row && !row->hasActiveFocus());             // it shows somebody else now
        driver().press(Qt::Key_End);
        QVERIFY(driver().item("leaveGroup").hasActiveFocus());
        // With the page at its end the last guest has a row, and the one of Anna, at the top, has
        // been given up.
        QVERIFY(driver().placeOf(named("member", people.last())).y() > 0 && member(driver(), m_anna).id == 0);
    }

    void aNewGroupKeepsWhatWasTypedWhenItIsRefused()
    {
        startCreating();
        driver().type(u"  "_s);
        // Spaces alone make no name, so the button stays off until letters follow.
        QVERIFY(!driver().item("createGroup").isEnabled());
        driver().type(u"Дача"_s);
        // Puts the cursor before the last letter, so that the rocket lands inside the word and not
        // at its end.
        driver().press(Qt::Key_Left);
        driver().click("newGroupEmoji");
        driver().item("newGroupEmojis");
        driver().type(u"rocket"_s);
        driver().press(Qt::Key_Return);
        QCOMPARE(text("newGroupName"), u"  Дач🚀а"_s);
        keepEveryLook(m_home->stage, u"group-new-emoji"_s);
        driver().click("eraseButton");
        // The button takes the emoji off as a whole, although it consists of two UTF-16 units, and
        // leaves the letters around it.
        QCOMPARE(text("newGroupName"), u"  Дача"_s);
        driver().click("newGroupEmoji");
        keepEveryLook(m_home->stage, u"group-new"_s);

        m_home->stage.clipboard.setContent({.image = standin::picture(2, 300, 300)});
        driver().click("newGroupPicture", Qt::RightButton);
        cutPicture();
        refuse("POST", "/chats/group");
        driver().click("createGroup");
        QTRY_COMPARE(toast(), u"Ошибка: Нельзя"_s);
        // The group itself is accepted this time and its picture refused. The chat has to open
        // while that answer is held, and the refusal is told afterwards.
        auto &slow = m_service->on("POST", "/chats/*/group/avatar").answer(403).hold();
        driver().click("createGroup");
        QTRY_COMPARE(text("chatTitleText"), u"Дача"_s);     // the group doesn't wait for its picture
        QTRY_COMPARE(slow.waiting(), 1);
        slow.release();
        QTRY_COMPARE(toast(), u"The group's picture could not be sent"_s);
    }

    void aGroupThatWasGivenUpIsListedButNotOpened()
    {
        startCreating();
        auto &slow = m_service->on("POST", "/chats/group").hold();
        driver().type(u"Дача"_s);
        driver().press(Qt::Key_Return);
        // The second Return falls while the first request waits, and must not make a second group.
        driver().press(Qt::Key_Return);
        QTRY_COMPARE(slow.waiting(), 1);
        driver().click("cancelNewGroup");
        slow.release();
        pass(500);
        // The service has made the group all the same, so it appears in the list once, but its
        // chat must not open over what the user does now.
        QTRY_VERIFY(std::ranges::count(m_home->list().chats(), u"Дача"_s, &Chat::name) == 1);
        QVERIFY(!driver().find("chatScreen") && slow.count() == 1);
    }
};

QTEST_MAIN(GroupPageTest)
#include "group_page_test.moc"

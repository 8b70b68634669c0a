/*
 * Lets two people use one test service in windows of their own, side by side, and follows a group
 * from its making to the return of a removed member. Anna acts on the left, and after each step
 * both windows are asked what they show, so that the news that reaches Boris is checked along with
 * her own view. It is one long story: each part builds on the members, rights and open pages that
 * the part before has left.
 */
#include "group_page_driver.h"

#include "screens/chat/conversation/person.h"
#include "screens/chat/header/header_look.h"
#include "screens/media/editor/photo_view.h"
#include "service/samples/picture.h"

using namespace group_page;

// The life of a group, as its owner and a member see it side by side.
class GroupOfTwoTest : public QObject
{
    Q_OBJECT

private slots:
    void isMadeFilledAndKeptInOrder()
    {
        standin::Service service;
        service.start();
        const standin::Id anna = service.addUser(u"Анна"_s, u"anna@example.org"_s);
        const standin::Id boris = service.addUser(u"Boris"_s, u"boris@example.org"_s);
        const standin::Id vera = service.addUser(u"Вера"_s);
        service.makeContacts(anna, boris);
        service.makeContacts(anna, vera);
        // Different places, themes and languages, so that the kept pictures show both windows
        // without overlap and cover both looks.
        Person left(service.origin(), u"anna@example.org"_s, QPoint(0, 0), u"dark"_s, u"ru"_s);
        Person right(service.origin(), u"boris@example.org"_s, QPoint(800, 0), u"light"_s, u"en"_s);
        const auto picture = [&](const char *name) { keepSideBySide(left, right, u"group-of-two-"_s + QLatin1String(name)); };

        // Anna makes it, with a picture
        QTemporaryDir folder;
        QImage::fromData(standin::picture(4, 400, 300)).save(folder.filePath("hills.png"));
        // The answer for the file dialog has to be there before the click that asks for it.
        left.dialogs().answers << QStringList{folder.filePath("hills.png")};
        left.driver().click("plusButton");
        left.driver().click("createGroupItem");
        left.driver().item("newGroupName");
        // The spaces are typed on purpose: the title of the chat has to come out without them.
        left.driver().type(u" Поход "_s);
        left.driver().click("newGroupPicture");
        QTRY_VERIFY(static_cast<PhotoView &>(left.driver().item("photoView")).hasPhoto());
        left.driver().click("finishCrop");
        QVERIFY(isGone(left.driver(), "circleCropDialog"));
        picture("new");
        left.driver().click("createGroup");
        QTRY_COMPARE(shown(left.driver(), "chatTitleText"), u"Поход"_s);
        QVERIFY(isGone(left.driver(), "createGroupDialog"));
        const standin::Id group = left.driver().item("chatScreen").property("chatId").toLongLong();
        // The group is made with Anna alone; the others join in the steps below.
        QCOMPARE(service.requests("POST", "/chats/group").first().json()["user_ids"].toArray(), QJsonArray{anna});
        // The picture is waited for separately, as the chat may open before it has one.
        QTRY_VERIFY(!left.driver().item("chatTitle").parentItem()->property("look").value<HeaderLook>().avatarUrl.isEmpty());

        // She adds Vera; Boris asks, and is let in
        open(left.driver());
        // Answers true or false and leaves the check to the caller, because QVERIFY returns
        // without a value and couldn't stand in this lambda.
        const auto add = [&](standin::Id person) {
            choose(left.driver(), "addMembersRow");
            left.driver().click(named("candidate", person));
            left.driver().click("addChosen");
            return isGone(left.driver(), "addMembersScreen") && waitUntil([&] { return member(left.driver(), person).id != 0; });
        };
        QVERIFY(add(vera));
        service.call(boris, "POST", u"/groups/%1/request-join"_s.arg(group));
        QTRY_COMPARE(shown(left.driver(), "requestCount"), u"1"_s);
        choose(left.driver(), "requestsRow");
        // The buttons of a request are named by its id, which the service alone can tell here, as
        // Boris asked by a direct call.
        const qint64 request = service.call(anna, "GET", u"/groups/%1/join-requests?status=pending"_s.arg(group)).array().first()["id"].toInteger();
        left.driver().item(named("approve", request));
        picture("request");
        left.driver().click(named("approve", request));
        QTRY_COMPARE(left.toast(), u"Заявка одобрена"_s);
        left.driver().press(Qt::Key_Escape);
        QVERIFY(isGone(left.driver(), "joinRequestsScreen"));
        QTRY_COMPARE(member(left.driver(), boris).id, boris);
        QVERIFY(!left.driver().find("requestsRow"));
        QTRY_COMPARE(shown(left.driver(), "groupOnline"), u"1 в сети"_s);

        right.open(group);
        // Boris has to listen to the group's channel before anything is changed in it, or the news
        // could pass him by.
        QTRY_VERIFY(service.channels(boris).contains(u"private-chat.%1"_s.arg(group)));
        open(right.driver());
        QTRY_COMPARE(shown(right.driver(), "groupSize").section(u',', 0, 0), u"3 участника"_s);
        for (const char *forAdmins : {"editGroup", "deleteGroup", "changeGroupType", "groupDescription", "cameraBadge"})
            QVERIFY2(!right.driver().find(forAdmins), forAdmins);
        picture("joined");

        // He is silenced, and made an administrator
        for (Person *person : {&left, &right})
            scrollTo(person->driver(), "membersCaption");
        moderate(left.driver(), boris, "muteMember");
        QTRY_VERIFY(member(left.driver(), boris).isMuted && member(right.driver(), boris).isMuted);
        picture("muted");
        // The same row takes back what it did, so a second turn makes him heard again in both
        // windows.
        moderate(left.driver(), boris, "muteMember");
        QTRY_VERIFY(!member(left.driver(), boris).isMuted && !member(right.driver(), boris).isMuted);
        moderate(left.driver(), boris, "promoteMember");
        QTRY_VERIFY(member(left.driver(), boris).isAdmin && right.driver().find("editGroup"));
        choose(left.driver(), named("member", vera));
        choose(right.driver(), named("member", vera));
        // As an administrator Boris may block Vera but not promote her; the sheet is left open in
        // his window for what comes next.
        QVERIFY(right.driver().item("blockMember").isVisible() && !right.driver().find("promoteMember"));
        picture("sheets");
        left.driver().press(Qt::Key_Escape);

        // He is removed in the middle of it, and comes back
        QVERIFY(isGone(left.driver(), "memberSheet"));
        moderate(left.driver(), boris, "removeMember");
        left.driver().click("confirmButton");
        QTRY_COMPARE(member(left.driver(), boris).id, 0);
        // His sheet, the page and the chat lie on top of each other, and the removal has to close
        // all three.
        for (const char *gone : {"memberSheet", "groupInfoScreen", "chatScreen"})
            QVERIFY2(isGone(right.driver(), gone), gone);
        QVERIFY(!right.driver().find(named("chat", group)));
        picture("removed");
        // Works a second time because somebody who was removed is offered as a candidate again.
        QVERIFY(add(boris));
        right.open(group);
        right.write(u"Я вернулся"_s);
        left.driver().press(Qt::Key_Escape);
        QTRY_VERIFY(left.sees(u"Я вернулся"_s));
        picture("back");
    }
};

QTEST_MAIN(GroupOfTwoTest)
#include "group_of_two_test.moc"

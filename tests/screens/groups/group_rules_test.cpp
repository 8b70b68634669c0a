/*
 * Checks the group rules as plain data, with no window: who may do what to a member, member order
 * and state text, picture clicks, storage figures and join requests. The member tests share one
 * invented group, built afresh on each call for a chosen viewer, so a test may alter its copy
 * without touching the others. Table-driven tests take their rows from the slot of the same name
 * ending in _data, and the remaining slots state their cases inline. Server answers are given as
 * JSON text, so these cases cover the parsing as well as the rule behind it.
 */
#include "screens/groups/joining/join_request.h"
#include "screens/groups/members/member_look.h"
#include "screens/groups/members/member_rules.h"
#include "screens/groups/page/group_look.h"
#include "screens/groups/page/group_storage.h"
#include "utils/json.h"
#include "utils/utc.h"

#include <QTest>

using namespace Qt::StringLiterals;

namespace {

enum Who : qint64 { Creator = 1, Admin, Plain, Muted, Blocked, BlockedAdmin, OtherAdmin };

Chat groupSeenBy(Who viewer)
{
    // The creator is marked by creatorId alone: their entry in the member list carries the
    // ordinary member role. Clearing creatorId therefore removes the list's only trace of who
    // created the group.
    Chat group{.id = 9, .type = u"group"_s, .creatorId = Creator};
    // Deliberately neither in id order nor in display order, so the ordering test cannot pass by
    // leaving the list as it is.
    for (const Who who : {BlockedAdmin, Blocked, Muted, Admin, Plain, Creator, OtherAdmin}) {
        User member{.id = who, .contactStatus = u"none"_s};
        member.role = who == Admin || who == BlockedAdmin || who == OtherAdmin ? MemberRole::admin : MemberRole::member;
        member.isBlockedInGroup = who == Blocked || who == BlockedAdmin;
        if (who == Muted)
            member.mutedUntil = QDateTime(QDate(2100, 1, 1), QTime(0, 0));
        // The viewer's own role is held on the group, apart from the member entry. Only here does
        // the creator become an owner.
        if (who == viewer)
            group.myRole = who == Creator ? MemberRole::owner : member.role;
        group.members.append(member);
    }
    return group;
}

// Returns a reference into the group's own list, so writing through it changes the group. The
// member must be there, because the search result is dereferenced without a check.
User &memberOf(Chat &group, Who who)
{
    return *std::ranges::find(group.members, qint64(who), &User::id);
}

// w: write, c: call, m: moderate, r: change the role
QString lettersOf(const MemberRights &rights)
{
    // A bool serves as the repeat count: true gives the letter once, false gives an empty string.
    const QString letters = QString(rights.canWrite, u'w') + QString(rights.canCall, u'c') + QString(rights.canModerate, u'm')
        + QString(rights.canChangeRole, u'r');
    // The dash keeps a column for a member with no rights. Without it the joined text would have a
    // gap that the simplified expectation lacks.
    return letters.isEmpty() ? u"-"_s : letters;
}

} // namespace

class GroupRulesTest : public QObject
{
    Q_OBJECT

private slots:
    void whoMayDoWhatToWhom_data()
    {
        QTest::addColumn<qint64>("viewer");
        QTest::addColumn<bool>("hasCreator");
        QTest::addColumn<QString>("rights");
        //                                                                creator admin member muted blocked, other admin
        QTest::newRow("the creator") << qint64(Creator) << true <<        "-      wmr   wmr    wmr   wmr      wmr";
        // An administrator may moderate fellow administrators but not the creator, and gets no r
        // for anyone.
        QTest::newRow("an administrator") << qint64(Admin) << true <<     "w      -     wm     wm    wm       wm";
        QTest::newRow("a member") << qint64(Plain) << true <<             "w      w     -      w     w        w";
        QTest::newRow("who is muted") << qint64(Muted) << true <<         "w      w     w      -     w        w";
        QTest::newRow("who is blocked") << qint64(Blocked) << true <<     "w      w     w      w     -        w";
        // The viewer is still the owner here, yet every r is gone while m stays: changing roles
        // depends on a known creatorId.
        QTest::newRow("no creator known") << qint64(Creator) << false <<  "-      wm    wm     wm    wm       wm";
    }
    void whoMayDoWhatToWhom()
    {
        QFETCH(qint64, viewer);
        QFETCH(bool, hasCreator);
        QFETCH(QString, rights);
        Chat group = groupSeenBy(Who(viewer));
        if (!hasCreator)
            group.creatorId.reset();
        QStringList found;
        // Must follow the column order of the table above.
        for (const Who who : {Creator, Admin, Plain, Muted, Blocked, OtherAdmin})
            found << lettersOf(MemberRights::of({viewer}, group, memberOf(group, who)));
        QCOMPARE(found.join(u' '), rights.simplified());
    }

    void whoCanBeCalled_data()
    {
        QTest::addColumn<QByteArray>("member");
        QTest::addColumn<bool>("makesCalls");
        QTest::addColumn<bool>("canCall");
        // The explicit reference return lets each call go on to append the two remaining columns
        // to the same row.
        const auto row = [](const char *name, const char *member) -> QTestData & { return QTest::newRow(name) << QByteArray(member); };
        row("a contact", R"({"id": 50, "contact_status": "accepted"})") << true << true;
        row("calls are off", R"({"id": 50, "contact_status": "accepted"})") << false << false;
        row("only asked", R"({"id": 50, "contact_status": "pending_out"})") << true << false;
        row("nothing known", R"({"id": 50})") << true << false;
        row("official", R"({"id": 50, "contact_status": "accepted", "is_official": 1})") << true << false;
        row("the service's number", R"({"id": 50, "contact_status": "accepted", "zid": "0000"})") << true << false;
        // Id 3 is Plain, the viewer in this test, so an accepted contact still cannot be called.
        // The other rows use 50, an id outside the group.
        row("oneself", R"({"id": 3, "contact_status": "accepted"})") << true << false;
    }
    void whoCanBeCalled()
    {
        QFETCH(QByteArray, member);
        QFETCH(bool, makesCalls);
        const User user = User::fromJson(json::parseObject(member));
        QTEST(MemberRights::of({qint64(Plain), makesCalls}, groupSeenBy(Plain), user).canCall, "canCall");
    }

    void theCreatorIsFirstAndTheBlockedAreLast()
    {
        Chat group = groupSeenBy(Plain);
        // Being blocked does not move the creator from first place, though it sends the blocked
        // administrator below ordinary members.
        memberOf(group, Creator).isBlockedInGroup = true;
        QList<qint64> ids;
        // The order comes as indexes into group.members, not as ids. Muted (4) comes before Plain
        // (3), as in the list, so ids do not decide.
        for (const int place : memberOrder(group))
            ids << group.members[place].id;
        QCOMPARE(ids, QList<qint64>({Creator, Admin, OtherAdmin, Muted, Plain, BlockedAdmin, Blocked}));
    }

    void restrictionsHidePresence()
    {
        Chat group = groupSeenBy(Plain);
        const auto look = [&](Who who, bool isSmart = false) {
            // Everybody is reported online, so any other text comes from a restriction or from the
            // smart flag.
            return MemberLook::of(group, memberOf(group, who), {}, UserStatus{.online = true, .isSmart = isSmart});
        };
        QCOMPARE(look(Blocked).stateText(), u"заблокирован"_s);
        QVERIFY(!look(Blocked).isOnline);
        QCOMPARE(look(Muted).stateText(), u"запрещено писать"_s);
        QCOMPARE(look(Plain, true).stateText(), u"Smart"_s);
        // The mute has now run out, and the same member shows as online again. The lambda holds
        // the group by reference, so it sees this change.
        memberOf(group, Muted).mutedUntil = QDateTime(QDate(2001, 1, 1), QTime(0, 0));
        QCOMPARE(look(Muted).stateText(), u"в сети"_s);
    }

    void aClickOnThePicture()
    {
        using enum GroupLook::PicturePress;
        const QString some = u"https://example.org/a.png"_s;
        // The extra parentheses keep the macro from splitting its arguments at commas inside the
        // braces.
        QCOMPARE((GroupLook{.avatarUrl = some}).pictureClick(false), Enlarge);
        QCOMPARE(GroupLook().pictureClick(false), Nothing);
        QCOMPARE((GroupLook{.avatarUrl = some, .isAdmin = true}).pictureClick(false), Enlarge);
        // For an administrator with a picture the argument decides between enlarging and
        // replacing. Without a picture, the next case, even false means replace.
        QCOMPARE((GroupLook{.avatarUrl = some, .isAdmin = true}).pictureClick(true), Replace);
        QCOMPARE((GroupLook{.isAdmin = true}).pictureClick(false), Replace);
    }

    void storage_data()
    {
        QTest::addColumn<QString>("answer");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("state");
        QTest::newRow("nothing") << "{}" << "7 Б из 1.00 ГБ" << "";
        QTest::newRow("megabytes") << R"({"used_mb": 1.5, "limit_mb": 100})" << "2 МБ из 100 МБ" << "";
        // The quoted "1" is passed over and storage_used wins over used_mb, with 10.9 cut to 10.
        // The limit is used plus free: 10 + 90 = 100.
        QTest::newRow("bytes first") << R"({"used": "1", "used_mb": 5, "storage_used": 10.9, "free": 90})" << "10 Б из 100 Б" << "";
        QTest::newRow("a limit before what is free") << R"({"used": 85, "limit": 100, "free": 1})" << "85 Б из 100 Б" << "";
        // A quoted number does not count as usage, and the limit is then dropped too, leaving the
        // chat's own 7 bytes and the default limit.
        QTest::newRow("a limit alone") << R"({"used": "10", "limit": 100})" << "7 Б из 1.00 ГБ" << "";
        // 943718400 bytes are 900 of 1024 MB, about 88%, which counts as nearly full, while 85 of
        // 100 above does not.
        QTest::newRow("nearly full") << R"({"used": 943718400})" << "900 МБ из 1.00 ГБ" << "nearly";
        QTest::newRow("full") << R"({"used": 100, "limit": 100})" << "100 Б из 100 Б" << "full";
        // A zero limit is neither full nor nearly full, even with 5 bytes used.
        QTest::newRow("no room at all") << R"({"used": 5, "limit": 0})" << "5 Б из 0 Б" << "";
    }
    void storage()
    {
        QFETCH(QString, answer);
        const auto shown = GroupStorage::of(Chat{.storageUsed = 7}, StorageFigures::fromJson(json::parseObject(answer.toUtf8())));
        QTEST(shown.text, "text");
        // Full is asked first, so a full group is reported as such whatever isNearlyFull says.
        QTEST(shown.isFull() ? u"full"_s : shown.isNearlyFull() ? u"nearly"_s : QString(), "state");
    }

    void aJoinRequest_data()
    {
        QTest::addColumn<QString>("request");
        QTest::addColumn<QString>("shown");
        // Ages are rounded down: 59 minutes 59 seconds is 59 minutes, and one second more makes an
        // hour.
        QTest::newRow("59 minutes") << R"({"id": 1, "created_at": "2026-03-10T11:00:01Z"})" << "Unknown: 59 мин назад";
        QTest::newRow("an hour") << R"({"id": 1, "created_at": "2026-03-10T11:00:00Z"})" << "Unknown: 1 ч назад";
        QTest::newRow("nearly a day") << R"({"id": 1, "created_at": "2026-03-09T12:01:00Z"})" << "Unknown: 23 ч назад";
        QTest::newRow("a day") << R"({"id": 1, "user": {"name": "Вера", "zid": "77"}, "created_at": "2026-03-09T12:00:00Z"})"
                               << "Вера: 77 · 1 д назад";
        // A request three minutes in the future shows zero minutes, not a negative age.
        QTest::newRow("ahead of this clock") << R"({"id": 1, "created_at": "2026-03-10T12:03:00Z"})" << "Unknown: 0 мин назад";
        // An unreadable time drops the age and its separator but keeps the request, whereas a
        // missing id, in the next row, yields no request at all.
        QTest::newRow("no time") << R"({"id": 1, "user": {"name": "Вера", "zid": "77"}, "created_at": "soon"})" << "Вера: 77";
        QTest::newRow("no id") << R"({"user": {"name": "Вера"}})" << "";
    }
    void aJoinRequest()
    {
        QFETCH(QString, request);
        // The current time is passed in, fixed at noon UTC, so the expected ages do not depend on
        // when the test runs.
        const auto read = JoinRequest::of(json::parseObject(request.toUtf8()), QDateTime(QDate(2026, 3, 10), QTime(12, 0), utc));
        QTEST(read ? QString(read->name + u": "_s + read->details) : QString(), "shown");
    }
};

QTEST_GUILESS_MAIN(GroupRulesTest)
#include "group_rules_test.moc"

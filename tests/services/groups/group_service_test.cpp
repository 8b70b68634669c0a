#include "kit/test_client.h"
#include "service/service.h"
#include "service/world/world.h"
#include "services/groups/group_service.h"

class GroupServiceTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    standin::Id m_anna = 0, m_boris = 0, m_clara = 0;

    standin::Member member(standin::Id chat, standin::Id user)
    {
        return m_service.with([=](standin::World &world) { return *world.chat(chat).member(user); });
    }
    QList<standin::Id> members(standin::Id chat)
    {
        return m_service.with([=](standin::World &world) {
            QList<standin::Id> ids;
            for (const auto &[id, member] : world.chat(chat).members)
                ids << id;
            return ids;
        });
    }

private slots:
    void initTestCase()
    {
        m_service.start();
        m_anna = m_service.addUser("Anna");
        m_boris = m_service.addUser("Boris");
        m_clara = m_service.addUser("Clara");
    }

    void aGroupIsMadeAndLed()
    {
        TestClient anna(m_service.origin(), m_service.issueToken(m_anna));
        GroupService groups(anna.api);
        const qint64 chat = resultOf(groups.createGroupChat("Hikers", {m_boris})).id;
        resultOf(groups.addMembers(chat, {m_clara}));
        resultOf(groups.toggleMemberMute(chat, m_boris));
        resultOf(groups.toggleMemberHistory(chat, m_boris, true));
        resultOf(groups.changeMemberRole(chat, m_boris, MemberRole::admin));
        resultOf(groups.blockGroupMember(chat, m_boris, true));
        const standin::Member boris = member(chat, m_boris);
        QVERIFY(boris.isSilenced && boris.seesHistory && boris.isAdmin && boris.isBlocked);

        const Chat changed = resultOf(groups.updateGroupChat(chat, {.description = "On Sundays"}));
        QCOMPARE(changed.name, "Hikers");                   // what isn't named stays
        QCOMPARE(changed.description, "On Sundays");
        resultOf(groups.removeMember(chat, m_clara));
        QCOMPARE(members(chat), (QList{m_anna, m_boris}));
        resultOf(groups.leaveGroup(chat));
        QCOMPARE(members(chat), QList{m_boris});
    }

    void whoWantsToJoinIsDecidedUpon()
    {
        const standin::Id chat = m_service.group("Hikers", m_anna, {m_boris});
        TestClient clara(m_service.origin(), m_service.issueToken(m_clara));
        GroupService claras(clara.api);
        QVERIFY_EXCEPTION_THROWN(resultOf(claras.joinGroup(chat)), ApiException);
        QCOMPARE(resultOf(claras.requestJoinGroup(chat))["status"].toString(), "pending");

        TestClient anna(m_service.origin(), m_service.issueToken(m_anna));
        GroupService groups(anna.api);
        const QList<QJsonObject> requests = resultOf(groups.getJoinRequests(chat));
        QCOMPARE(requests.size(), 1);
        resultOf(groups.handleJoinRequest(chat, requests[0]["id"].toInteger(), "approve"));
        QVERIFY(members(chat).contains(m_clara));
        m_service.on("GET", "/groups/*/join-requests").once().answer(200, R"({"data":7})");
        QVERIFY_EXCEPTION_THROWN(resultOf(groups.getJoinRequests(chat)), JsonError);
    }
};

QTEST_GUILESS_MAIN(GroupServiceTest)
#include "group_service_test.moc"

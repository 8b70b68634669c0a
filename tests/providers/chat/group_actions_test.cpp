#include "kit/test_account.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/group_actions.h"

using Outcome = GroupActions::Outcome;

// What comes of the things done with groups when the service's answer is lost.
class GroupActionsTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    standin::Id m_anna = 0, m_boris = 0, m_vera = 0, m_group = 0;
    std::unique_ptr<TestAccount> m_client;

    GroupActions &groups() { return m_client->chats().groups(); }
    QCoro::Task<Outcome> act(const QByteArray &deed)
    {
        if (deed == "leave")
            return groups().leaveGroup(m_group);
        if (deed == "delete")
            return groups().deleteGroupChat(m_group);
        if (deed == "remove")
            return groups().removeGroupMember(m_group, m_boris);
        if (deed == "mute")
            return groups().toggleGroupMemberMute(m_group, m_boris);
        if (deed == "add")
            return groups().addGroupMembers(m_group, {m_vera});
        return groups().updateGroupChat(m_group, {.isPublic = true});
    }

private slots:
    void initTestCase() { m_service.start(); }
    void init()
    {
        m_anna = m_service.addUser("Anna");
        m_boris = m_service.addUser("Boris");
        m_vera = m_service.addUser("Vera");
        m_group = m_service.group("Hikers", m_anna, {m_boris});
        m_client = std::make_unique<TestAccount>(m_service, m_anna);
        m_client->open();
    }
    void cleanup() { m_client.reset(); }

    void theGroupTellsWhatWasDone_data()
    {
        QTest::addColumn<QByteArray>("method");
        QTest::addColumn<QByteArray>("pattern");
        QTest::newRow("leave") << QByteArray("POST") << QByteArray("/chats/*/leave");
        QTest::newRow("delete") << QByteArray("DELETE") << QByteArray("/chats/*");
        QTest::newRow("remove") << QByteArray("DELETE") << QByteArray("/chats/*/members/*");
        QTest::newRow("mute") << QByteArray("POST") << QByteArray("/chats/*/members/*/mute");
        QTest::newRow("add") << QByteArray("POST") << QByteArray("/chats/*/members");
        QTest::newRow("open") << QByteArray("PUT") << QByteArray("/chats/*/group");
    }
    void theGroupTellsWhatWasDone()
    {
        QFETCH(QByteArray, method);
        QFETCH(QByteArray, pattern);
        const QByteArray deed = QTest::currentDataTag();
        auto &unreadable = m_service.on("GET", "/chats/*").answer(503);
        m_service.on(method, pattern).once().answer(500);
        QCOMPARE(resultOf(act(deed)), Outcome::Unknown);
        unreadable.remove();

        m_service.on(method, pattern).once().answer(500);
        QCOMPARE(resultOf(act(deed)), Outcome::Refused);

        m_service.forgetRequests();
        m_service.on(method, pattern).once().dropAnswer();
        QCOMPARE(resultOf(act(deed)), Outcome::Done);
        QCOMPARE(m_service.requests(method, pattern).size(), 1);
    }

    void aGroupDeletedFromTheListIsGone()
    {
        m_service.on("DELETE", "/chats/*").once().dropAnswer();
        QVERIFY(resultOf(m_client->chats().list().deleteChat(m_group)));
    }

    void aNewGroupIsMadeOnce()
    {
        m_service.events("message.sent").hold();            // it is heard of by the chats alone
        m_service.on("POST", "/chats/group").once().dropAnswer();
        QCOMPARE(resultOf(groups().createGroupChat("Hikers", {m_anna})).name, "Hikers");

        const auto lost = std::make_shared<GroupActions::LostGroup>();
        m_service.on("POST", "/chats/group").once().dropAnswer();
        auto &unreadable = m_service.on("GET", "/chats").answer(503);
        QVERIFY_THROWS_EXCEPTION(std::exception, resultOf(groups().createGroupChat("Sailors", {m_anna}, lost)));
        unreadable.remove();
        const Chat found = resultOf(groups().createGroupChat("Sailors of May", {m_anna}, lost));
        QCOMPARE(m_service.requests("POST", "/chats/group").size(), 2);
        QCOMPARE(m_client->chats().list().getChat(found.id)->name, "Sailors of May");
    }

    void anOlderGroupOfThatNameIsNotTheNewOne()              // it was made elsewhere, and nobody has told of it
    {
        m_service.events("message.sent").hold();
        m_service.group("Family", m_anna, {m_boris});
        m_service.on("POST", "/chats/group").once().answer(503);
        QVERIFY_THROWS_EXCEPTION(std::exception, resultOf(groups().createGroupChat("Family", {m_anna})));
    }
};

QTEST_GUILESS_MAIN(GroupActionsTest)
#include "group_actions_test.moc"

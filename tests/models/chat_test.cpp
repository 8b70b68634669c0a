#include "models/chat.h"

#include "record_cases.h"

class ChatTest : public QObject
{
Q_OBJECT

private:
    static Chat personal(std::initializer_list<std::pair<qint64, const char *>> members)
    {
        Chat chat;
        chat.type = "personal";
        for (const auto &[id, name] : members) {
            User user;
            user.id = id;
            user.name = name;
            chat.members.append(user);
        }
        return chat;
    }

private slots:
    void json_data()
    {
        addRecordCases({
            {"least", R"({"id": 1})",
             R"({"id": 1, "name": null, "members": [], "members_count": null, "last_message": null, "unread_count": 0,
                 "is_muted": false, "voice_allowed": true, "pin_order": null, "storage_limit": null})"},
            {"id as text", R"({"id": "1"})", ""},
            {"name in two lines", R"({"id": 1, "name": "Team \n of two"})", R"({"name": "Team of two"})"},
            {"member without an id", R"({"id": 1, "members": [{"name": "Anna"}]})", ""},
            {"preview that can't be read", R"({"id": 1, "last_message": {"id": 5}})", R"({"last_message": null})"},
            {"counts", R"({"id": 1, "unread_count": "5", "members_count": "12", "pending_join_requests_count": 2.0,
                           "storage_limit": 5368709120})",
             R"({"unread_count": 0, "members_count": 12, "pending_join_requests_count": 2, "storage_limit": 5368709120})"},
            {"voice refused", R"({"id": 1, "voice_allowed": 0})", R"({"voice_allowed": false})"},
            {"voice allowed by a number", R"({"id": 1, "voice_allowed": 1})", R"({"voice_allowed": true})"},
            {"pinned", R"({"id": 1, "pin_order": 1.5, "live_locations": [5, "6", null]})",
             R"({"pin_order": 1.5, "live_locations": [5, 6]})"},
            {"everything", R"({"id": 1, "type": "group", "name": "Team", "avatar": "t.jpg", "description": "d", "zid": "77",
                "members": [{"id": 3, "pivot": {"role": "admin"}}], "created_at": "2026-01-31T12:00:00Z",
                "last_message": {"id": 5, "chat_id": 1, "created_at": "2026-01-31T12:00:00Z"}, "unseen_reactions_count": 2,
                "contact_status": "accepted", "is_muted": true, "is_blocked": true, "is_broadcast": true, "my_role": "owner",
                "creator_id": 3, "is_public": true, "is_muted_in_group": true, "is_removed_from_group": true})",
             R"({"type": "group", "name": "Team", "avatar": "t.jpg", "description": "d", "zid": "77",
                 "created_at": "2026-01-31T12:00:00.000Z", "unseen_reactions_count": 2, "contact_status": "accepted",
                 "is_muted": true, "is_blocked": true, "is_broadcast": true, "my_role": "owner", "creator_id": 3,
                 "is_public": true, "is_muted_in_group": true, "is_removed_from_group": true})"},
        });
    }
    void json() { checkRecordCase<Chat>(); }

    void unpinnedIsNotUnsaid()
    {
        QVERIFY(Chat::fromJson({{"id", 1}, {"pin_order", QJsonValue::Null}}).saysPinOrder);
        QVERIFY(!Chat::fromJson({{"id", 1}}).saysPinOrder);
    }

    void names()
    {
        Chat chat = personal({{1, "Me"}, {2, "Anna"}});
        chat.name = "Old name";
        QCOMPARE(chat.displayNameFor(1), "Anna");
        QCOMPARE(chat.displayNameFor({}), "Old name");
        chat.members[1].name.clear();
        QCOMPARE(chat.displayNameFor(1), "Old name");
        chat.name.clear();
        QCOMPARE(chat.displayNameFor(1), "Чат");
        QCOMPARE(personal({}).displayNameFor(1), "Чат");
        chat = personal({{1, "Me"}, {2, "Anna"}});
        chat.type = "group";
        chat.name = "Team";
        QCOMPARE(chat.displayNameFor(1), "Team");
    }

    void roles()
    {
        Chat chat = personal({{1, "Me"}, {1, "Me"}});
        QVERIFY(chat.isSelfChat(1) && !chat.isSelfChat(2) && !chat.isSelfChat({}) && !personal({}).isSelfChat(1));
        chat = personal({{1, "Me"}, {2, "Anna"}});
        chat.members[1].isDeleted = true;
        QVERIFY(chat.isOtherUserDeleted(1) && !chat.isOtherUserDeleted(2) && !chat.isOtherUserDeleted({}));
        chat.myRole = MemberRole::owner;
        QVERIFY(chat.isAdmin() && !chat.isOwner({}));
        chat.creatorId = 2;
        QVERIFY(chat.isOwner({}) && chat.isOwner(2) && !chat.isOwner(1));
    }

    void visibleState()
    {
        Chat one = personal({{1, "Me"}});
        one.lastMessage = Message{};
        Chat two = one;
        two.liveLocations = {5};
        QVERIFY(one.hasSameVisibleState(two) && one != two);
        two.lastMessage->status = MessageStatus::read;
        QVERIFY(!one.hasSameVisibleState(two));
        two = one;
        two.lastMessage.reset();
        QVERIFY(!one.hasSameVisibleState(two));
        two = one;
        two.pendingJoinRequests = 1;
        QVERIFY(!one.hasSameVisibleState(two));
    }
};

QTEST_GUILESS_MAIN(ChatTest)
#include "chat_test.moc"

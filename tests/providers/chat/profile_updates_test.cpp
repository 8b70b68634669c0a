#include "database/database_service.h"
#include "kit/waiting.h"
#include "providers/chat/people/profile_updates.h"
#include "services/chat/contact_events.h"
#include "services/transport/socket_event.h"

#include <QTemporaryDir>

class ProfileUpdatesTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_home;
    std::unique_ptr<DatabaseService> m_database;
    ContactEvents m_events;
    QList<Chat> m_chats;
    QList<Message> m_messages;
    int m_notifications = 0;
    std::unique_ptr<ProfileUpdates> m_updates;

    static User person(qint64 id, const QString &name)
    {
        User user;
        user.id = id;
        user.name = name;
        user.avatar = "old.png";
        user.role = MemberRole::admin;
        return user;
    }

    template<typename Record>
    static bool replace(QList<Record> &records, std::function<std::optional<Record>(const Record &)> patch)
    {
        bool isChanged = false;
        for (Record &record : records) {
            if (const auto patched = patch(record)) {
                record = *patched;
                isChanged = true;
            }
        }
        return isChanged;
    }

    void hear(const QJsonObject &data) { m_updates->handleUserUpdated({"user.updated", {}, data}); }

private slots:
    void init()
    {
        m_database = std::make_unique<DatabaseService>(m_home.path());
        m_database->init(AccountScope(0));
        Chat group;
        group.id = 1;
        group.type = "group";
        group.members = {person(7, "Vera"), person(8, "Boris")};
        m_chats = {group};
        Message message;
        message.id = 5;
        message.chatId = 1;
        message.userId = 7;
        message.user = person(7, "Vera");
        message.createdAt = QDateTime(QDate(2026, 1, 15), QTime(12, 0));
        m_messages = {message};
        resultOf(m_database->upsertMessage(message));
        m_notifications = 0;
        m_updates = std::make_unique<ProfileUpdates>(*m_database, m_events, ProfileUpdates::Copies{
            [this](const UserPatches &patches) {
                return replace<Chat>(m_chats, [&](const Chat &chat) { return withPatchedMembers(chat, patches); });
            },
            [this](const UserPatches &patches) {
                return replace<Message>(m_messages, [&](const Message &message) { return withPatchedAuthor(message, patches); });
            },
            [this] { ++m_notifications; }, [](qint64, const std::optional<EmojiStatus> &) {}});
    }

    void aNewNameReachesEveryCopy()
    {
        QList<UserPatch> heard;
        const auto listening = connect(&m_events, &ContactEvents::userPatched, this,
                                       [&](const UserPatch &patch) { heard.append(patch); });
        hear({{"id", "7"}, {"name", "Vera\nPavlovna"}, {"avatar", QJsonValue::Null}});
        const User vera = m_chats[0].members[0];
        QCOMPARE(vera.name, "Vera Pavlovna");
        QCOMPARE(vera.avatar, "old.png");
        QCOMPARE(vera.role, MemberRole::admin);
        QCOMPARE(m_chats[0].members[1].name, "Boris");
        QCOMPARE(m_messages[0].user->name, "Vera Pavlovna");
        QCOMPARE(resultOf(m_database->getMessages(1, 10)).first().user->name, "Vera Pavlovna");
        QCOMPARE(heard.size(), 1);
        QCOMPARE(m_notifications, 1);

        hear({{"id", 99}, {"name", "Stranger"}});
        QCOMPARE(heard.size(), 2);
        hear({{"id", 7}, {"name", ""}});
        hear({{"id", "x"}, {"name", "Nobody"}});
        QCOMPARE(heard.size(), 2);
        QCOMPARE(m_notifications, 1);
        disconnect(listening);
    }

    void manyChangeAtOnce()
    {
        m_updates->applyUserPatches({{7, UserPatch::of(person(7, "Vera Pavlovna"))}, {8, UserPatch::of(person(8, "Boris B."))},
                                     {9, UserPatch::of(person(9, "Stranger"))}});
        QCOMPARE(m_chats[0].members[0].name, "Vera Pavlovna");
        QCOMPARE(m_chats[0].members[1].name, "Boris B.");
        QCOMPARE(m_messages[0].user->name, "Vera Pavlovna");
        QCOMPARE(m_notifications, 1);
        QVERIFY(!withPatchedMembers(m_chats[0], {{8, UserPatch::of(person(8, "Boris B."))}}));     // it is stored already
    }

    void anEmojiStatusIsPutOnAndTakenOff()
    {
        const QJsonObject status{{"id", 3}, {"pack_id", 1}, {"emoji", "⭐"}, {"url", "a.webp"}};
        m_updates->handleEmojiStatus({"user.emoji_status", {}, {{"user_id", 7}, {"emoji_status", status}}});
        QCOMPARE(m_messages[0].user->emojiStatus->id, 3);
        m_updates->handleEmojiStatus({"user.emoji_status", {}, {{"user_id", 7}, {"emoji_status", QJsonValue::Null}}});
        QVERIFY(!m_messages[0].user->emojiStatus && !m_chats[0].members[0].emojiStatus);
        QCOMPARE(m_chats[0].members[0].name, "Vera");
    }
};

QTEST_GUILESS_MAIN(ProfileUpdatesTest)
#include "profile_updates_test.moc"

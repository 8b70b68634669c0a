#include "database/database_service.h"
#include "kit/passing_time.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/people/group_actions.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/account/account_prefs.h"

using namespace std::chrono_literals;

// Every way out of a chat: who is told, what is stored, what still goes out, and what becomes of its page and its channel.
class ChatEndsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<PassingTime> m_time;
    standin::Id m_anna = 0, m_boris = 0, m_vera = 0, m_withBoris = 0, m_withVera = 0, m_group = 0;
    std::unique_ptr<TestAccount> m_client;

    ChatProvider &chats() { return m_client->chats(); }
    ChatPtr row(standin::Id chat) { return chats().list().getChat(chat); }
    AccountPrefs preferences() { return {m_client->preferences, m_client->accounts.scope()}; }

    void open(standin::Id chat, bool isInFront = true)
    {
        m_client->show();
        m_time->pass(3s);
        chats().loader().loadMessages(chat);
        chats().setActiveChat(isInFront ? chat : m_withVera);
        m_time->settle();
    }

    void sendFilm(standin::Id chat)
    {
        const QString path = m_client->home.filePath("film.mp4");
        QFile file(path);
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write("a film") > 0);
        file.close();
        chats().uploads().sendMediaInBubble({.chatId = chat, .filePath = path,
                                             .attachmentType = "file", .fileSize = 6, .fileName = "film"});
        m_time->settle();
    }

    QString stored(standin::Id chat)
    {
        QStringList stored;
        for (const Message &message : resultOf(m_client->engine->database.getMessages(chat, 100))) {
            const QString name = message.attachments.isEmpty() ? message.text : message.attachments.first().filename;
            if (!message.isSystem())
                stored << (message.status == MessageStatus::failed ? name + " failed" : name);
        }
        return stored.join(", ");
    }
    bool hasSent(standin::Id chat, const QString &what)
    {
        const QString path = QString("/chats/%1/%2").arg(chat).arg(what);
        return !m_service->requests("POST", path).isEmpty() || !m_service->requests("POST", "/v2" + path).isEmpty();
    }
    bool wantsChannel(standin::Id chat)                     // with the next connection
    {
        m_service->forgetRequests();
        m_service->cutSockets();
        m_time->pass(5s);
        const auto wanted = m_service->requests("POST", "/broadcasting/auth");
        return std::any_of(wanted.begin(), wanted.end(), [chat](const standin::Request &request) {
            return request.json()["channel_name"] == QString("private-chat.%1").arg(chat);
        });
    }

    void end(standin::Id chat, const QString &how)
    {
        const QString path = QString("/chats/%1").arg(chat), membership = path + QString("/members/%1").arg(m_anna);
        auto &answer = m_service->on("*", "**").from(m_anna).when([path](const standin::Request &request) {
            return request.path == path + "/leave" || (request.method == "DELETE" && request.path == path);
        });
        auto &events = m_service->events();
        if (how.endsWith("heard of first"))
            answer.hold();
        else if (how != "deleted elsewhere" && how != "removed")
            events.leaveOut();

        if (how.startsWith("deleted here"))
            chats().list().deleteChat(chat, true);
        else if (how.startsWith("left here"))
            chats().groups().leaveGroup(chat);
        else if (how == "deleted elsewhere")
            m_service->call(m_boris, "DELETE", path + "?for_all=1");
        else
            m_service->call(m_boris, "DELETE", membership);
        if (how == "not listed any more")
            chats().list().loadChats();
        m_time->settle();
        events.remove();
        answer.release();
        answer.remove();
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_time = std::make_unique<PassingTime>(*m_service);
        m_service->start();
        m_anna = m_service->addUser("Anna");
        m_boris = m_service->addUser("Boris");
        m_vera = m_service->addUser("Vera");
        m_withBoris = m_service->personalChat(m_anna, m_boris);
        m_withVera = m_service->personalChat(m_anna, m_vera);
        m_group = m_service->group("Hikers", m_boris, {m_anna});
        m_service->call(m_boris, "PUT", QString("/chats/%1/members/%2/role").arg(m_group).arg(m_anna), {{"role", "admin"}});
        m_client = std::make_unique<TestAccount>(*m_service, m_anna);
    }
    void cleanup()
    {
        m_client.reset();
        m_time.reset();
        m_service.reset();
    }

    void everyEndIsWhole_data()
    {
        QTest::addColumn<bool>("isGroup");
        QTest::addColumn<QString>("how");
        QTest::addColumn<bool>("isInFront");
        QTest::addColumn<QString>("told");
        QTest::addColumn<QString>("kept");
        QTest::addColumn<bool>("keepsFileTypes");
        const auto add = [](bool isGroup, const char *how, bool isInFront, const char *told, const char *kept, bool keepsFileTypes) {
            QTest::addRow("%s, %s%s", isGroup ? "a group" : "a person", how, isInFront ? "" : ", behind another chat")
                << isGroup << how << isInFront << told << kept << keepsFileTypes;
        };
        const char *all = "hello, film failed, text failed";
        add(true, "deleted elsewhere", true, "Hikers is deleted", "", false);
        add(true, "deleted elsewhere", false, "Hikers is deleted", "", false);
        add(true, "removed", true, "removed from Hikers", all, true);
        add(true, "removed", false, "Hikers has ended", all, true);
        add(true, "refused", true, "removed from Hikers", all, true);
        add(true, "refused", false, "Hikers has ended", all, true);
        add(true, "refused directly", true, "removed from Hikers", "", false);
        add(true, "refused directly", false, "Hikers has ended", "", false);
        add(true, "not listed any more", true, "Hikers has ended", all, true);
        add(true, "not listed any more", false, "Hikers has ended", all, true);
        add(true, "deleted here", true, "", "", false);
        add(true, "deleted here, heard of first", true, "", "", false);
        add(true, "left here", true, "", all, true);
        add(true, "left here, heard of first", true, "", all, true);
        add(false, "deleted elsewhere", true, "", "", false);
        add(false, "deleted here", true, "", "", false);
    }
    void everyEndIsWhole()
    {
        QFETCH(bool, isGroup);
        QFETCH(QString, how);
        QFETCH(bool, isInFront);
        QFETCH(QString, kept);
        const standin::Id chat = isGroup ? m_group : m_withBoris;
        const standin::Id hello = m_service->write(m_boris, chat, "hello");
        preferences().setString("file_type_overrides", QString("{\"%1\": {\"type\": \"file\"}}").arg(hello));
        if (how == "refused directly")
            m_service->setCapabilities({});
        open(chat, isInFront);
        auto &comparison = m_service->on("POST", "/files/check-hash").hold();
        auto &busy = m_service->on("POST", "**").from(m_anna).answer(503).when([](const standin::Request &request) {
            return request.path.endsWith("/messages");
        });
        sendFilm(chat);
        chats().sender().sendMessage(chat, "text", {});
        m_time->settle();
        QCOMPARE(stored(chat), "hello, film, text");
        QCOMPARE(comparison.waiting() + busy.count(), 2);

        QStringList told;
        bool isNothingNew = false;
        const QObject listener;
        connect(&chats(), &ChatProvider::removedFromGroup, &listener, [&](qint64, const QString &name) { told << "removed from " + name; });
        connect(&chats(), &ChatProvider::groupEnded, &listener, [&](qint64, const QString &name, bool isDeleted) {
            told << name + (isDeleted ? " is deleted" : " has ended");
        });
        connect(&chats().notices(), &ChatNotices::nothingNewIn, &listener, [&](qint64 id) { isNothingNew |= id == chat; });
        const Chat page = *row(chat);
        end(chat, how);
        busy.remove();
        if (how.startsWith("refused"))
            m_time->pass(5s);
        m_service->forgetRequests();
        comparison.release();
        comparison.remove();
        m_time->pass(70s);

        QTEST(told.join(", "), "told");
        QVERIFY(isNothingNew);
        QVERIFY(!row(chat));
        QCOMPARE(stored(chat), kept);
        QTEST(preferences().getString("file_type_overrides")->contains("file"), "keepsFileTypes");
        QVERIFY(!hasSent(chat, "media"));
        QVERIFY(!hasSent(chat, "messages"));
        QVERIFY(chats().list().hasEnded(page, true));
        QCOMPARE(chats().session().activeChatId.has_value(), !told.contains("removed from Hikers"));
        QVERIFY(!wantsChannel(chat));
    }

    void aWaitingTextEndsWithItsGroupAlsoWhereThatIsNotLoaded()
    {
        open(m_group);
        m_service->on("POST", "/v2/chats/*/messages").answer(503);
        chats().sender().sendMessage(m_group, "text", {});
        m_time->settle();
        chats().messages().dropChat(m_group);
        end(m_group, "removed");
        m_service->forgetRequests();
        m_time->pass(70s);
        QCOMPARE(stored(m_group), "text failed");
        QVERIFY(!hasSent(m_group, "messages"));
    }

    void whoComesBackSendsTheTextAsItWasEditedLast()
    {
        open(m_group);
        standin::Rule &refusal = m_service->on("POST", "/v2/chats/*/messages").answer(503);
        chats().sender().sendMessage(m_group, "text", {});
        m_time->pass(1s);
        const qint64 text = chats().messages().temporaryMessages(m_group).first()->id;
        chats().actions().editMessage(m_group, text, "better text", {});
        m_time->pass(1s);
        end(m_group, "removed");
        m_time->pass(1s);
        refusal.remove();
        m_service->call(m_boris, "POST", QString("/chats/%1/members").arg(m_group), {{"user_ids", QJsonArray{m_anna}}});
        m_time->pass(2s);
        open(m_group);
        chats().actions().retryMessage(m_group, text);
        m_time->pass(3s);
        const auto sent = m_service->requests("POST", QString("/v2/chats/%1/messages").arg(m_group));
        QVERIFY(!sent.isEmpty());
        QCOMPARE(sent.last().json()["text"].toString(), "better text");
    }

    void aLateRefusalEndsNoGroupThatTheUserIsBackIn()
    {
        m_service->setCapabilities({});
        open(m_group);
        standin::Rule &answer = m_service->on("POST", "/chats/*/messages").answer(403).hold();
        chats().sender().sendMessage(m_group, "text", {});
        m_time->pass(1s);
        end(m_group, "removed");
        m_time->pass(1s);
        m_service->call(m_boris, "POST", QString("/chats/%1/members").arg(m_group), {{"user_ids", QJsonArray{m_anna}}});
        m_time->pass(2s);
        QVERIFY(row(m_group));
        answer.release();
        m_time->pass(2s);
        QVERIFY(row(m_group));
    }

    // They were in the line behind one that the service hadn't answered yet.
    void whoComesBackSendsEachTextThemselves()
    {
        m_service->setCapabilities({});
        open(m_group);
        standin::Rule &answer = m_service->on("POST", "/chats/*/messages").answer(503).hold();
        for (const char *text : {"one", "two", "three"})
            chats().sender().sendMessage(m_group, text, {});
        m_time->pass(1s);
        const qint64 two = chats().messages().temporaryMessages(m_group).at(1)->id;
        end(m_group, "removed");
        m_time->pass(1s);
        m_service->call(m_boris, "POST", QString("/chats/%1/members").arg(m_group), {{"user_ids", QJsonArray{m_anna}}});
        chats().loader().loadMessages(m_group);
        m_time->pass(2s);
        chats().actions().retryMessage(m_group, two);
        m_time->pass(1s);
        answer.release();
        answer.remove();
        m_time->pass(70s);
        QCOMPARE(stored(m_group), "one failed, two, three failed");
    }

    // It may only be out of the list: who looks at it stays, and hears what becomes of it.
    void anEmptiedChatHasNotEnded_data()
    {
        QTest::addColumn<bool>("isInFront");
        QTest::newRow("in front") << true;
        QTest::newRow("behind another chat") << false;
    }
    void anEmptiedChatHasNotEnded()
    {
        QFETCH(bool, isInFront);
        m_service->write(m_boris, m_withBoris, "hello");
        open(m_withBoris, isInFront);
        m_service->call(m_boris, "POST", QString("/chats/%1/clear?for_all=1").arg(m_withBoris));
        m_time->pass(2s);
        const Chat page = *row(m_withBoris);
        chats().list().loadChats();
        m_time->settle();
        QVERIFY(!row(m_withBoris));
        QVERIFY(!chats().list().hasEnded(page, true));
        QCOMPARE(wantsChannel(m_withBoris), isInFront);
        m_service->call(m_boris, "DELETE", QString("/chats/%1?for_all=1").arg(m_withBoris));
        m_time->settle();
        QCOMPARE(chats().list().hasEnded(page, true), isInFront);
    }
};

QTEST_GUILESS_MAIN(ChatEndsTest)
#include "chat_ends_test.moc"

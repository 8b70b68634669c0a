#include "kit/full_disk.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "service/domains/messages.h"
#include "service/world/world.h"
#include "services/sync/event_sync.h"
#include "services/transport/api_service.h"
#include "signed_in.h"

#include <QSignalSpy>

// What happens to messages that exist, and what is left of it when the service says no.
class MessageActionsTest : public QObject
{
    Q_OBJECT

    AnnaAndBoris m_given;
    // These two refer into m_given, so it has to be declared before them: members are initialised
    // in the order of declaration.
    standin::Service &m_service = m_given.service;
    const standin::Id &m_chat = m_given.chat;

    ChatProvider &chats() { return m_given.client->chats(); }
    // Null when the message is not loaded, which the tests read as "not on screen". It says
    // nothing about the database; isStored() is asked for that.
    MessagePtr shown(qint64 id) { return chats().messages().findLoadedMessage(m_chat, id); }

    static void addCarriers()
    {
        QTest::addColumn<bool>("isQueued");
        QTest::newRow("through the outbox") << true;
        QTest::newRow("directly") << false;
    }
    // Reads the current table row, so it works only in tests whose data has an isQueued column.
    // Others pass the carrier themselves.
    void chooseCarrier()
    {
        QFETCH(bool, isQueued);
        chooseCarrier(isQueued);
    }
    void chooseCarrier(bool isQueued)
    {
        // Announcing write_v2 selects the outbox, announcing nothing the direct way. The probe is
        // awaited so that the client knows the answer before the test writes.
        m_service.setCapabilities(isQueued ? QStringList{"write_v2"} : QStringList());
        resultOf(m_given.client->engine->sync.capabilities.probe(m_given.client->engine->api));
    }
private slots:
    void init() { m_given.begin(); }
    void cleanup() { m_given.client.reset(); }

    // Its screen hides it until it hears of that.
    void anUnsentMessageThatHasArrivedIsNotDeletedUnheard()
    {
        // The unsent message and its arrived copy share the client_op_id "key". That is all that
        // ties -7 to the id the service gave.
        Message unsent = messageOf(-7, m_chat, m_given.anna);
        unsent.meta = QJsonObject{{"client_op_id", "key"}};
        resultOf(m_given.client->engine->database.upsertMessage(unsent));
        const standin::Id sent = m_service.write(m_given.anna, m_chat, "hello", {{"meta", *unsent.meta}});
        resultOf(chats().loader().refreshMessages(m_chat));
        const QSignalSpy failures(&chats(), &ChatProvider::deleteFailed);
        QVERIFY(!resultOf(chats().actions().deleteMessage(m_chat, -7, true)));
        QVERIFY(shown(sent) && !shown(-7));
        QCOMPARE(failures.size(), 1);
    }

    void aRefusedEditShowsTheOldTextAgain_data() { addCarriers(); }
    void aRefusedEditShowsTheOldTextAgain()
    {
        chooseCarrier();
        const auto id = m_service.write(m_given.anna, m_chat, "old");
        resultOf(chats().loader().loadMessages(m_chat));
        QFETCH(bool, isQueued);
        // The routes differ by carrier, and a rule for the wrong one would never match. With
        // once() only a single request is refused.
        m_service.on(isQueued ? "PATCH" : "PUT", isQueued ? "/v2/messages/*" : "/chats/*/messages/*").once().answer(403);
        chats().actions().editMessage(m_chat, id, "new", {});
        // The new text has to show at once, before any answer. The refusal then brings back "old"
        // and must leave no mark of an edit either.
        QCOMPARE(shown(id)->text, "new");
        QVERIFY(waitUntil([&] { return shown(id)->text == "old"; }));
        QVERIFY(!shown(id)->editedAt);
    }

    void aRefusedEditTakesNoLaterOneBack()
    {
        chooseCarrier(true);
        const auto id = m_service.write(m_given.anna, m_chat, "old");
        resultOf(chats().loader().loadMessages(m_chat));
        // Both rules match the same route, and the first edit has to meet the 403, which waiting()
        // confirms below. Holding the answers lets the test decide their order.
        auto &later = m_service.on("PATCH", "/v2/messages/*").answer(503).hold();
        auto &refusal = m_service.on("PATCH", "/v2/messages/*").once().answer(403).hold();
        bool isRefused = false;
        const auto listening = connect(&chats(), &ChatProvider::editFailed, this, [&isRefused] { isRefused = true; });
        chats().actions().editMessage(m_chat, id, "too long", {});
        QVERIFY(waitUntil([&] { return refusal.waiting() == 1; }));
        // Both answers are still held, so this result has to come without one. The refusal of "too
        // long" is released only afterwards and must leave "short" alone.
        resultOf(chats().actions().editMessage(m_chat, id, "short", {}));
        refusal.release();
        QVERIFY(waitUntil([&] { return isRefused; }));
        // The lambda writes to a local variable, so it must be disconnected before the second
        // answer is released and the function ends.
        disconnect(listening);
        QCOMPARE(shown(id)->text, "short");
        later.release();
        later.remove();
    }

    void aRefusedDeletionBringsTheMessageBack_data() { addCarriers(); }
    void aRefusedDeletionBringsTheMessageBack()
    {
        chooseCarrier();
        const auto first = m_service.write(m_given.boris, m_chat, "first");
        const auto id = m_service.write(m_given.boris, m_chat, "far back");
        // Sixty newer messages push the first two far back, so older ones are loaded as well. Once
        // "first" is there, the later "far back" is too.
        for (int i = 0; i < 60; ++i)
            m_service.write(m_given.boris, m_chat, "more");
        resultOf(chats().loader().loadMessages(m_chat));
        resultOf(chats().loader().loadOlderMessages(m_chat));
        QVERIFY(shown(first));
        QSignalSpy failures(&chats(), &ChatProvider::deleteFailed);
        QFETCH(bool, isQueued);
        m_service.on("DELETE", isQueued ? "/v2/messages/*" : "/messages/*").once().answer(403);
        chats().actions().deleteMessage(m_chat, id, true);
        QVERIFY(!shown(id));
        // The message has to return both to the screen and to the database, or it would be missing
        // after the next load.
        QVERIFY(waitUntil([&] { return shown(id) && m_given.client->isStored(m_chat, id); }));
        QCOMPARE(failures.count(), 1);
    }

    // Others would see it until the next start, and longer where no outbox keeps the deletion.
    void whatIsDeletedJustBeforeTheEndIsGoneThere_data()
    {
        QTest::addColumn<bool>("isQueued");
        QTest::addColumn<bool>("isDiskFull");
        QTest::newRow("through the outbox") << true << false;
        QTest::newRow("directly") << false << false;
        QTest::newRow("with a full disk") << true << true;
    }
    void whatIsDeletedJustBeforeTheEndIsGoneThere()
    {
        QFETCH(bool, isDiskFull);
        chooseCarrier();
        // Counts on the service's side, since the client hides deleted messages whether or not the
        // deletion got through.
        const auto left = [this] { return m_service.with([this](standin::World &world) { return world.chat(m_chat).messages.size(); }); };
        for (int i = 0; i < 3; ++i)
            m_service.write(m_given.anna, m_chat, "oops");
        resultOf(chats().loader().loadMessages(m_chat));
        QVERIFY(waitUntil([this] { return m_given.client->engine->api.unansweredWrites() == 0; }));     // only deletions are waited for
        // Delayed answers keep the deletions under way when sendLast() is called, which then has
        // to see all three through: 3 messages become 0.
        m_service.on("DELETE", "**").delay(100);
        // The disk fills up only after loading and stays full until the function ends. In the
        // other rows the pointer is null.
        const std::unique_ptr<FullDisk> disk(isDiskFull ? new FullDisk : nullptr);
        for (const qint64 id : idsOf(chats().messages().getMessages(m_chat)))
            chats().actions().deleteMessage(m_chat, id, true);
        resultOf(m_given.client->engine->sendLast());
        QCOMPARE(left(), 0u);
    }

    void whatIsGoneAlreadyCountsAsDeleted_data() { addCarriers(); }
    void whatIsGoneAlreadyCountsAsDeleted()
    {
        chooseCarrier();
        const auto id = m_service.write(m_given.boris, m_chat, "twice");
        resultOf(chats().loader().loadMessages(m_chat));
        QSignalSpy failures(&chats(), &ChatProvider::deleteFailed);
        QFETCH(bool, isQueued);
        m_service.on("DELETE", isQueued ? "/v2/messages/*" : "/messages/*").once().answer(404);
        bool isDone = false;
        const auto stop = m_given.client->engine->sync.worker.onComplete([&](const DbOutboxData &, const OutboxResult &result) { isDone = result.isDone(); });
        const bool isDeleted = resultOf(chats().actions().deleteMessage(m_chat, id, true));
        QVERIFY(isDeleted);
        // A direct deletion has no outbox entry to complete, so only the queued row waits for the
        // worker.
        QVERIFY(!isQueued || waitUntil([&] { return isDone; }));
        stop();
        QVERIFY(!shown(id));
        QCOMPARE(failures.count(), 0);
    }

    void whatWasDeletedBeforeItWasSentDoesNotStay_data() { addCarriers(); }
    void whatWasDeletedBeforeItWasSentDoesNotStay()
    {
        chooseCarrier();
        QFETCH(bool, isQueued);
        // The message reaches the service but the client hears no answer, so it still knows it
        // only by its temporary id.
        m_service.on("POST", isQueued ? "/v2/chats/*/messages" : "/chats/*/messages").once().dropAnswer();
        const auto arrived = [this] {
            return m_service.with([this](standin::World &world) { return world.chat(m_chat).messages.size(); });
        };
        chats().sender().sendMessage(m_chat, "oops", {});
        QVERIFY(waitUntil([&] { return arrived() == 1; }));
        resultOf(chats().actions().deleteMessage(m_chat, chats().messages().temporaryMessages(m_chat).first()->id, true));
        QCOMPARE(arrived(), 1u);                            // it was too late: what got through is deleted there
        // The refresh is where the client meets the message it has already deleted, and it has to
        // delete it on the service too: 1 becomes 0.
        chats().loader().refreshMessages(m_chat);
        QVERIFY(waitUntil([&] { return arrived() == 0; }));
    }

    void aChatThatRefusesMessagesStaysUnlessItIsAGroup_data()
    {
        QTest::addColumn<bool>("isGroup");
        QTest::addColumn<QString>("reason");
        QTest::addColumn<bool>("isListed");
        QTest::addColumn<bool>("isMuted");
        QTest::newRow("a person") << false << "You are blocked" << true << false;
        QTest::newRow("a group where one is silenced") << true << QString("Вам ЗАПРЕЩЕНО писать") << true << true;
        QTest::newRow("a group that one has left") << true << "Not a member" << false << false;
        // The null reason makes the test answer with an HTML page instead of JSON. Such a 403
        // tells nothing about membership, so the group stays, unmuted.
        QTest::newRow("a group behind a proxy") << true << QString() << true << false;
    }
    void aChatThatRefusesMessagesStaysUnlessItIsAGroup()
    {
        QFETCH(bool, isGroup);
        QFETCH(QString, reason);
        const auto chatId = isGroup ? m_service.group("Hikers", m_given.boris, {m_given.anna}) : m_chat;
        m_service.write(m_given.boris, chatId, "hello");
        resultOf(chats().list().loadChats());
        auto &refusal = m_service.on("POST", "/chats/*/messages").once();
        if (reason.isNull())
            refusal.answer(403, "<html>", "text/html");
        else
            refusal.answer(403, QJsonObject{{"message", reason}});
        resultOf(chats().sender().sendMessage(chatId, "hello", {}));
        const ChatPtr chat = chats().list().getChat(chatId);
        QTEST(bool(chat), "isListed");
        // A chat that is no longer listed counts as not muted here, which is what the row for the
        // group one has left expects.
        QTEST(chat && chat->isMutedInGroup, "isMuted");
        if (chat)
            QCOMPARE(chats().messages().temporaryMessages(chatId).first()->status, MessageStatus::failed);
    }
};

// No test needs a window, so a core application is enough. The moc file is included because the
// Q_OBJECT class is defined in this source file.
QTEST_GUILESS_MAIN(MessageActionsTest)
#include "message_actions_test.moc"

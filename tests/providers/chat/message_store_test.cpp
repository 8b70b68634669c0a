#include "database/database_service.h"
#include "kit/manual_clock.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "signed_in.h"

using namespace std::chrono_literals;

class MessageStoreTest : public QObject
{
    Q_OBJECT

    using Ids = QList<qint64>;

    AnnaAndBoris m_given;
    standin::Service &m_service = m_given.service;
    const standin::Id &m_anna = m_given.anna, &m_boris = m_given.boris, &m_chat = m_given.chat;
    std::unique_ptr<SignedIn> &m_client = m_given.client;

    MessageStore &store() { return m_client->store(); }
    Message message(qint64 id) { return messageOf(id, m_chat, m_boris); }

    MessageList numbered(int count)
    {
        const QDateTime start = Clock::current().now();
        MessageList messages;
        for (int i = 1; i <= count; ++i)
            messages.append(std::make_shared<const Message>(messageOf(i, m_chat, m_boris, start.addSecs(i))));
        return messages;
    }

private slots:
    void init() { m_given.begin(); }
    void cleanup() { m_client.reset(); }

    void aMessageThatIsThereStaysButTheNewerCopyIsStored()
    {
        store().addMessageToBothCaches(m_chat, message(5));
        Message edited = message(5);
        edited.text = "edited";
        store().addMessageToBothCaches(m_chat, edited);
        QCOMPARE(store().messageVersion(m_chat), 2);
        QCOMPARE(store().findLoadedMessage(m_chat, 5)->text, "5");
        QCOMPARE(m_client->storedMessage(m_chat, 5).text, "edited");
    }

    void anUpdateReachesBothListsAndWhatItShouldOfTheRow()
    {
        store().addMessageToBothCaches(m_chat, message(5));
        const MessageList before = store().getMessages(m_chat);
        const auto change = [](const Message &message) {
            Message changed = message;
            changed.text = "changed";
            changed.status = MessageStatus::read;
            return changed;
        };
        store().updateMessageInBothCaches(m_chat, 5, change, true);
        QCOMPARE(store().getMessages(m_chat).first()->text, "changed");
        QCOMPARE(store().getAllMessages(m_chat), store().getMessages(m_chat));
        QCOMPARE(before.first()->text, "5");
        QCOMPARE(m_client->storedMessage(m_chat, 5).text, "5");
        QCOMPARE(m_client->storedMessage(m_chat, 5).status, MessageStatus::read);
        store().updateMessageInBothCaches(m_chat, 5, change);
        QCOMPARE(m_client->storedMessage(m_chat, 5).text, "changed");
        store().setStatus(m_chat, 5, MessageStatus::delivered);             // word that comes late
        QCOMPARE(store().findLoadedMessage(m_chat, 5)->status, MessageStatus::read);
        QCOMPARE(m_client->storedMessage(m_chat, 5).status, MessageStatus::read);

        const int version = store().messageVersion(m_chat);
        store().updateMessageInBothCaches(m_chat, 6, change);
        QCOMPARE(store().messageVersion(m_chat), version + 1);
        QVERIFY(!m_client->isStored(m_chat, 6));
    }

    void theNewestThatIsLeftBecomesThePreview()
    {
        Chat chat;
        chat.id = m_chat;
        chat.lastMessage = message(5);
        m_client->chats().list().insertChat(chat);
        for (const qint64 id : {4, 5})
            store().addMessageToBothCaches(m_chat, message(id));
        resultOf(m_client->engine->database.upsertMessage(message(3)));

        store().removeMessageFromChat(m_chat, 3);               // not loaded: even its row stays
        QVERIFY(m_client->isStored(m_chat, 3));
        store().removeMessageFromChat(m_chat, 5);
        QCOMPARE(m_client->chats().list().getChat(m_chat)->lastMessage->id, 4);
        QVERIFY(store().isRecentlyDeleted(5));
        QVERIFY(!m_client->isStored(m_chat, 5));
        store().removeMessageFromChat(m_chat, 4);               // what is older is only stored
        QVERIFY(waitUntil([&] { return m_client->chats().list().getChat(m_chat)->lastMessage->id == 3; }));
    }

    void keepsTheNewestOfAChatThatNobodyHolds()
    {
        ManualClock clock;
        const auto unsent = std::make_shared<const Message>(messageOf(-7, m_chat, m_anna, Clock::current().now()));
        const MessageList all = MessageList{unsent} + numbered(300);
        store().setLists(m_chat, all, all);
        auto page = store().hold(m_chat);
        store().resetWindow(m_chat);
        store().noteDistant({message(1000)});                   // jumped to
        clock.advance(5min);
        QCOMPARE(store().getAllMessages(m_chat).size(), 301);
        QVERIFY(store().findDistant(1000));
        page.reset();
        clock.advance(1min);
        QVERIFY(!store().findDistant(1000));
        QCOMPARE(idsOf(store().getAllMessages(m_chat)), Ids{-7} + idsOf(all.last(200)));
        QCOMPARE(store().getMessages(m_chat).size(), 50);
        QVERIFY(store().hasMoreMessages(m_chat));

        store().keepAll();                                      // nothing is stored any more
        store().setLists(m_chat, all, all);
        store().resetWindow(m_chat);
        clock.advance(5min);
        QCOMPARE(store().getAllMessages(m_chat).size(), 301);
    }

    void theFirstShieldOfADeletedMessageCounts()
    {
        ManualClock clock;
        store().shieldRecentlyDeleted(5);
        clock.advance(50s);
        store().shieldRecentlyDeleted(5);
        for (qint64 id = 100; id < 300; ++id)                   // however many there are
            store().shieldRecentlyDeleted(id, 30s);
        QVERIFY(store().isRecentlyDeleted(5));
        clock.advance(10s);
        QVERIFY(!store().isRecentlyDeleted(5));
        QVERIFY(store().isRecentlyDeleted(299));
        store().unshield(299);
        QVERIFY(!store().isRecentlyDeleted(299));
    }

    void theWindowShrinksToTheNewestFifty_data()
    {
        QTest::addColumn<int>("loaded");
        QTest::addColumn<int>("shown");
        QTest::addColumn<bool>("hasMore");
        QTest::newRow("none") << 0 << 0 << false;
        QTest::newRow("few") << 30 << 30 << false;
        QTest::newRow("many") << 120 << 50 << true;
    }
    void theWindowShrinksToTheNewestFifty()
    {
        QFETCH(int, loaded);
        QFETCH(int, shown);
        const MessageList all = numbered(loaded);
        store().setLists(m_chat, all, all);
        store().setLoadingMore(m_chat, true);
        store().resetWindow(m_chat);
        QCOMPARE(store().getMessages(m_chat), all.last(shown));
        QTEST(store().hasMoreMessages(m_chat), "hasMore");
        QVERIFY(!store().isLoadingMore(m_chat));
        if (loaded > 0) {
            resultOf(store().expandWindowToMessage(m_chat, 1));
            QCOMPARE(store().getMessages(m_chat), all);
            QVERIFY(!store().hasMoreMessages(m_chat));
        }
    }

    void theWholeHistoryIsShownForASearch()
    {
        Ids written;
        for (int i = 0; i < 450; ++i)
            written.append(m_service.write(m_boris, m_chat, "hello"));
        Message unsent = messageOf(-1000, m_chat, m_anna, Clock::current().now().addDays(-3));
        unsent.status = MessageStatus::failed;                               // above the rest: no page can be asked for by its id
        const MessageList newest = shared({unsent, message(written.last())});
        store().setLists(m_chat, newest, newest);
        store().setHasMore(m_chat, true);

        m_service.on("GET", "/chats/*/messages").skip(1).once().answer(503);
        failureOf<std::exception>(store().expandWindowFully(m_chat));
        QCOMPARE(store().getMessages(m_chat), newest);
        QCOMPARE(store().getAllMessages(m_chat).size(), 202);

        resultOf(store().expandWindowFully(m_chat));
        Ids shown = idsOf(store().getMessages(m_chat));
        QVERIFY(shown.removeOne(-1000));
        QCOMPARE(shown, written);
        QVERIFY(!store().hasMoreMessages(m_chat));
    }

    void repliesFindWhatTheyAnswer()
    {
        const auto reply = [this](qint64 id, qint64 to) {
            Message answer = message(id);
            answer.replyToId = to;
            return answer;
        };
        store().addMessageToBothCaches(m_chat, message(1));
        store().addMessageToBothCaches(m_chat, message(2));
        Message newerCopy = message(2);
        newerCopy.text = "given";
        const MessageList given = shared({newerCopy, reply(3, 1), reply(4, 2), reply(5, 99), reply(6, 3)});
        const MessageList resolved = store().resolveReplyTo(m_chat, given);
        QCOMPARE(resolved[1]->replyTo->text, "1");
        QCOMPARE(resolved[2]->replyTo->text, "given");
        QVERIFY(!resolved[3]->replyTo);
        QCOMPARE(resolved[4]->replyTo->id, 3);
        QVERIFY(!resolved[4]->replyTo->replyTo);
        QVERIFY(!given[1]->replyTo);
    }

    void customEmojiAreSetAndTakenOut()
    {
        const QJsonArray entries{QJsonObject{{"id", 1}}};
        QCOMPARE(MessageStore::withCustomEmoji({}, entries), (QJsonObject{{"custom_emoji", entries}}));
        QCOMPARE(MessageStore::withCustomEmoji(QJsonObject{{"custom_emoji", entries}}, QJsonArray()), std::nullopt);
        QCOMPARE(MessageStore::withCustomEmoji(QJsonObject{{"custom_emoji", entries}, {"a", 1}}, std::nullopt),
                 (QJsonObject{{"a", 1}}));
    }

    void aMessageToJumpToIsFetchedWithWhatIsAboveIt()
    {
        Ids written;
        for (int i = 0; i < 40; ++i)
            written.append(m_service.write(m_boris, m_chat, "hello"));
        const qint64 wanted = written[35];
        QVERIFY(resultOf(store().ensureMessageCached(m_chat, wanted)));
        QCOMPARE(idsOf(m_client->stored(m_chat)), written.mid(6, 30));
        m_service.forgetRequests();
        QVERIFY(resultOf(store().bringMessageIntoWindow(m_chat, wanted)));      // stored by now
        QVERIFY(m_service.requests("GET", "/chats/*/messages").isEmpty());
        QVERIFY(!resultOf(store().bringMessageIntoWindow(m_chat, 999'999)));

        m_client->chats().setRepositoryReadsEnabled(false);
        m_service.forgetRequests();
        QVERIFY(!resultOf(store().bringMessageIntoWindow(m_chat, written.last())));
        QVERIFY(m_service.requests("GET", "/chats/*/messages").isEmpty());
    }

    void theChatOfAMessageIsKnownWhileItIsLoaded()
    {
        const auto chatOf = [this](qint64 id) { return store().chatOfMessage(id); };
        store().addMessageToBothCaches(m_chat, message(5));
        store().setLists(9, shared({message(6), message(7)}), {});
        QCOMPARE(chatOf(5), m_chat);
        QCOMPARE(chatOf(7), 9);
        store().forgetMessage(9, 6);
        QCOMPARE(chatOf(6), std::nullopt);
        store().dropChat(m_chat);
        QCOMPARE(chatOf(5), std::nullopt);
        store().addMessageToBothCaches(m_chat, message(5));
        QCOMPARE(chatOf(5), m_chat);
    }

    void theNewestTimeSeenOnlyMovesOn()
    {
        const QDateTime time = Clock::current().now();
        QVERIFY(!store().newestSeen(m_chat));
        store().noteNewestSeen(m_chat, time);
        store().noteNewestSeen(m_chat, time.addSecs(-1));
        QCOMPARE(store().newestSeen(m_chat), time);
    }
};

QTEST_GUILESS_MAIN(MessageStoreTest)
#include "message_store_test.moc"

#include "kit/test_account.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/sending/text_sender.h"
#include "service/domains/channels.h"
#include "services/sync/event_sync.h"

#include <QSignalSpy>

// Reactions between Anna's client and Boris, on both carriers, with lists that come too late.
class ReactionStateTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0, m_his = 0, m_mine = 0;
    std::unique_ptr<TestAccount> m_client;

    ChatProvider &chats() { return m_client->chats(); }
    ReactionState &reactions() { return chats().reactions(); }
    QStringList shown(qint64 messageId)                     // "who emoji"
    {
        QStringList shown;
        const MessagePtr message = chats().messages().findLoadedMessage(m_chat, messageId);
        for (const Reaction &reaction : message ? message->reactions : QList<Reaction>())
            shown.append(QString("%1 %2").arg(reaction.userId == m_anna ? "Anna" : reaction.userId ? "Boris" : "all", reaction.emoji));
        return shown;
    }
    QStringList stored(qint64 messageId)                    // at the service
    {
        return m_service.with([&](standin::World &world) {
            QStringList stored;
            for (const standin::Reaction &reaction : world.message(messageId).reactions)
                stored.append(QString("%1 %2").arg(reaction.user == m_anna ? "Anna" : "Boris", reaction.emoji));
            return stored;
        });
    }
    bool tap(const QString &emoji) { return resultOf(reactions().toggleReaction(m_his, emoji, "anna.jpg", "Anna")); }
    void react(qint64 messageId, const QString &emoji)
    {
        m_service.call(m_boris, "POST", QString("/messages/%1/react").arg(messageId), {{"emoji", emoji}});
    }
    void sendList(qint64 messageId, const QJsonArray &list)
    {
        m_service.sendToChat(m_chat, "message.reaction", {{"message_id", messageId}, {"user_id", m_boris}, {"reactions", list}});
    }

private slots:
    void initTestCase() { m_service.start(); }
    void init()
    {
        m_anna = m_service.addUser("Anna");
        m_boris = m_service.addUser("Boris");
        m_chat = m_service.personalChat(m_anna, m_boris);
        m_his = m_service.write(m_boris, m_chat, "his");
        m_mine = m_service.write(m_anna, m_chat, "mine");
        m_client = std::make_unique<TestAccount>(m_service, m_anna);
        m_client->open();
        resultOf(chats().loader().loadMessages(m_chat));
        m_service.forgetRequests();
    }
    void cleanup()
    {
        m_client.reset();
        m_service.setCapabilities({"write_v2", "read_v2", "multi_device_v2"});
    }

    void oneReactionAPerson_data()
    {
        QTest::addColumn<bool>("isQueued");
        QTest::newRow("through the outbox") << true;
        QTest::newRow("directly") << false;
    }
    void oneReactionAPerson()
    {
        QFETCH(bool, isQueued);
        QVERIFY(waitUntil([&] { return m_client->engine->sync.capabilities.supports("write_v2"); }));
        chats().setOutboxWritesEnabled(isQueued);
        const auto tapped = [&](const QString &emoji, bool isSet) {
            const QStringList wanted = isSet ? QStringList("Anna " + emoji) : QStringList();
            return tap(emoji) == isSet && shown(m_his) == wanted && waitUntil([&] { return stored(m_his) == wanted; });
        };
        QVERIFY(tapped("a", true));
        QVERIFY(tapped("b", true));
        QVERIFY(tapped("b", false));
        QCOMPARE(m_service.requests("POST", "/messages/*/react").size(), isQueued ? 0 : 3);
    }

    void theLastChoiceArrivesLast()
    {
        chats().setOutboxWritesEnabled(false);
        auto &first = m_service.on("POST", "/messages/*/react").once().hold();
        for (const char *emoji : {"a", "b"})
            reactions().toggleReaction(m_his, emoji, {}, {});
        QVERIFY(waitUntil([&] { return first.waiting() == 1; }));
        rest();
        QCOMPARE(m_service.requests("POST", "/messages/*/react").size(), 1);
        first.release();
        QVERIFY(waitUntil([&] { return stored(m_his) == QStringList("Anna b"); }));
    }

    void aMessageIsReactedToOnceItIsSent()
    {
        auto &sending = m_service.on("POST", "/v2/chats/*/messages").hold();
        auto &echo = m_service.events("message.sent").hold();
        QVERIFY(waitUntil([&] { return m_client->engine->sync.capabilities.supports("write_v2"); }));
        resultOf(chats().sender().sendMessage(m_chat, "new", {}));
        const qint64 tempId = chats().messages().getMessages(m_chat).constLast()->id;
        const auto tapTemp = [&] { return resultOf(reactions().toggleReaction(tempId, "a", {}, {})); };
        QVERIFY(!tapTemp());
        QVERIFY(shown(tempId).isEmpty());
        sending.release();
        sending.remove();
        echo.release();
        echo.remove();
        QVERIFY(waitUntil([&] { return !chats().messages().findLoadedMessage(m_chat, tempId); }));
        QVERIFY(tapTemp());
        const qint64 id = chats().messages().getMessages(m_chat).constLast()->id;
        QVERIFY(waitUntil([&] { return stored(id) == QStringList("Anna a"); }));
    }

    void aLateListChangesNothingOfMine()
    {
        const QJsonObject boris{{"user_id", m_boris}, {"emoji", "b"}}, anna{{"user_id", m_anna}, {"emoji", "a"}};
        QVERIFY(tap("a"));
        auto &unheard = m_service.events().leaveOut();
        react(m_his, "b");
        sendList(m_his, {boris});
        QVERIFY(waitUntil([&] { return shown(m_his).size() == 2; }));
        QCOMPARE(shown(m_his), (QStringList{"Boris b", "Anna a"}));
        QVERIFY(!tap("a"));
        react(m_his, "b");
        sendList(m_his, {anna});
        QVERIFY(waitUntil([&] { return shown(m_his).isEmpty(); }));
        unheard.remove();
    }

    void whereReactionsAreCountedTheServiceDecides_data()
    {
        QTest::addColumn<bool>("isRefused");
        QTest::newRow("accepted") << false;
        QTest::newRow("refused") << true;
    }
    void whereReactionsAreCountedTheServiceDecides()
    {
        QFETCH(bool, isRefused);
        sendList(m_his, {QJsonObject{{"emoji", "a"}, {"count", 5}}});
        QVERIFY(waitUntil([&] { return shown(m_his) == QStringList("all a"); }));
        auto &call = m_service.on("POST", "/messages/*/react");
        if (isRefused)
            call.answer(500);
        else
            call.answer(200, QJsonObject{{"reactions", QJsonArray{QJsonObject{{"emoji", "a"}, {"count", 5}},
                                                                  QJsonObject{{"emoji", "b"}, {"count", 1}}}}});
        QCoro::Task<bool> tapping = reactions().toggleReaction(m_his, "b", {}, {});
        QCOMPARE(shown(m_his), QStringList("all a"));
        QVERIFY(waitUntil([&] { return tapping.isReady(); }));
        QCOMPARE(resultOf(std::move(tapping)), !isRefused);
        QCOMPARE(shown(m_his), isRefused ? QStringList("all a") : (QStringList{"all a", "all b"}));
        call.remove();
    }

    // Everybody is told the same numbers, without a word on whose they are.
    void inAChannelTheUsersOwnChoiceStaysMarked()
    {
        const auto [chat, post] = m_service.with([this](standin::World &world) {
            const standin::Id channel = world.channels->add("News", "news", {});
            for (const standin::Id reader : {m_anna, m_boris})
                world.channels->subscribe(channel, reader);
            world.channels->post(channel, "Rain");
            const standin::Chat &chat = world.chats.rbegin()->second;
            return std::pair(chat.id, chat.lastMessageId());
        });
        resultOf(chats().list().loadChats());
        QVERIFY(waitUntil([&] { return chats().list().getChat(chat) && m_client->isOnline(); }));
        resultOf(chats().loader().loadMessages(chat));
        const auto own = [&] {                              // and how many have chosen the same
            QStringList marked;
            const MessagePtr message = chats().messages().findLoadedMessage(chat, post);
            for (const Reaction &reaction : message ? message->reactions : QList<Reaction>()) {
                if (reaction.reacted)
                    marked.append(QString("%1 %2").arg(reaction.emoji).arg(reaction.count));
            }
            return marked.join(", ");
        };
        const auto react = [&](standin::Id reader, const QString &emoji) {
            m_service.call(reader, "POST", QString("/messages/%1/react").arg(post), {{"emoji", emoji}});
        };
        QSignalSpy changes(&chats(), &ChatProvider::reactionChanged);
        QVERIFY(resultOf(reactions().toggleReaction(post, "a", {}, {})));
        react(m_boris, "a");
        QVERIFY(waitUntil([&] { return changes.count() == 4; }));       // by the events, and by their log
        QCOMPARE(own(), "a 2");

        react(m_anna, "a");                                 // taken back on another device
        react(m_anna, "b");
        QVERIFY(waitUntil([&] { return own() == "b 1"; }));
    }

    void remembersWhatTheUserHasNotSeen_data()
    {
        QTest::addColumn<bool>("isLookedAt");
        QTest::newRow("another chat is open") << false;
        QTest::newRow("the chat is open") << true;
    }
    void remembersWhatTheUserHasNotSeen()
    {
        QFETCH(bool, isLookedAt);
        if (isLookedAt)
            chats().setActiveChat(m_chat);
        QSignalSpy changes(&chats(), &ChatProvider::reactionChanged), news(&chats(), &ChatProvider::ownMessageReaction);
        react(m_mine, "b");
        react(m_his, "b");                                  // on his own message: no news
        // Each is told twice, by the event and by the log of events.
        QVERIFY(waitUntil([&] { return changes.count() == 4; }));
        QCOMPARE(news.count(), 1);
        QCOMPARE(news[0], (QVariantList{m_mine, m_boris}));
        QCOMPARE(reactions().getUnseenReactionIds(m_chat), QList<qint64>{m_mine});       // only a screen knows what is in sight

        react(m_mine, "b");                                 // taken back
        QVERIFY(waitUntil([&] { return changes.count() == 6; }));
        QVERIFY(reactions().getUnseenReactionIds(m_chat).isEmpty());
        QCOMPARE(news.count(), 1);
    }

    void tellsWhatTheUserHasSeen()
    {
        react(m_mine, "b");
        resultOf(chats().list().loadChats());
        reactions().addUnseenReaction(m_chat, m_his);
        reactions().addUnseenReaction(m_chat, m_mine);
        QCOMPARE(reactions().getUnseenReactionIds(m_chat), (QList<qint64>{m_mine, m_his}));
        QCOMPARE(chats().list().getChat(m_chat)->unseenReactionsCount, 1);
        reactions().consumeUnseenReaction(m_chat, m_mine);
        QCOMPARE(reactions().getUnseenReactionIds(m_chat), QList<qint64>{m_his});
        QCOMPARE(chats().list().getChat(m_chat)->unseenReactionsCount, 0);
        QVERIFY(waitUntil([&] { return m_service.requests("POST", "/chats/*/reactions/seen").size() == 1; }));
    }
};

QTEST_GUILESS_MAIN(ReactionStateTest)
#include "reaction_state_test.moc"

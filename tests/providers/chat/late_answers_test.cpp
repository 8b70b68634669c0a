#include "database/database_service.h"
#include "kit/passing_time.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_table.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "service/world/world.h"

#include <QSignalSpy>

using namespace std::chrono_literals;

static const QStringList everything{"write_v2", "read_v2", "multi_device_v2"};

// Answers that come after the word of something newer, and refusals of what is shown already. The time is the test's
// own, so each comes at its moment.
class LateAnswersTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<PassingTime> m_time;
    std::unique_ptr<TestAccount> m_client;
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0;

    ChatProvider &chats() { return m_client->chats(); }
    QString chatPath(const char *what) const { return QString("/chats/%1/%2").arg(m_chat).arg(what); }
    void call(standin::Id who, const QString &method, const QString &path, const QJsonObject &body = {})
    {
        m_service->call(who, method, path, body);
    }
    void react(standin::Id who, standin::Id message, const QString &emoji)
    {
        call(who, "POST", QString("/messages/%1/react").arg(message), {{"emoji", emoji}});
    }

    static QString line(const QString &text, const QString &status, const QStringList &reactions)
    {
        return text + ' ' + status + ' ' + reactions.join(' ');
    }
    QString described(const Message &message) const
    {
        QStringList reactions;
        for (const Reaction &reaction : message.reactions)
            reactions.append(reaction.emoji);
        // What others wrote has no status here that would matter.
        return line(message.text, message.userId == m_anna ? nameOf(message.status) : QString(), reactions);
    }
    QStringList held()                                      // by the service, oldest first
    {
        return m_service->with([this](standin::World &world) {
            QStringList held;
            const standin::Chat &chat = world.chat(m_chat);
            for (const auto &[id, message] : chat.messages) {
                if (!chat.member(m_anna)->sees(message))
                    continue;
                QStringList reactions;
                for (const standin::Reaction &reaction : message.reactions)
                    reactions.append(reaction.emoji);
                held.append(line(message.text, message.user == m_anna ? message.status() : QString(), reactions));
            }
            return held;
        });
    }
    QStringList stored()
    {
        QStringList stored;
        for (const Message &message : resultOf(m_client->engine->database.getMessages(m_chat, 1000)))
            stored.append(described(message));
        return stored;
    }
    QStringList shown()
    {
        QStringList shown;
        for (const MessagePtr &message : chats().messages().getMessages(m_chat))
            shown.append(described(*message));
        return shown;
    }
    QString storedMessage(standin::Id id)
    {
        const auto message = resultOf(m_client->engine->database.findMessage(id));
        return message ? described(*message) : QString();
    }

    void open()
    {
        m_client->show();
        m_time->pass(3s);
        chats().setActiveChat(m_chat);
        chats().loader().loadMessages(m_chat);
        m_time->pass(3s);
    }
    // All of the chat is stored, and memory holds its end.
    void openWithLongHistory()
    {
        open();
        chats().loader().loadOlderMessages(m_chat);
        m_time->pass(1s);
        m_client->close();
        open();
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_time = std::make_unique<PassingTime>(*m_service);
        m_service->start();
        m_anna = m_service->addUser("Anna");
        m_boris = m_service->addUser("Boris");
        m_chat = m_service->personalChat(m_anna, m_boris);
        m_client = std::make_unique<TestAccount>(*m_service, m_anna);
        m_time->watch(*m_client);
    }
    void cleanup()
    {
        m_client.reset();
        m_service.reset();
        m_time.reset();
    }

    void whatHappenedSinceCounts_data()
    {
        QTest::addColumn<QString>("question");
        QTest::addColumn<QString>("event");
        for (const char *question : {"newest page", "refresh", "older page", "one message"}) {
            for (const char *event : {"edited", "reacted", "read", "deleted", "cleared elsewhere", "cleared here", "chat deleted"})
                QTest::addRow("%s, %s", question, event) << QString(question) << QString(event);
        }
    }
    void whatHappenedSinceCounts()
    {
        QFETCH(QString, question);
        QFETCH(QString, event);
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        const auto his = m_service->write(m_boris, m_chat, "his");
        const bool isFarBack = question == "older page" || question == "one message";
        for (int i = 0; i < (isFarBack ? 50 : 0); ++i)
            m_service->write(m_boris, m_chat, "more");
        open();

        auto &slow = m_service->on("GET", chatPath("messages")).hold();
        if (question == "newest page")
            chats().loader().loadMessages(m_chat);
        else if (question == "refresh")
            chats().loader().refreshMessages(m_chat);
        else if (question == "older page")
            chats().loader().loadOlderMessages(m_chat);
        else
            chats().messages().ensureMessageCached(m_chat, his);
        m_time->pass(1s);
        QCOMPARE(slow.waiting(), 1);

        if (event == "edited")
            call(m_boris, "PUT", chatPath("messages/") + QString::number(his), {{"text", "changed"}});
        else if (event == "reacted")
            react(m_boris, mine, "👍");
        else if (event == "read")
            call(m_boris, "POST", chatPath("read"));
        else if (event == "deleted")
            call(m_boris, "DELETE", QString("/messages/%1?for_all=1").arg(his));
        else if (event == "cleared elsewhere")
            call(m_anna, "POST", chatPath("clear?for_all=0"));
        else if (event == "cleared here")
            chats().list().clearChat(m_chat, false);
        else
            chats().list().deleteChat(m_chat, false);
        m_time->pass(2s);
        slow.release();
        slow.remove();
        m_time->pass(5s);
        m_time->pass(60s);
        QStringList expected = held();
        if (question == "one message" && event == "deleted")    // what lies before it isn't asked for then
            expected.removeFirst();
        QCOMPARE(stored(), expected);
        if (!isFarBack)
            QCOMPARE(shown(), held());
    }

    void theAnswerToASendingUndoesNothing_data()
    {
        QTest::addColumn<QString>("event");
        for (const char *event : {"read, reacted to and edited", "cleared", "deleted"})
            QTest::newRow(event) << QString(event);
    }
    void theAnswerToASendingUndoesNothing()
    {
        QFETCH(QString, event);
        m_service->setCapabilities({});
        m_service->write(m_boris, m_chat, "hi");
        open();
        auto &slow = m_service->on("POST", chatPath("messages")).once().hold();
        chats().sender().sendMessage(m_chat, "mine", {});
        m_time->pass(1s);
        const qint64 id = chats().messages().getMessages(m_chat).constLast()->id;
        if (event == "cleared") {
            call(m_boris, "POST", chatPath("clear?for_all=1"));
        } else if (event == "deleted") {
            chats().actions().deleteMessage(m_chat, id, true);
        } else {
            call(m_boris, "POST", chatPath("read"));
            react(m_boris, id, "👍");
            chats().actions().editMessage(m_chat, id, "edited", {});
        }
        m_time->pass(2s);
        slow.release();
        m_time->pass(1s);
        QCOMPARE(stored(), held());
        QCOMPARE(shown(), held());
        const ChatPtr chat = chats().list().getChat(m_chat);
        const QString preview = chat && chat->lastMessage ? described(*chat->lastMessage) : QString();
        QCOMPARE(preview, held().isEmpty() ? QString() : held().constLast());
    }

    // The service has taken it at the first attempt and repeats what it said then. Nothing told of what has happened since.
    void aRepeatedAnswerBringsNothingBack_data()
    {
        QTest::addColumn<bool>("isQueued");
        QTest::addColumn<QString>("event");
        for (const char *event : {"deleted", "cleared", "nothing"}) {
            QTest::addRow("%s, through the outbox", event) << true << QString(event);
            QTest::addRow("%s, directly", event) << false << QString(event);
        }
    }
    void aRepeatedAnswerBringsNothingBack()
    {
        QFETCH(bool, isQueued);
        QFETCH(QString, event);
        m_service->setCapabilities(isQueued ? everything : QStringList());
        m_service->write(m_boris, m_chat, "hi");
        open();
        auto &silence = m_service->events("*").leaveOut();
        auto &lost = m_service->on("POST", isQueued ? "/v2/chats/*/messages" : chatPath("messages")).dropAnswer();
        chats().sender().sendMessage(m_chat, "mine", {});
        m_time->pass(1s);
        const auto mine = m_service->with([this](standin::World &world) { return world.chat(m_chat).messages.rbegin()->first; });
        if (event == "cleared")
            call(m_boris, "POST", chatPath("clear?for_all=1"));
        else if (event == "deleted")
            call(m_boris, "DELETE", QString("/messages/%1?for_all=1").arg(mine));
        chats().actions().editMessage(m_chat, chats().messages().lastTemporaryId(m_chat), "mine, too", {});
        for (int i = 0; i < 60; ++i)                            // the newest page doesn't tell
            m_service->write(m_boris, m_chat, "more");
        m_time->pass(40s);
        silence.remove();
        lost.remove();
        // Wrong answers of one moment are no proof, nor are other messages than those that were asked for, or no answer.
        const auto isQuestion = [](const auto &request) { return request.value("limit") == "1"; };
        auto &wrong = m_service->on("GET", chatPath("messages")).when(isQuestion).changeList([](QJsonArray &page) { page = {}; });
        QVERIFY(m_time->passUntil([this] { return chats().messages().temporaryMessages(m_chat).isEmpty(); }));
        m_time->pass(10s);
        wrong.remove();
        m_service->on("GET", chatPath("messages")).when(isQuestion).once().changeList([](QJsonArray &page) {
            for (QJsonValueRef message : page) {
                QJsonObject newer = message.toObject();
                newer["id"] = newer["id"].toInteger() + 1000;
                message = newer;
            }
        });
        m_service->on("GET", chatPath("messages")).when(isQuestion).once().answer(503);
        m_time->pass(150s);
        const bool isThere = event == "nothing";
        QCOMPARE(storedMessage(mine), isThere ? "mine, too sent " : "");
        QCOMPARE(bool(chats().messages().findLoadedMessage(m_chat, mine)), isThere);
        const QList<EncodedText> returned = chats().memory().takeLostEdits(m_chat);         // goes back into the field
        QCOMPARE(returned.value(0).text, isThere ? "" : "mine, too");
    }

    // The field still had it when its chat was cleared: nobody is to get it, and an edit doesn't change that.
    void aClearedTextStaysWithdrawnWhenItIsEdited()
    {
        m_service->setCapabilities({});
        open();
        chats().sender().sendMessage(m_chat, "mine", {});
        const qint64 id = chats().messages().getMessages(m_chat).constLast()->id;
        QVERIFY(id < 0);
        chats().list().clearChat(m_chat, false);
        chats().actions().editMessage(m_chat, id, "edited", {});
        m_time->pass(3s);
        QVERIFY(shown().isEmpty());
        QVERIFY(m_service->with([this](standin::World &world) { return world.chat(m_chat).messages.empty(); }));
    }

    void aRefusedReactionIsTakenBack_data()
    {
        QTest::addColumn<bool>("isQueued");
        QTest::newRow("through the outbox") << true;
        QTest::newRow("directly") << false;
    }
    void aRefusedReactionIsTakenBack()
    {
        QFETCH(bool, isQueued);
        m_service->setCapabilities(isQueued ? everything : QStringList());
        const auto his = m_service->write(m_boris, m_chat, "his");
        react(m_anna, his, "👍");
        open();
        m_service->on("POST", isQueued ? "/v2/messages/*/reactions" : "/messages/*/react").once().answer(403);
        chats().reactions().toggleReaction(his, "🔥", {}, {});
        QCOMPARE(shown(), QStringList{"his  🔥"});
        m_time->pass(3s);
        QCOMPARE(shown(), QStringList{"his  👍"});
        QCOMPARE(stored(), held());
    }

    void aRefusedClearBringsTheHistoryBack_data() { aRefusedReactionIsTakenBack_data(); }
    void aRefusedClearBringsTheHistoryBack()
    {
        QFETCH(bool, isQueued);
        m_service->setCapabilities(isQueued ? everything : QStringList());
        m_service->write(m_boris, m_chat, "his");
        open();
        m_service->on("POST", isQueued ? "/v2/chats/*/clear" : "/chats/*/clear").once().answer(403);
        chats().list().clearChat(m_chat, true);
        QVERIFY(shown().isEmpty());
        m_time->pass(3s);
        QCOMPARE(shown(), held());
        QCOMPARE(stored(), held());
        QVERIFY(chats().list().getChat(m_chat)->lastMessage);
    }

    // The service has done it all the same, and its event came before the connection broke.
    void aChangeWhoseAnswerIsLostShowsWhatTheServiceHolds_data()
    {
        QTest::addColumn<QString>("change");
        for (const char *change : {"edit", "delete", "react", "clear", "mute"})
            QTest::newRow(change) << QString(change);
    }
    void aChangeWhoseAnswerIsLostShowsWhatTheServiceHolds()
    {
        QFETCH(QString, change);
        m_service->setCapabilities({});
        m_service->write(m_boris, m_chat, "hi");
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        open();
        auto &lost = m_service->on("*", "**").when([](const standin::Request &request) { return request.method != "GET"; });
        lost.once().afterActing().answer(504).hold();
        if (change == "edit")
            chats().actions().editMessage(m_chat, mine, "mine, too", {});
        else if (change == "delete")
            chats().actions().deleteMessage(m_chat, mine, true);
        else if (change == "react")
            chats().reactions().toggleReaction(mine, "👍", {}, {});
        else if (change == "clear")
            chats().list().clearChat(m_chat, false);
        else
            chats().list().toggleMute(m_chat);
        m_time->pass(1s);
        lost.release();
        m_time->pass(5s);
        QCOMPARE(shown(), held());
        QCOMPARE(stored(), held());
        const auto isMuted = m_service->with([this](standin::World &world) { return world.chat(m_chat).member(m_anna)->isMuted; });
        QCOMPARE(chats().list().getChat(m_chat)->isMuted, isMuted);
    }

    void aReactionTakenBackElsewhereGoesAfterARestart()
    {
        const auto his = m_service->write(m_boris, m_chat, "his");
        for (int i = 0; i < 50; ++i)                            // no page brings it again
            m_service->write(m_boris, m_chat, "more");
        openWithLongHistory();
        chats().reactions().toggleReaction(his, "👍", {}, {});
        m_time->pass(3s);
        QCOMPARE(storedMessage(his), "his  👍");
        react(m_anna, his, "👍");
        m_time->pass(3s);
        m_client->close();
        open();
        QCOMPARE(storedMessage(his), "his  ");
    }

    void aReactionIsNewsOnce()
    {
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        open();
        chats().setActiveChat({});
        QSignalSpy news(&chats(), &ChatProvider::ownMessageReaction);
        auto &slow = m_service->on("GET", chatPath("messages")).hold();
        chats().loader().refreshMessages(m_chat);
        m_time->pass(1s);
        react(m_boris, mine, "👍");
        m_time->pass(2s);
        chats().reactions().consumeUnseenReaction(m_chat, mine);
        slow.release();
        slow.remove();
        m_time->pass(5s);
        QCOMPARE(news.count(), 1);
        QVERIFY(chats().reactions().getUnseenReactionIds(m_chat).isEmpty());
    }

    void whatIsOnlyStoredIsAMessageLikeAnyOther_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::newRow("second generation") << everything;
        QTest::newRow("first generation") << QStringList();
    }
    void whatIsOnlyStoredIsAMessageLikeAnyOther()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        m_service->events("message.edited").without({"event_id", "seq"});
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        const auto his = m_service->write(m_boris, m_chat, "his");
        open();
        const QString path = capabilities.isEmpty() ? "/chats/*/messages" : "/v2/chats/*/messages";
        QList<qint64> failed;
        auto &refusal = m_service->on("POST", path).answer(422);
        for (const char *text : {"first", "second"}) {
            chats().sender().sendMessage(m_chat, text, {});
            m_time->pass(1s);
            failed.append(chats().messages().temporaryMessages(m_chat).constLast()->id);
        }
        m_client->close();
        for (int i = 0; i < 250; ++i)
            m_service->write(m_boris, m_chat, "more");
        open();
        for (int i = 0; i < 5; ++i) {
            chats().loader().loadOlderMessages(m_chat);
            m_time->pass(1s);
        }
        m_client->close();
        open();
        QVERIFY(!chats().messages().findLoadedMessage(m_chat, mine) && !chats().messages().findLoadedMessage(m_chat, failed[0]));

        chats().actions().editMessage(m_chat, mine, "edited", {});
        chats().reactions().toggleReaction(his, "👍", {}, {});
        m_time->settle();
        QVERIFY(storedMessage(mine).startsWith("edited"));      // before the service has answered
        QCOMPARE(storedMessage(his), "his  👍");
        QVERIFY(resultOf(chats().actions().deleteMessage(m_chat, failed[0], true)));
        refusal.remove();
        chats().actions().retryMessage(m_chat, failed[1]);
        call(m_boris, "PUT", chatPath("messages/") + QString::number(his), {{"text", "his edit"}});
        m_time->pass(60s);
        QCOMPARE(stored(), held());
        QVERIFY(held().contains("his edit  👍") && held().constLast().startsWith("second"));
    }
};

QTEST_GUILESS_MAIN(LateAnswersTest)
#include "late_answers_test.moc"

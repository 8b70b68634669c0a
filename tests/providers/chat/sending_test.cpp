#include "database/database_service.h"
#include "kit/passing_time.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/uploads/media_uploads.h"
#include "service/domains/messages.h"
#include "service/world/world.h"
#include "utils/whole_file.h"

using namespace std::chrono_literals;

static const QStringList everything{"write_v2", "read_v2", "multi_device_v2"};

// A text reaches the other side once, in its place, whatever happens on its way.
class SendingTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    std::unique_ptr<PassingTime> m_time;
    standin::Id m_anna = 0, m_boris = 0, m_chat = 0;
    std::unique_ptr<TestAccount> m_annas, m_boriss;

    QStringList arrived() const                             // as the service keeps them
    {
        return m_service->with([this](standin::World &world) {
            QStringList texts;
            for (const auto &[id, message] : world.chat(m_chat).messages)
                texts.append(message.text);
            return texts;
        });
    }
    QStringList stored(TestAccount &client) const
    {
        QStringList texts;
        for (const Message &message : resultOf(client.engine->database.getMessages(m_chat, 100)))
            texts.append(message.text);
        return texts;
    }
    QString preview(TestAccount &client) const              // in the chat list
    {
        const ChatPtr chat = client.chats().list().getChat(m_chat);
        const bool isShown = chat && chat->lastMessage;
        return isShown && !chat->lastMessage->isTemporary() ? chat->lastMessage->text : QString();
    }
    bool isEverywhere(const QStringList &texts) const
    {
        return arrived() == texts && m_annas->texts(m_chat) == texts && m_boriss->texts(m_chat) == texts
            && preview(*m_annas) == texts.last() && preview(*m_boriss) == texts.last()
            && m_annas->chats().messages().temporaryMessages(m_chat).isEmpty();
    }
    QString whatIsWhere() const
    {
        return "service: " + arrived().join(' ') + "; Anna: " + m_annas->texts(m_chat).join(' ') + "; Boris: "
            + m_boriss->texts(m_chat).join(' ') + "; stored: " + stored(*m_annas).join(' ')
            + "; lists: " + preview(*m_annas) + ' ' + preview(*m_boriss);
    }

    bool isLastAnAnswer() const                             // to the message before it
    {
        return m_service->with([this](standin::World &world) {
            const auto &messages = world.chat(m_chat).messages;
            return messages.rbegin()->second.replyTo == std::next(messages.rbegin())->first;
        });
    }

    void open(TestAccount &client)
    {
        client.show();
        m_time->pass(3s);
        client.chats().setActiveChat(m_chat);
        client.chats().loader().loadMessages(m_chat);
        m_time->settle();
    }
    void write(const QStringList &texts)
    {
        for (const QString &text : texts)
            m_annas->chats().sender().sendMessage(m_chat, text, {});
    }

    void sendPicture(const QString &text = {}, const MessagePtr &answered = {})        // by Anna
    {
        QFile picture(m_annas->home.filePath("sea.png"));
        QVERIFY(picture.open(QIODevice::WriteOnly));
        picture.write("picture");
        picture.close();
        m_annas->chats().uploads().sendMediaInBubble({.chatId = m_chat, .filePath = picture.fileName(),
                                                      .attachmentType = "image", .fileSize = 7, .fileName = "sea.png", .text = text,
                                                      .replyTo = answered, .replyToId = answered ? std::optional(answered->id) : std::nullopt});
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
        m_service->write(m_boris, m_chat, "hi");
        m_annas = std::make_unique<TestAccount>(*m_service, m_anna);
        m_boriss = std::make_unique<TestAccount>(*m_service, m_boris);
        m_time->watch(*m_annas);
        m_time->watch(*m_boriss);
    }
    void cleanup()
    {
        m_annas.reset();
        m_boriss.reset();
        m_service.reset();
        m_time.reset();
    }

    void arrivesOnce_data()
    {
        QTest::addColumn<QStringList>("before");
        QTest::addColumn<QStringList>("after");
        QTest::addColumn<QString>("mishap");
        const QList<std::tuple<const char *, QStringList, QStringList>> generations{
            {"second", everything, everything}, {"first", {}, {}}, {"second to first", everything, {}}, {"first to second", {}, everything}};
        for (const auto &[generation, before, after] : generations) {
            for (const char *mishap : {"none", "offline", "cut", "answers lost", "refused", "restart", "killed",
                                       "late echo", "double echo", "no echo", "keyless echo"})
                QTest::addRow("%s: %s", generation, mishap) << before << after << mishap;
        }
    }
    void arrivesOnce()
    {
        QFETCH(QStringList, before);
        QFETCH(QStringList, after);
        QFETCH(QString, mishap);
        m_service->setCapabilities(before);
        open(*m_annas);
        open(*m_boriss);
        standin::EventRule *late = nullptr;
        QList<standin::Rule *> held;
        for (const char *path : {"/chats/*/messages", "/v2/chats/*/messages"}) {
            if (mishap == "answers lost")
                m_service->on("POST", path).times(2).dropAnswer();
            else if (mishap == "refused")
                m_service->on("POST", path).times(3).answer(503);
            else if (mishap == "killed")
                held << &m_service->on("POST", path).hold();
        }
        if (mishap == "offline" || mishap == "restart")
            m_service->stop();
        else if (mishap == "late echo")
            late = &m_service->events("message.sent").hold();
        else if (mishap == "double echo")
            m_service->events("message.sent").repeat(2);
        else if (mishap == "no echo")
            m_service->events("message.sent").leaveOut();
        else if (mishap == "keyless echo")
            m_service->events("message.sent").without({"client_op_id"});

        write({"ok", "ok"});
        if (mishap == "cut")
            m_service->cutSockets(m_anna);
        write({"then"});
        m_time->pass(1s);

        m_service->setCapabilities(after);
        if (mishap == "restart" || mishap == "killed") {
            m_annas->close();
            for (standin::Rule *rule : held) {
                rule->release();
                rule->remove();
            }
            if (mishap == "restart")
                m_service->start();
            open(*m_annas);
        } else {
            m_annas->engine->learnCapabilities();
            m_time->settle();
        }
        write({"last"});
        m_time->pass(1s);
        if (mishap == "offline")
            m_service->start();
        if (mishap == "no echo")
            m_service->cutSockets();                        // who comes back looks for what was missed
        if (late) {
            late->releaseReversed();
            late->remove();
        }

        const QStringList expected{"hi", "ok", "ok", "then", "last"};
        const bool isDone = m_time->passUntil([&] { return isEverywhere(expected); });
        QVERIFY2(isDone, qPrintable(whatIsWhere()));
        m_time->pass(70s);
        QVERIFY2(isEverywhere(expected) && stored(*m_annas) == expected, qPrintable(whatIsWhere()));
    }

    void aFewRefusalsChangeNoOrder_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::addColumn<int>("refusal");
        QTest::addColumn<int>("count");
        for (const int refusal : {429, 500, 503}) {
            for (const int count : {1, 4}) {
                QTest::addRow("through the outbox: %d, %d", refusal, count) << everything << refusal << count;
                QTest::addRow("directly: %d, %d", refusal, count) << QStringList() << refusal << count;
            }
        }
    }
    void aFewRefusalsChangeNoOrder()
    {
        QFETCH(QStringList, capabilities);
        QFETCH(int, refusal);
        QFETCH(int, count);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        m_service->on("POST", capabilities.isEmpty() ? "/chats/*/messages" : "/v2/chats/*/messages").times(count).answer(refusal);
        write({"0", "1", "2", "3", "4"});
        const QStringList expected{"hi", "0", "1", "2", "3", "4"};
        m_time->passUntil([&] { return arrived().size() == expected.size(); });
        QCOMPARE(arrived(), expected);
    }

    void longTroubleChangesNoOrder_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::addColumn<int>("refusal");
        QTest::addColumn<bool>("isForTexts");               // all else is answered
        for (const int refusal : {429, 500, 503}) {
            for (const bool isForTexts : {false, true}) {
                QTest::addRow("through the outbox: %d, %d", refusal, isForTexts) << everything << refusal << isForTexts;
                QTest::addRow("directly: %d, %d", refusal, isForTexts) << QStringList() << refusal << isForTexts;
            }
        }
    }
    void longTroubleChangesNoOrder()
    {
        QFETCH(QStringList, capabilities);
        QFETCH(int, refusal);
        QFETCH(bool, isForTexts);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        auto &trouble = m_service->on(isForTexts ? "POST" : "*", "**").answer(refusal);
        QStringList expected{"hi"};
        for (int i = 0; i < 8; ++i) {
            expected << QString::number(i);
            write({expected.last()});
            m_time->pass(140s, 1s);
        }
        trouble.remove();
        m_time->passUntil([&] { return arrived().size() == expected.size(); });
        QCOMPARE(arrived(), expected);
    }

    // What counts is how often the service was asked, not how long the machine was asleep.
    void aNapBetweenTwoAttemptsChangesNoOrder_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::newRow("through the outbox") << everything;
        QTest::newRow("directly") << QStringList();
    }
    void aNapBetweenTwoAttemptsChangesNoOrder()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        m_service->on("POST", capabilities.isEmpty() ? "/chats/*/messages" : "/v2/chats/*/messages").times(3).answer(503);
        write({"0", "1"});
        m_time->pass(1s);
        m_time->clock.sleep(7min);
        m_time->pass(5s);
        write({"2"});
        const QStringList expected{"hi", "0", "1", "2"};
        m_time->passUntil([&] { return arrived().size() == expected.size(); });
        QCOMPARE(arrived(), expected);
    }

    void aServiceInTroubleIsAskedLittleElse_data() { aNapBetweenTwoAttemptsChangesNoOrder_data(); }
    void aServiceInTroubleIsAskedLittleElse()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        m_service->on("POST", capabilities.isEmpty() ? "/chats/*/messages" : "/v2/chats/*/messages").answer(500);
        const auto asked = [this] { return m_service->requests("GET", "/v2/capabilities").size(); };
        const auto before = asked();
        for (int i = 0; i < 10; ++i) {
            write({QString::number(i)});
            m_time->pass(6s);
        }
        QVERIFY2(asked() - before <= 6, qPrintable(QString::number(asked() - before)));
    }

    // They have talked on by the time the connection breaks and comes back.
    void whatWasRefusedIsOver_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::addColumn<QString>("deed");
        for (const char *deed : {"write", "edit", "delete", "clear"}) {
            QTest::addRow("%s, through the outbox", deed) << everything << deed;
            QTest::addRow("%s, directly", deed) << QStringList() << deed;
        }
    }
    void whatWasRefusedIsOver()
    {
        QFETCH(QStringList, capabilities);
        QFETCH(QString, deed);
        m_service->setCapabilities(capabilities);
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        open(*m_annas);
        auto &refusal = m_service->on("*", "**").when([](const standin::Request &request) { return request.method != "GET"; })
                            .from(m_anna).answer(422);
        if (deed == "write")
            write({"refused"});
        else if (deed == "edit")
            m_annas->chats().actions().editMessage(m_chat, mine, "changed", {});
        else if (deed == "delete")
            m_annas->chats().actions().deleteMessage(m_chat, mine, true);
        else
            m_annas->chats().list().clearChat(m_chat, true);
        m_time->pass(3s);
        refusal.remove();
        m_service->write(m_boris, m_chat, "more");
        m_time->pass(20s);
        m_service->cutSockets();
        m_time->pass(30s);
        const QStringList expected{"hi", "mine", "more"};
        QCOMPARE(arrived(), expected);
        const MessageList unsent = m_annas->chats().messages().temporaryMessages(m_chat);
        QCOMPARE(unsent.size(), deed == "write" ? 1 : 0);
        QVERIFY(unsent.isEmpty() || unsent.first()->status == MessageStatus::failed);
        QCOMPARE(m_annas->texts(m_chat).filter(QRegularExpression("^(?!refused)")), expected);
    }

    // The connection broke before the old text could be asked for.
    void aRefusedEditIsTakenBackAtTheNextConnection()
    {
        const auto mine = m_service->write(m_anna, m_chat, "mine");
        open(*m_annas);
        auto &reading = m_service->on("GET", "/chats/*/messages").answer(503);
        m_service->on("PATCH", "/v2/messages/*").once().answer(403);
        m_annas->chats().actions().editMessage(m_chat, mine, "changed", {});
        m_time->pass(12s);
        m_annas->close();
        reading.remove();
        for (int i = 0; i < 60; ++i)
            m_service->write(m_boris, m_chat, "more");
        m_annas->show();
        m_time->pass(20s);
        QCOMPARE(resultOf(m_annas->engine->database.findMessage(mine))->text, "mine");
    }

    void anOpenChatThatWasRefusedComesAllTheSame()
    {
        m_service->setCapabilities({});
        m_service->write(m_boris, m_chat, "again");
        auto &refusals = m_service->on("GET", "/chats/*/messages").answer(503);
        open(*m_annas);
        QCOMPARE(m_annas->texts(m_chat), QStringList{"again"});         // the chat list knows that one
        refusals.remove();
        const QStringList all{"hi", "again"};
        QVERIFY(m_time->passUntil([&] { return m_annas->texts(m_chat) == all; }));
    }

    void answersMayTakeLong()
    {
        open(*m_annas);
        auto &slow = m_service->on("POST", "/v2/chats/*/messages").hold();
        write({"1", "2", "3"});
        m_time->pass(65s);
        QCOMPARE(arrived(), (QStringList{"hi", "1", "2", "3"}));
        QCOMPARE(slow.count(), 3);
        QVERIFY(m_annas->chats().messages().temporaryMessages(m_chat).isEmpty());
    }

    void aClockThatIsSetBackChangesNoOrder_data() { aTextOfAClearedChatIsNotSent_data(); }
    void aClockThatIsSetBackChangesNoOrder()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        m_service->stop();
        write({"1"});
        m_time->pass(1s);
        m_time->clock.set(m_time->clock.now().addSecs(-3600));
        write({"2", "3"});
        m_time->pass(1s);
        m_service->start();
        const QStringList expected{"hi", "1", "2", "3"};
        m_time->passUntil([&] { return arrived().size() == expected.size(); });
        QCOMPARE(arrived(), expected);
    }

    // No text waits for a picture. Once both are there, both sides show them in the same order.
    void aSlowPictureComesAfterTheWordsAboutIt()
    {
        open(*m_annas);
        open(*m_boriss);
        auto &slow = m_service->on("POST", "/files/check-hash").hold();
        sendPicture("sea");
        m_time->pass(5s);
        write({"look"});
        m_time->pass(5s);
        QCOMPARE(arrived(), (QStringList{"hi", "look"}));
        slow.release();
        m_time->pass(2s);
        const QStringList expected{"hi", "look", "sea"};
        QVERIFY2(isEverywhere(expected) && stored(*m_annas) == expected, qPrintable(whatIsWhere()));
    }

    void aForwardedCopyReplacesNothingThatWaits_data() { aTextOfAClearedChatIsNotSent_data(); }
    void aForwardedCopyReplacesNothingThatWaits()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        const auto friends = m_service->group("Friends", m_anna, {m_boris});
        const auto ok = m_service->write(m_boris, friends, "ok");
        const auto cat = m_service->sendFile(m_boris, friends, "cat.png", "cat");
        m_time->pass(1s);

        auto &slow = m_service->on("POST", "/files/check-hash").hold();
        sendPicture();
        m_service->on("POST", capabilities.isEmpty() ? "/chats/*/messages" : "/v2/chats/*/messages").once().answer(422);
        write({"ok"});
        m_time->pass(1s);
        m_annas->chats().actions().forwardMessages({ok, cat}, {m_chat});
        m_time->pass(1s);
        const MessageList waiting = m_annas->chats().messages().temporaryMessages(m_chat);
        QCOMPARE(waiting.size(), 2);
        for (const MessagePtr &message : m_annas->chats().messages().getMessages(m_chat))
            QVERIFY(message->isTemporary() || message->attachments.value(0).localFilePath.isEmpty());
        slow.release();
    }

    void aForwardWhoseAnswerIsLostArrivesOnce_data()
    {
        QTest::addColumn<bool>("hasArrived");
        QTest::newRow("it has arrived") << true;
        QTest::newRow("it hasn't") << false;
    }
    void aForwardWhoseAnswerIsLostArrivesOnce()
    {
        QFETCH(bool, hasArrived);
        open(*m_annas);
        const auto friends = m_service->group("Friends", m_anna, {m_boris});
        m_time->pass(1s);
        auto &forward = m_service->on("POST", "/messages/forward").once();
        if (hasArrived)
            forward.dropAnswer();
        else
            forward.dropConnection();
        m_service->events("message.sent").leaveOut();
        const qint64 hi = m_annas->chats().messages().getMessages(m_chat).constFirst()->id;
        const Deferred<> answer;
        detail::forward(m_annas->chats().actions().forwardMessages({hi}, {friends}), answer);
        m_time->pass(20s);
        QVERIFY(answer.isReady());
        bool isThere = true;
        try {
            answer.get();
        } catch (const std::exception &) {
            isThere = false;
        }
        QCOMPARE(isThere, hasArrived);
    }

    void aPictureComesAfterTheTextsBeforeIt_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::addColumn<int>("minutesClosed");             // none: the program goes on
        QTest::addColumn<bool>("isRefused");                // only the first text is, by a service that is there
        for (const bool isQueued : {true, false}) {
            const QStringList offered = isQueued ? everything : QStringList();
            QTest::addRow("%s", isQueued ? "queued" : "direct") << offered << 0 << false;
            QTest::addRow("%s, killed", isQueued ? "queued" : "direct") << offered << 1 << false;
            QTest::addRow("%s, killed long ago", isQueued ? "queued" : "direct") << offered << 12 << false;
            QTest::addRow("%s, refused without end", isQueued ? "queued" : "direct") << offered << 0 << true;
        }
    }
    void aPictureComesAfterTheTextsBeforeIt()
    {
        QFETCH(int, minutesClosed);
        QFETCH(bool, isRefused);
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        if (isRefused) {
            for (const char *path : {"/chats/*/messages", "/v2/chats/*/messages"})
                m_service->on("POST", path).answer(503);
        } else {
            m_service->stop();
        }
        write({"one", "two"});
        m_time->pass(1s);
        sendPicture("sea");
        m_time->pass(20s);
        if (isRefused) {
            QCOMPARE(arrived(), QStringList{"hi"});
            m_time->pass(12min, 1s);
            QCOMPARE(arrived(), (QStringList{"hi", "sea"}));
            return;
        }
        QVERIFY(!m_annas->chats().sender().hasActiveSends());       // nobody is kept from changing the account
        if (minutesClosed > 0)
            m_annas->close();
        m_time->pass(std::chrono::minutes(minutesClosed), 1s);
        m_service->start();
        auto &socket = m_service->on("GET", "/app/*").answer(503);              // its connection picks texts up, too
        if (minutesClosed > 0)
            open(*m_annas);
        socket.remove();
        m_time->passUntil([&] { return arrived().size() == 4; });
        QCOMPARE(arrived(), (QStringList{"hi", "one", "two", "sea"}));
    }

    // The outbox gives a text up after ten minutes.
    void whatWaitedTooLongGoesFirst_data()
    {
        QTest::addColumn<int>("seconds");               // between the new message and the network
        QTest::addColumn<QString>("kind");
        QTest::newRow("written just before the network is back") << 1 << "text";
        QTest::newRow("just after") << -1 << "text";
        QTest::newRow("an answer, just before") << 1 << "answer";
        QTest::newRow("a picture, just before") << 1 << "picture";
        QTest::newRow("a picture, just after") << -1 << "picture";
    }
    void whatWaitedTooLongGoesFirst()
    {
        QFETCH(int, seconds);
        QFETCH(QString, kind);
        open(*m_annas);
        m_service->stop();
        write({"old"});
        m_time->pass(12min, 1s);
        if (seconds < 0)
            m_service->start();
        const MessagePtr old = m_annas->chats().messages().temporaryMessages(m_chat).constFirst();
        if (kind == "picture")
            sendPicture("new");
        else if (kind == "answer")
            m_annas->chats().sender().sendMessage(m_chat, "new", {.replyTo = old, .replyToId = old->id});
        else
            write({"new"});
        m_time->pass(1s);
        if (seconds > 0)
            m_service->start();
        const QStringList expected{"hi", "old", "new"};
        m_time->passUntil([&] { return arrived().size() == expected.size(); });
        QCOMPARE(arrived(), expected);
        QCOMPARE(isLastAnAnswer(), kind == "answer");
    }

    // Given up by a service that was there all the time: only its author, or the next connection, sends it again.
    void whoWritesOnSendsNothingThatHasFailed_data()
    {
        QTest::addColumn<QString>("kind");
        for (const char *kind : {"text", "sticker", "picture"})
            QTest::newRow(kind) << kind;
    }
    void whoWritesOnSendsNothingThatHasFailed()
    {
        QFETCH(QString, kind);
        open(*m_annas);
        auto &refusals = m_service->on("POST", "/v2/chats/*/messages").answer(503);
        write({"old"});
        m_time->pass(12min, 1s);
        refusals.remove();
        if (kind == "text")
            write({"new"});
        else if (kind == "sticker")
            m_annas->chats().sender().sendMessage(m_chat, {}, {.stickerPath = "stickers/1.webp"});
        else
            sendPicture("new");
        m_time->pass(70s);
        const QString fresh = kind == "sticker" ? QString() : "new";
        QCOMPARE(arrived(), (QStringList{"hi", fresh}));
        m_service->cutSockets();
        m_time->pass(30s);
        QCOMPARE(arrived(), (QStringList{"hi", fresh, "old"}));
    }

    // Who answers it wants it there.
    void anAnswerTakesAlongWhatHasFailed_data()
    {
        QTest::addColumn<bool>("isPicture");
        QTest::newRow("a text") << false;
        QTest::newRow("a picture") << true;
    }
    void anAnswerTakesAlongWhatHasFailed()
    {
        QFETCH(bool, isPicture);
        open(*m_annas);
        auto &refusals = m_service->on("POST", "/v2/chats/*/messages").answer(503);
        write({"old"});
        m_time->pass(12min, 1s);
        refusals.remove();
        const MessagePtr old = m_annas->chats().messages().temporaryMessages(m_chat).constFirst();
        QCOMPARE(old->status, MessageStatus::failed);
        if (isPicture)
            sendPicture("new", old);
        else
            m_annas->chats().sender().sendMessage(m_chat, "new", {.replyTo = old, .replyToId = old->id});
        m_time->pass(10s);
        QCOMPARE(arrived(), (QStringList{"hi", "old", "new"}));
        QVERIFY(isLastAnAnswer());
    }

    // But what was written while that text was still on its way stays behind it, and an answer keeps its quote.
    void whatWaitsBehindATextThatFailsDoesNotOvertakeIt_data()
    {
        QTest::addColumn<bool>("isPicture");
        QTest::addColumn<std::chrono::minutes>("trouble");
        for (const auto trouble : {7min, 12min}) {          // the outbox gives it up in between
            QTest::addRow("an answer, %d min", int(trouble.count())) << false << trouble;
            QTest::addRow("a picture, %d min", int(trouble.count())) << true << trouble;
        }
    }
    void whatWaitsBehindATextThatFailsDoesNotOvertakeIt()
    {
        QFETCH(bool, isPicture);
        QFETCH(std::chrono::minutes, trouble);
        open(*m_annas);
        auto &refusals = m_service->on("POST", "**").answer(503);
        write({"old"});
        m_time->pass(10s);
        const MessagePtr old = m_annas->chats().messages().temporaryMessages(m_chat).constFirst();
        if (isPicture)
            sendPicture("new", old);
        else
            m_annas->chats().sender().sendMessage(m_chat, "new", {.replyTo = old, .replyToId = old->id});
        m_time->pass(trouble, 1s);
        refusals.remove();
        m_time->pass(3min, 1s);
        QCOMPARE(arrived(), (QStringList{"hi", "old", "new"}));
        QVERIFY(isLastAnAnswer());
    }

    // The outbox stood still while the text went directly. It goes out again only where nobody was signed in.
    void whatWasRefusedDirectlyIsOverForTheOutbox_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QStringList>("expected");
        QTest::newRow("refused") << 422 << QStringList{"hi"};
        QTest::newRow("nobody was signed in") << 401 << QStringList{"hi", "refused"};
    }
    void whatWasRefusedDirectlyIsOverForTheOutbox()
    {
        QFETCH(int, status);
        QFETCH(QStringList, expected);
        open(*m_annas);
        m_service->stop();
        write({"refused"});
        m_time->pass(1s);
        m_annas->close();
        m_service->start();
        m_service->setCapabilities({});
        auto &refusal = m_service->on("POST", "/chats/*/messages").answer(status);
        open(*m_annas);
        m_time->pass(10s);
        QVERIFY(refusal.count() > 0);
        refusal.remove();
        m_service->setCapabilities(everything);
        m_annas->engine->learnCapabilities();
        m_time->pass(70s);
        QCOMPARE(arrived(), QStringList{"hi"});
        m_annas->close();
        open(*m_annas);
        m_time->pass(10s);
        QCOMPARE(arrived(), expected);
    }

    // The service can't cope with that one text, and says so without end.
    void nothingWaitsForeverForATextThatIsNeverTaken_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::addColumn<bool>("isPicture");
        QTest::addColumn<int>("refusal");                   // 0: it never answers
        QTest::addColumn<bool>("hasSocket");                // some proxies refuse it
        for (const auto &[refusal, hasSocket] : {std::pair(500, true), std::pair(503, true), std::pair(503, false)}) {
            for (const bool isPicture : {false, true}) {
                QTest::addRow("through the outbox, %d, %d, %d", isPicture, refusal, hasSocket) << everything << isPicture << refusal << hasSocket;
                QTest::addRow("directly, %d, %d, %d", isPicture, refusal, hasSocket) << QStringList() << isPicture << refusal << hasSocket;
            }
        }
        QTest::newRow("through the outbox, without an answer") << everything << false << 0 << true;
    }
    void nothingWaitsForeverForATextThatIsNeverTaken()
    {
        QFETCH(QStringList, capabilities);
        QFETCH(bool, isPicture);
        QFETCH(int, refusal);
        QFETCH(bool, hasSocket);
        m_service->setCapabilities(capabilities);
        if (!hasSocket)
            m_service->on("GET", "/app/*").answer(503);
        open(*m_annas);
        write({"a question"});
        const MessagePtr question = m_annas->chats().messages().temporaryMessages(m_chat).constFirst();
        const auto isQuestion = [key = question->clientOpId().toLatin1()](const auto &request) { return request.header("idempotency-key") == key; };
        standin::Rule &rule = m_service->on("POST", "**").when(isQuestion).answer(refusal > 0 ? refusal : 503);
        if (refusal == 0)
            rule.hold();
        m_time->pass(1s);
        if (isPicture)
            sendPicture("an answer", question);
        else
            m_annas->chats().sender().sendMessage(m_chat, "an answer", {.replyTo = question, .replyToId = question->id});
        m_time->pass(4min, 1s);
        QCOMPARE(arrived(), QStringList{"hi"});             // it would lose its quote
        m_time->pass(2min, 1s);
        QCOMPARE(arrived(), (QStringList{"hi", "an answer"}));
        m_service->cutSockets();                            // the next connection tries the question again
        m_time->pass(15s);
        write({"more"});
        m_time->pass(10min, 1s);
        QCOMPARE(arrived(), (QStringList{"hi", "an answer", "more"}));
    }

    void filesOfOneGoWaitForEachOther_data()
    {
        QTest::addColumn<int>("refusal");                   // of the first; 0: the line is gone
        QTest::addColumn<int>("times");
        QTest::addColumn<QStringList>("soon");
        QTest::addColumn<QStringList>("later");
        const QStringList none{"hi"}, all{"hi", "1", "2", "3"}, others{"hi", "2", "3"};
        QTest::newRow("taken within a minute") << 503 << 3 << none << all;
        QTest::newRow("never taken") << 503 << 1000 << none << others;
        QTest::newRow("refused") << 403 << 1 << others << others;
        QTest::newRow("without a line") << 0 << 0 << none << all;
    }
    void filesOfOneGoWaitForEachOther()
    {
        QFETCH(int, refusal);
        QFETCH(int, times);
        open(*m_annas);
        const QDateTime sentAt = m_time->clock.now();
        for (const QString text : {"1", "2", "3"}) {
            const QString path = m_annas->home.filePath(text + ".txt");
            QVERIFY(WholeFile(path).put(text.toLatin1()));
            m_annas->chats().uploads().sendMediaInBubble({.chatId = m_chat, .filePath = path, .attachmentType = "file", .fileSize = 1,
                                                          .fileName = text + ".txt", .text = text, .sendAsFile = true, .sentAt = sentAt});
        }
        const QByteArray key = m_annas->chats().messages().temporaryMessages(m_chat).constFirst()->clientOpId().toLatin1();
        const auto isFirst = [key](const auto &request) { return request.header("idempotency-key") == key; };
        if (refusal > 0)
            m_service->on("POST", "/chats/*/media").when(isFirst).times(times).answer(refusal);
        else
            m_service->stop();
        m_time->pass(50s, 1s);
        QTEST(arrived(), "soon");
        if (refusal == 0)
            m_service->start();
        m_time->pass(1min, 1s);
        QTEST(arrived(), "later");
    }

    // Some proxies let no socket through, some lines break every few minutes; and somebody writes on all the time.
    void whoWritesOnIsNotHeldBackForever_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::addColumn<bool>("hasSocket");
        QTest::addColumn<bool>("isLineBad");
        for (const auto &[carrier, capabilities] : {std::pair("through the outbox", everything), std::pair("directly", QStringList())}) {
            QTest::addRow("%s", carrier) << capabilities << true << false;
            QTest::addRow("%s, without a socket", carrier) << capabilities << false << false;
            QTest::addRow("%s, on a bad line", carrier) << capabilities << true << true;
            QTest::addRow("%s, on a bad line without a socket", carrier) << capabilities << false << true;
        }
    }
    void whoWritesOnIsNotHeldBackForever()
    {
        QFETCH(QStringList, capabilities);
        QFETCH(bool, hasSocket);
        QFETCH(bool, isLineBad);
        m_service->setCapabilities(capabilities);
        if (!hasSocket)
            m_service->on("GET", "/app/*").answer(503);
        open(*m_annas);
        write({"never taken"});
        const QByteArray key = m_annas->chats().messages().temporaryMessages(m_chat).constFirst()->clientOpId().toLatin1();
        m_service->on("POST", "**").when([key](const auto &request) { return request.header("idempotency-key") == key; }).answer(503);
        QStringList expected{"hi"};
        for (int minute = 0; minute < 40; ++minute) {
            if (minute % 8 == 0) {
                expected << QString::number(expected.size());
                write({expected.last()});
            }
            if (isLineBad && minute % 3 == 2) {
                m_service->stop();
                m_time->pass(20s, 1s);
                m_service->start();
            }
            m_time->pass(1min, 1s);
        }
        QCOMPARE(arrived(), expected);
    }

    // In an aeroplane, say.
    void whatWasWrittenWithoutALineKeepsItsOrder_data()
    {
        QTest::addColumn<QList<int>>("minutes");            // after each text
        QTest::newRow("now and then") << QList{25, 25, 25, 0};
        QTest::newRow("two long ago") << QList{3, 15, 20};
        QTest::newRow("close together, long ago") << QList{5, 4, 24};
    }
    void whatWasWrittenWithoutALineKeepsItsOrder()
    {
        QFETCH(QList<int>, minutes);
        open(*m_annas);
        m_service->stop();
        QStringList expected{"hi"};
        for (const int pause : minutes) {
            expected << QString::number(expected.size());
            write({expected.last()});
            m_time->pass(std::chrono::minutes(pause) + 1s, 1s);
        }
        m_service->on("POST", "/chats/*/messages").once().answer(503);          // the outbox may be quicker
        m_service->start();
        m_time->passUntil([&] { return arrived().size() == expected.size(); });
        QCOMPARE(arrived(), expected);
    }

    // The connection is there before their chat has been read.
    void whatWasWrittenYesterdayGoesOutWithTheFirstConnection()
    {
        open(*m_annas);
        m_service->stop();
        write({"1", "2"});
        m_time->pass(1s);
        m_annas->close();
        m_time->pass(70min, 1min);
        m_service->start();
        auto &slow = m_service->on("GET", "/chats/*/messages").hold();
        auto &first = m_service->on("POST", "/chats/*/messages").once().hold();
        m_annas->show();
        m_time->pass(5s);
        slow.release();
        slow.remove();
        m_time->pass(10s);
        first.release();
        m_time->pass(20s);
        QCOMPARE(arrived(), (QStringList{"hi", "1", "2"}));
    }

    // Nobody has seen it since: its chat wasn't open when the connection came back.
    void whatFailedLongAgoStaysWhereItIs()
    {
        open(*m_annas);
        m_service->stop();
        write({"long ago"});
        m_time->pass(12min, 1s);
        m_annas->close();
        m_time->pass(3h, 1min);
        m_service->start();
        for (int i = 0; i < 60; ++i)
            m_service->write(m_boris, m_chat, "more");
        auto &socket = m_service->on("GET", "/app/*").answer(503);
        open(*m_annas);
        write({"today"});
        m_time->pass(5s);
        socket.remove();
        m_time->pass(20s);
        QVERIFY(arrived().last() == "today" && !arrived().contains("long ago"));
    }

    void whatTheOutboxHasGivenUpDoesNotSeemToBeOnItsWay()
    {
        open(*m_annas);
        m_service->stop();
        write({"old"});
        m_time->pass(1s);
        m_annas->close();
        m_time->pass(70min, 1min);
        m_service->start();
        m_service->on("GET", "/app/*").answer(503);
        m_service->on("POST", "/v2/chats/*/messages").answer(422);
        open(*m_annas);
        m_annas->chats().sender().sendMessage(m_chat, {}, {.stickerPath = "stickers/1.webp"});
        m_time->pass(20s);
        for (const MessagePtr &message : m_annas->chats().messages().temporaryMessages(m_chat))
            QVERIFY(message->status != MessageStatus::sending);
    }

    void whatWasGivenUpNeedsNoSocketToGoOut_data()
    {
        QTest::addColumn<bool>("isRestarted");
        QTest::newRow("after an outage") << false;
        QTest::newRow("in the next run") << true;
    }
    void whatWasGivenUpNeedsNoSocketToGoOut()
    {
        QFETCH(bool, isRestarted);
        m_service->on("GET", "/app/*").answer(503);
        open(*m_annas);
        m_service->stop();
        m_annas->chats().setOffline(true);
        write({"one", "two"});
        m_time->pass(12min, 1s);
        for (const MessagePtr &message : m_annas->chats().messages().temporaryMessages(m_chat))
            QCOMPARE(message->status, MessageStatus::failed);
        if (isRestarted)
            m_annas->close();
        m_service->start();
        if (isRestarted)
            open(*m_annas);
        else
            m_annas->chats().setOffline(false);
        m_time->pass(10s);
        QCOMPARE(arrived(), (QStringList{"hi", "one", "two"}));
    }

    // Without an outbox a text is given up after an hour, when its chat is opened, until the next connection.
    void whatWasWrittenAnHourAgoGoesFirst_data()
    {
        QTest::addColumn<bool>("isPicture");
        QTest::newRow("before a text") << false;
        QTest::newRow("before a picture") << true;
    }
    void whatWasWrittenAnHourAgoGoesFirst()
    {
        QFETCH(bool, isPicture);
        m_service->setCapabilities({});
        open(*m_annas);
        m_service->stop();
        const QStringList old{"1", "2", "3", "4", "5", "6", "7", "8"};
        write(old);
        m_time->pass(1s);
        m_annas->close();
        m_time->pass(70min, 1min);
        m_service->start();
        auto &socket = m_service->on("GET", "/app/*").answer(503);
        open(*m_annas);
        if (isPicture)
            sendPicture("new");
        else
            write({"new"});
        m_time->pass(5s);
        socket.remove();
        const QStringList expected = QStringList("hi") + old + QStringList("new");
        m_time->passUntil([&] { return arrived().size() == expected.size(); });
        QCOMPARE(arrived(), expected);
    }

    void whatIsLeftOfTheLastRunGoesFirst_data()
    {
        QTest::addColumn<QStringList>("before");
        QTest::addColumn<QStringList>("after");
        QTest::addColumn<bool>("isAnswered");           // what the service offers is known when the new text is written
        QTest::newRow("in the outbox") << everything << everything << false;
        QTest::newRow("in an outbox that stopped") << everything << QStringList() << false;
        QTest::newRow("without any carrier") << QStringList() << everything << true;
    }
    void whatIsLeftOfTheLastRunGoesFirst()
    {
        QFETCH(QStringList, before);
        QFETCH(QStringList, after);
        QFETCH(bool, isAnswered);
        m_service->setCapabilities(before);
        open(*m_annas);
        m_service->stop();
        write({"of the last run"});
        m_time->pass(1s);
        m_annas->close();
        m_service->start();
        m_service->setCapabilities(after);
        auto &question = m_service->on("GET", "/v2/capabilities").hold();
        auto &socket = m_service->on("GET", "/app/*").answer(503);              // nothing else picks it up at once
        m_annas->show();
        m_time->settle();
        if (isAnswered) {
            question.release();
            m_time->settle();
        }
        write({"new"});
        m_time->pass(3s);
        question.release();
        question.remove();
        socket.remove();
        const QStringList expected{"hi", "of the last run", "new"};
        m_time->passUntil([&] { return arrived().size() == expected.size(); });
        QCOMPARE(arrived(), expected);
    }

    // The user changes his mind about a text that is still on its way, perhaps twice, and quits.
    void aChangeOfMindSurvivesARestart_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::addColumn<bool>("isEdited");
        QTest::addColumn<bool>("isDeleted");
        for (const QStringList &capabilities : {everything, QStringList()}) {
            const char *carrier = capabilities.isEmpty() ? "directly" : "through the outbox";
            QTest::addRow("an edit, %s", carrier) << capabilities << true << false;
            QTest::addRow("a withdrawal, %s", carrier) << capabilities << false << true;
            QTest::addRow("an edit and a withdrawal, %s", carrier) << capabilities << true << true;
        }
    }
    void aChangeOfMindSurvivesARestart()
    {
        QFETCH(QStringList, capabilities);
        QFETCH(bool, isEdited);
        QFETCH(bool, isDeleted);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        auto &sending = m_service->on("POST", capabilities.isEmpty() ? "/chats/*/messages" : "/v2/chats/*/messages").hold();
        m_service->events("message.sent").leaveOut();
        write({"frist"});
        m_time->pass(1s);
        const qint64 id = m_annas->chats().messages().temporaryMessages(m_chat).first()->id;
        if (isEdited)
            m_annas->chats().actions().editMessage(m_chat, id, "first", {});
        if (isDeleted)
            m_annas->chats().actions().deleteMessage(m_chat, id, true);
        m_time->settle();
        m_annas->close();
        sending.remove();
        QCOMPARE(arrived(), (QStringList{"hi", "frist"}));
        open(*m_annas);
        const QStringList expected = isDeleted ? QStringList{"hi"} : QStringList{"hi", "first"};
        m_time->passUntil([&] { return arrived() == expected && m_annas->texts(m_chat) == expected; });
        QVERIFY2(arrived() == expected && m_annas->texts(m_chat) == expected, qPrintable(whatIsWhere()));
    }

    void aTextOfAClearedChatIsNotSent_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::newRow("through the outbox") << everything;
        QTest::newRow("directly") << QStringList();
    }
    void aTextOfAClearedChatIsNotSent()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        m_service->stop();
        write({"never mind"});
        m_time->pass(1s);
        m_annas->chats().list().clearChat(m_chat, false);
        m_time->pass(1s);
        m_service->start();
        m_time->pass(70s);
        QCOMPARE(arrived(), QStringList{"hi"});
    }

    // What is begun on a message while it is shown as "sending", and finished long after.
    void aMessageIsKnownByItsFirstIdForTheWholeSession_data() { aTextOfAClearedChatIsNotSent_data(); }
    void aMessageIsKnownByItsFirstIdForTheWholeSession()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        write({"frist"});
        const MessagePtr message = m_annas->chats().messages().temporaryMessages(m_chat).value(0);
        m_time->pass(40s);
        m_annas->chats().actions().editMessage(m_chat, message->id, "first", {});
        m_annas->chats().sender().sendMessage(m_chat, "an answer", {.replyTo = message, .replyToId = message->id});
        m_time->pass(3s);
        QCOMPARE(arrived(), (QStringList{"hi", "first", "an answer"}));
        QVERIFY(isLastAnAnswer());
    }

    // The outbox may be quicker than the chat, or have given the question up for its age.
    void anAnswerKeepsItsQuoteOverARestart_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::addColumn<int>("minutesClosed");
        QTest::addColumn<bool>("isSentFirst");              // before anything of its chat is read
        QTest::newRow("through the outbox") << everything << 0 << false;
        QTest::newRow("through the outbox, at once") << everything << 2 << true;
        QTest::newRow("through the outbox, long ago") << everything << 12 << false;
        QTest::newRow("through the outbox, longer ago") << everything << 45 << false;
        QTest::newRow("directly") << QStringList() << 0 << false;
        QTest::newRow("directly, long ago") << QStringList() << 70 << false;
    }
    void anAnswerKeepsItsQuoteOverARestart()
    {
        QFETCH(QStringList, capabilities);
        QFETCH(int, minutesClosed);
        QFETCH(bool, isSentFirst);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        m_service->stop();
        write({"a question"});
        m_time->pass(1s);
        const MessagePtr question = m_annas->chats().messages().temporaryMessages(m_chat).value(0);
        m_annas->chats().sender().sendMessage(m_chat, "an answer", {.replyTo = question, .replyToId = question->id});
        m_time->pass(1s);
        m_annas->close();
        m_time->pass(std::chrono::minutes(minutesClosed), 1s);
        m_service->start();
        m_service->events("message.sent").leaveOut();
        auto &reading = m_service->on("GET", "/chats/*/messages").answer(503);
        m_annas->show([&](QCoro::Task<> task) {
            resultOf(std::move(task));
            if (!isSentFirst || arrived().size() > 1)
                return;
            m_annas->chats().setCurrentUser(m_anna);
            m_annas->engine->learnCapabilities();
            m_time->pass(3s);
            QCOMPARE(arrived(), (QStringList{"hi", "a question"}));
        });
        m_time->pass(5s);
        reading.remove();
        m_time->passUntil([&] { return arrived().size() == 3; });
        QCOMPARE(arrived(), (QStringList{"hi", "a question", "an answer"}));
        QVERIFY(isLastAnAnswer());
    }

    void anAnswerToARefusedMessageIsSentWithoutIt_data() { aTextOfAClearedChatIsNotSent_data(); }
    void anAnswerToARefusedMessageIsSentWithoutIt()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        m_service->on("POST", capabilities.isEmpty() ? "/chats/*/messages" : "/v2/chats/*/messages").once().answer(422);
        write({"refused"});
        m_time->pass(1s);
        const MessagePtr refused = m_annas->chats().messages().temporaryMessages(m_chat).value(0);
        QCOMPARE(refused->status, MessageStatus::failed);
        m_annas->chats().sender().sendMessage(m_chat, "an answer", {.replyTo = refused, .replyToId = refused->id});
        m_time->pass(3s);
        QCOMPARE(arrived(), (QStringList{"hi", "an answer"}));
    }

    void aRefusedTextIsSentAsItWasCorrected_data()
    {
        QTest::addColumn<QStringList>("capabilities");
        QTest::addColumn<bool>("isCorrectedBefore");            // the refusal
        for (const bool isCorrectedBefore : {false, true}) {
            QTest::addRow("through the outbox, %d", isCorrectedBefore) << everything << isCorrectedBefore;
            QTest::addRow("directly, %d", isCorrectedBefore) << QStringList() << isCorrectedBefore;
        }
    }
    void aRefusedTextIsSentAsItWasCorrected()
    {
        QFETCH(QStringList, capabilities);
        const QString path = capabilities.isEmpty() ? "/chats/*/messages" : "/v2/chats/*/messages";
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        QFETCH(bool, isCorrectedBefore);
        auto &refusal = m_service->on("POST", path).once().answer(422).hold();
        write({"too long"});
        m_time->pass(1s);
        const qint64 id = m_annas->chats().messages().temporaryMessages(m_chat).constFirst()->id;
        if (isCorrectedBefore)
            m_annas->chats().actions().editMessage(m_chat, id, "short", {});
        refusal.release();
        m_time->pass(1s);
        m_service->forgetRequests();
        if (!isCorrectedBefore)
            m_annas->chats().actions().editMessage(m_chat, id, "short", {});
        m_annas->chats().actions().retryMessage(m_chat, id);
        m_time->pass(3s);
        QCOMPARE(arrived(), (QStringList{"hi", "short"}));
        for (const standin::Request &sent : m_service->requests("POST", "**"))
            QVERIFY(sent.json()["text"] != "too long");
        QVERIFY(m_service->requests("PUT", "/chats/*/messages/*").isEmpty() && m_service->requests("PATCH", "/v2/messages/*").isEmpty());
    }

    void theServiceIsAskedNothingOfAnUnsentMessage()
    {
        open(*m_annas);
        m_service->on("POST", "/v2/chats/*/messages").answer(422);
        write({"refused"});
        m_time->pass(1s);
        const qint64 id = m_annas->chats().messages().temporaryMessages(m_chat).constFirst()->id;
        m_service->forgetRequests();
        m_annas->chats().reactions().getMessageReads(m_chat, id);
        m_annas->chats().loader().fetchUpTo(m_chat, id, 10);
        m_time->settle();
        QVERIFY(m_service->requests("GET", "/chats/*/messages/**").isEmpty());
    }

    void theBodyOfATextHoldsTheTextAlone_data() { aTextOfAClearedChatIsNotSent_data(); }
    void theBodyOfATextHoldsTheTextAlone()
    {
        QFETCH(QStringList, capabilities);
        m_service->setCapabilities(capabilities);
        open(*m_annas);
        write({"hi"});
        m_time->settle();
        const auto sent = m_service->requests("POST", "**");
        const auto text = std::find_if(sent.begin(), sent.end(), [](const auto &request) { return request.path.endsWith("/messages"); });
        QVERIFY(text != sent.end());
        QCOMPARE(text->body, R"({"text":"hi"})");
    }

    void whatCannotBeQueuedGoesDirectly()
    {
        open(*m_annas);
        resultOf(m_annas->engine->database.database().write([](SQLite::Database &db) { db.exec("DROP TABLE db_outbox"); }));
        write({"hello"});
        m_time->pass(1s);
        QCOMPARE(arrived(), (QStringList{"hi", "hello"}));
    }

    void aMessageOfAnotherDeviceReplacesNoneThatWaits()
    {
        m_service->setCapabilities({});
        open(*m_annas);
        open(*m_boriss);
        m_service->events("message.sent").without({"client_op_id"});
        m_service->on("POST", "/chats/*/messages").once().answer(503);
        write({"from here"});
        m_time->pass(1s);
        m_service->write(m_anna, m_chat, "from the phone");
        const QStringList expected{"hi", "from the phone", "from here"};
        QVERIFY2(m_time->passUntil([&] { return isEverywhere(expected); }), qPrintable(whatIsWhere()));
    }
};

QTEST_GUILESS_MAIN(SendingTest)
#include "sending_test.moc"

#include "database/database_service.h"
#include "kit/manual_clock.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/warm_up.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "service/domains/messages.h"
#include "services/chat/reaction_guard.h"
#include "services/media/picture_warmer.h"
#include "services/sync/event_sync.h"
#include "signed_in.h"
#include "utils/unreadable_pictures.h"

using namespace std::chrono_literals;

class MessageLoaderTest : public QObject
{
    Q_OBJECT

    using Ids = QList<qint64>;

    AnnaAndBoris m_given;
    standin::Service &m_service = m_given.service;
    const standin::Id &m_anna = m_given.anna, &m_boris = m_given.boris, &m_chat = m_given.chat;
    std::unique_ptr<SignedIn> &m_client = m_given.client;

    MessageStore &store() { return m_client->store(); }
    MessageLoader &loader() { return m_client->chats().loader(); }
    Ids shown() { return idsOf(store().getMessages(m_chat)); }
    int pagesAsked() { return int(m_service.requests("GET", "/chats/*/messages").size()); }

    Ids write(int count, standin::Id chat = 0)
    {
        Ids ids;
        for (int i = 0; i < count; ++i)
            ids.append(m_service.write(m_boris, chat ? chat : m_chat, "hello"));
        return ids;
    }
    void show(const QList<Message> &messages)
    {
        store().setLists(m_chat, shared(messages), shared(messages));
        resultOf(m_client->engine->database.upsertMessages(messages));
    }
    void list(qint64 chatId, const Message &preview, const QString &type = "personal")
    {
        Chat chat;
        chat.id = chatId;
        chat.type = type;
        chat.lastMessage = preview;
        m_client->chats().list().insertChat(chat);
    }

private slots:
    void init() { m_given.begin(); }
    void cleanup()
    {
        m_client.reset();
        m_service.on("GET", "/chats/*/messages").remove();
    }

    // Opening a chat

    void withoutTheServiceTheStoredMessagesAreShown()
    {
        ManualClock clock;
        QList<Message> stored;
        for (int i = 1; i <= 60; ++i)
            stored.append(messageOf(i, m_chat, m_boris, clock.now().addSecs(i - 1000)));
        resultOf(m_client->engine->database.upsertMessages(stored));
        list(m_chat, messageOf(70, m_chat, m_boris, clock.now()));
        auto &silence = m_service.on("GET", "/chats/*/messages").hold();

        auto opening = loader().loadMessages(m_chat);
        QVERIFY(store().isLoadingMessages(m_chat));
        QVERIFY(waitUntil([&] { return silence.waiting() == 1; }));
        const Ids expected = idsOf(stored.last(50)) + Ids{70};
        QCOMPARE(shown(), expected);
        QVERIFY(m_client->isStored(m_chat, 70));
        clock.advance(10s);
        resultOf(std::move(opening));
        QVERIFY(!store().isLoadingMessages(m_chat));
        QVERIFY(store().hasMoreMessages(m_chat));
        QCOMPARE(shown(), expected);
        silence.release();
        silence.remove();
    }

    void aSlowPageIsShownWhenItComes()
    {
        ManualClock clock;
        const Ids written = write(2);
        auto &slow = m_service.on("GET", "/chats/*/messages").hold();
        auto opening = loader().loadMessages(m_chat);
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        clock.advance(10s);
        resultOf(std::move(opening));
        QVERIFY(shown().isEmpty());
        slow.release();
        slow.remove();
        QVERIFY(waitUntil([&] { return shown() == written; }));
    }

    // Who deleted the copy would delete the message.
    void whatArrivesWhileStoredMessagesAreReadHasNoUnsentCopy()
    {
        const standin::Id sent = m_service.write(m_anna, m_chat, "hello");
        Message unsent = messageOf(-7, m_chat, m_anna);
        unsent.status = MessageStatus::failed;
        resultOf(m_client->engine->database.upsertMessage(unsent));
        auto opening = loader().loadMessages(m_chat);
        store().addToLists(m_chat, shared({messageOf(sent, m_chat, m_anna)}));
        m_client->chats().temps().onApplierTempReconciled({m_chat, -7, sent, Clock::current().now(), true});
        resultOf(std::move(opening));
        QCOMPARE(shown(), Ids{sent});
    }

    // After a restart the page may be quicker than the stored messages.
    void anUnsentCopyIsNotLoadedBesideItsMessage()
    {
        Message unsent = messageOf(-7, m_chat, m_anna);
        unsent.meta = QJsonObject{{"client_op_id", "key"}};
        resultOf(m_client->engine->database.upsertMessage(unsent));
        const standin::Id sent = m_service.write(m_anna, m_chat, "hello", {{"meta", *unsent.meta}});
        resultOf(loader().refreshMessages(m_chat));
        QVERIFY(!resultOf(store().loadUnsent(-7)));
        QCOMPARE(shown(), Ids{sent});
        QCOMPARE(idsOf(m_client->stored(m_chat)), Ids{sent});
    }

    void whatOnlyThisDeviceKnowsOutlivesThePage()
    {
        const qint64 photo = m_service.sendFile(m_anna, m_chat, "photo.png", "not really a picture");
        const Ids written = write(2);
        Message local = messageOf(photo, m_chat, m_anna);
        local.meta = QJsonObject{{"client_op_id", "mine"}};
        local.replyToId = 7;
        local.attachments.append({.localFilePath = "/home/anna/photo.png"});
        resultOf(m_client->engine->database.upsertMessage(local));
        const standin::Id film = m_service.sendFile(m_anna, m_chat, "film.mp4", "not really a film");
        Message stored = messageOf(film, m_chat, m_anna);
        stored.attachments.append({.localPreviewPath = "/tmp/still.jpg"});          // all that earlier versions kept
        resultOf(m_client->engine->database.upsertMessage(stored));

        resultOf(loader().loadMessages(m_chat));
        QCOMPARE(shown(), (Ids{photo, written[0], written[1], film}));
        QCOMPARE(store().findLoadedMessage(m_chat, film)->attachments.first().localPreviewPath, "/tmp/still.jpg");
        const MessagePtr merged = store().findLoadedMessage(m_chat, photo);
        QCOMPARE(merged->clientOpId(), "mine");
        QCOMPARE(merged->replyToId, 7);
        QVERIFY(!merged->attachments.first().path.isEmpty());
        QCOMPARE(merged->attachments.first().localFilePath, "/home/anna/photo.png");
        QVERIFY(!store().hasMoreMessages(m_chat));
        QCOMPARE(m_client->storedMessage(m_chat, photo).attachments, merged->attachments);
        QVERIFY(waitUntil([&] { return !m_service.requests("POST", "/chats/*/delivered").isEmpty(); }));
    }

    void unsentMessagesStayWhileTheyHaveAChance_data()
    {
        QTest::addColumn<QString>("status");
        QTest::addColumn<int>("minutes");
        QTest::addColumn<QString>("then");
        QTest::newRow("on its way") << "sending" << 59 << "sending";
        QTest::newRow("for too long") << "sending" << 60 << "failed";
        QTest::newRow("failed long ago") << "failed" << 3000 << "failed";
        QTest::newRow("sent, but never seen again") << "sent" << 1 << "";
    }
    void unsentMessagesStayWhileTheyHaveAChance()
    {
        QFETCH(QString, status);
        QFETCH(int, minutes);
        QFETCH(QString, then);
        ManualClock clock(QDateTime::currentDateTime());
        Message unsent = messageOf(-5, m_chat, m_anna, clock.now().addSecs(-60 * minutes));
        unsent.status = messageStatusOf(status);
        unsent.isSending = status == "sending";
        show({unsent});
        resultOf(loader().loadMessages(m_chat));
        const MessagePtr kept = store().findLoadedMessage(m_chat, -5);
        QCOMPARE(kept ? nameOf(kept->status) : QString(), then);
        if (kept) {
            QCOMPARE(kept->isSending, then == "sending");
            QCOMPARE(m_client->storedMessage(m_chat, -5).status, kept->status);
        }
    }

    // Messages deleted elsewhere

    void whatThePageLacksIsGone_data()
    {
        QTest::addColumn<QString>("place");
        QTest::addColumn<int>("age");
        QTest::addColumn<bool>("isConfirmed");
        QTest::addColumn<bool>("stays");
        QTest::newRow("in the page's range") << "within" << 10 << false << false;
        QTest::newRow("in its range, sent just now") << "within" << 10 << true << true;
        QTest::newRow("older than a full page") << "before" << 5000 << false << true;
        QTest::newRow("older than all there are") << "before all" << 5000 << false << false;
        QTest::newRow("newer, two minutes old") << "after" << 120 << false << true;
        QTest::newRow("newer, ten minutes old") << "after" << 600 << false << false;
        QTest::newRow("newer, ten minutes old, sent just now") << "after" << 600 << true << true;
    }
    void whatThePageLacksIsGone()
    {
        QFETCH(QString, place);
        QFETCH(int, age);
        QFETCH(bool, isConfirmed);
        QFETCH(bool, stays);
        const QDateTime now = Clock::current().now();
        const qint64 before = m_service.addUser("Vera");         // an id that no message has
        const qint64 first = write(1).first();
        const qint64 within = m_service.addUser("Gleb");
        if (place == "before")
            write(48);
        const qint64 last = write(1).first();
        const qint64 id = place.startsWith("before") ? before : place == "within" ? within : last + 1000;
        for (const QString operation : {"load", "refresh", "refresh what is not loaded"}) {
            const Message odd = messageOf(id, m_chat, m_boris, now.addSecs(-age));
            if (operation == "refresh what is not loaded") {
                store().setLists(m_chat, {}, {});
                resultOf(m_client->engine->database.upsertMessage(odd));
            } else {
                show({odd});
            }
            if (isConfirmed)
                loader().noteConfirmedId(id);
            if (operation == "load")
                resultOf(loader().loadMessages(m_chat));
            else
                resultOf(loader().refreshMessages(m_chat));
            const auto isGone = [&] { return !m_client->isStored(m_chat, id); };
            if (stays)
                QVERIFY2(!isGone(), qPrintable(operation));
            else
                QVERIFY2(waitUntil(isGone), qPrintable(operation));
            const bool isListed = operation == "refresh" || (operation == "load" && place != "before");
            QVERIFY2(shown().contains(id) == (stays && isListed), qPrintable(operation));
            QVERIFY(shown().contains(first) && shown().contains(last));
        }
    }

    // The service keeps no log of events: only the pages tell what happened during a break.

    void aLongBreakLeavesNoGap()
    {
        const Ids known = write(60).last(50);
        resultOf(loader().loadMessages(m_chat));
        const Ids meanwhile = write(120);
        resultOf(loader().refreshMessages(m_chat));
        QCOMPARE(shown(), known + meanwhile);
        QCOMPARE(idsOf(m_client->stored(m_chat)), known + meanwhile);
    }

    // On a slow line its pages take longer than a deletion is remembered.
    void whatIsDeletedWhileALongBreakIsMadeGoodStaysAway()
    {
        ManualClock clock(QDateTime::currentDateTime());
        const Ids known = write(60).last(50);
        resultOf(loader().loadMessages(m_chat));
        const Ids meanwhile = write(200);
        auto &slow = m_service.on("GET", "/chats/*/messages").hold();
        auto refresh = loader().refreshMessages(m_chat);
        for (int page = 0; page < 5; ++page) {
            QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
            if (page == 1)
                store().noteDeleted(meanwhile.last());
            clock.advance(9s);
            slow.release();
        }
        resultOf(std::move(refresh));
        slow.remove();
        QCOMPARE(shown(), known + meanwhile.first(199));
    }

    void whatAShortPageLacksWasDeletedMeanwhile()
    {
        m_service.setCapabilities({"multi_device_v2"});
        resultOf(m_client->engine->sync.capabilities.probe(m_client->engine->api));
        m_service.setCapabilities({"write_v2", "read_v2", "multi_device_v2"});
        const qint64 gone = m_service.addUser("Vera");           // an id that no message has
        show({messageOf(gone, m_chat, m_boris, Clock::current().now().addSecs(-5000))});
        const Ids written = write(1);
        resultOf(loader().refreshMessages(m_chat));
        QCOMPARE(shown(), written);
        QCOMPARE(idsOf(m_client->stored(m_chat)), written);
    }

    // A fault of the service, not a deletion.
    void aWrongPageLosesNothing_data()
    {
        QTest::addColumn<int>("from");                          // what is left of the page
        QTest::addColumn<int>("count");
        QTest::newRow("empty") << 0 << 0;
        QTest::newRow("without the older ones") << 40 << 10;
        QTest::newRow("without the newer ones") << 0 << 40;
        QTest::newRow("without both") << 20 << 10;
        QTest::newRow("of another chat") << 0 << -1;
    }
    void aWrongPageLosesNothing()
    {
        QFETCH(const int, from);
        QFETCH(const int, count);
        m_service.setCapabilities({"multi_device_v2"});
        resultOf(m_client->engine->sync.capabilities.probe(m_client->engine->api));
        m_service.setCapabilities({"write_v2", "read_v2", "multi_device_v2"});
        const Ids written = write(60);
        const auto other = m_service.group("Hikers", m_boris, {m_anna});
        resultOf(loader().loadMessages(m_chat));
        resultOf(loader().loadOlderMessages(m_chat));
        ManualClock later(QDateTime::currentDateTime().addSecs(3600));
        for (const bool isOpening : {false, true}) {
            m_service.on("GET", "/chats/*/messages").once().changeList([=](QJsonArray &page) {
                QJsonArray left;
                for (int i = from; i < from + std::abs(count); ++i) {
                    QJsonObject message = page[i].toObject();
                    if (count < 0)
                        message["chat_id"] = other;
                    left.append(message);
                }
                page = left;
            });
            if (isOpening)
                resultOf(loader().loadMessages(m_chat));
            else
                resultOf(loader().refreshMessages(m_chat));
            QCOMPARE(idsOf(m_client->stored(m_chat)), written);
            QCOMPARE(shown().last(50), written.last(50));
        }
    }

    void aPreviewThatIsGoneGivesWayToTheNewestMessageThatPeopleWrote()
    {
        const qint64 first = write(1).first();
        const qint64 gone = m_service.addUser("Vera");
        const qint64 system = write(1).first();
        m_service.with([&](standin::World &world) { world.message(system).type = "system"; });
        for (const bool isLoaded : {true, false}) {
            store().dropChat(m_chat);
            if (isLoaded)
                show({messageOf(gone, m_chat, m_boris)});
            list(m_chat, messageOf(gone, m_chat, m_boris));
            resultOf(loader().refreshMessages(m_chat));
            QCOMPARE(m_client->chats().list().getChat(m_chat)->lastMessage->id, first);
        }
    }

    // Bringing it up to date

    // The answer to a send was lost, and somebody wrote meanwhile: the chat list must not go on showing it as unsent.
    void aPageThatBringsASentMessageCorrectsThePreview()
    {
        Message temp = messageOf(-5, m_chat, m_anna, Clock::current().now().addSecs(60));      // this clock is ahead
        temp.meta = QJsonObject{{"client_op_id", "key"}};
        temp.status = MessageStatus::sending;
        show({temp});
        list(m_chat, temp);
        m_service.write(m_anna, m_chat, temp.text, {{"meta", QJsonObject{{"client_op_id", "key"}}}});
        const auto reply = m_service.write(m_boris, m_chat, "reply");
        QVERIFY(resultOf(loader().refreshMessages(m_chat)));
        QCOMPARE(m_client->chats().list().getChat(m_chat)->lastMessage->id, reply);
    }

    void refreshesOfAChatAreOne()
    {
        const Ids written = write(3);
        auto &slow = m_service.on("GET", "/chats/*/messages").hold();
        auto one = loader().refreshMessages(m_chat);
        auto other = loader().refreshMessages(m_chat);
        QVERIFY(waitUntil([&] { return slow.waiting() > 0; }));
        slow.release();
        QVERIFY(resultOf(std::move(one)));
        QVERIFY(resultOf(std::move(other)));
        slow.remove();
        QCOMPARE(pagesAsked(), 1);
        QCOMPARE(shown(), written);
        QVERIFY(waitUntil([&] { return !m_service.requests("POST", "/chats/*/delivered").isEmpty(); }));
        resultOf(loader().refreshMessages(m_chat));             // with the status that this has given them
        const MessageList before = store().getMessages(m_chat);
        QVERIFY(!resultOf(loader().refreshMessages(m_chat)));
        QCOMPARE(store().getMessages(m_chat), before);          // the same objects: nothing to draw again
    }

    void aPageForTheLastAccountIsDropped()
    {
        write(3);
        auto &slow = m_service.on("GET", "/chats/*/messages").hold();
        auto refresh = loader().refreshMessages(m_chat);
        auto opening = loader().loadMessages(m_chat);
        auto older = loader().loadOlderMessages(m_chat);
        QVERIFY(waitUntil([&] { return slow.waiting() == 2; }));
        resultOf(m_client->chats().reset(false));
        slow.release();
        QVERIFY(!resultOf(std::move(refresh)));
        resultOf(std::move(opening));
        slow.remove();
        QVERIFY(!store().hasList(m_chat));
        QVERIFY(m_client->stored(m_chat).isEmpty());
    }

    void theOwnReactionOfAMomentAgoOutlivesAnOlderList()
    {
        const qint64 id = write(1).first();
        show({messageOf(id, m_chat, m_boris)});
        m_client->engine->reactionGuard.remember(id, m_anna, "👍", {}, "Anna");
        resultOf(loader().refreshMessages(m_chat));
        QCOMPARE(store().findLoadedMessage(m_chat, id)->reactions.size(), 1);
    }

    // Paging back

    void olderPagesGoOnWhereTheWindowBegins()
    {
        const Ids written = write(149);
        resultOf(loader().loadMessages(m_chat));
        QCOMPARE(shown(), written.last(50));
        auto &slow = m_service.on("GET", "/chats/*/messages").hold();
        auto older = loader().loadOlderMessages(m_chat);
        QVERIFY(waitUntil([&] { return slow.waiting() == 1; }));
        QVERIFY(resultOf(loader().loadOlderMessages(m_chat)));  // one runs: no request
        slow.release();
        slow.remove();
        QVERIFY(resultOf(std::move(older)));
        QCOMPARE(pagesAsked(), 2);
        QCOMPARE(shown(), written.last(100));

        store().resetWindow(m_chat);                            // what lies outside is loaded, but not shown
        QVERIFY(resultOf(loader().loadOlderMessages(m_chat, shown().first())));
        QCOMPARE(shown(), written.last(100));
        QVERIFY(!resultOf(loader().loadOlderMessages(m_chat)));
        QCOMPARE(shown(), written);
        QCOMPARE(idsOf(store().getAllMessages(m_chat)), written);
        QCOMPARE(idsOf(m_client->stored(m_chat)), written);
    }

    void whatAnOlderPageLacksWasDeletedMeanwhile()
    {
        write(20);
        const qint64 gone = m_service.addUser("Vera");           // an id that no message has
        const Ids written = write(79);
        m_client->engine->database.upsertMessage(messageOf(gone, m_chat, m_boris, Clock::current().now().addSecs(-5000)));
        resultOf(loader().loadMessages(m_chat));
        resultOf(loader().loadOlderMessages(m_chat));
        QVERIFY(waitUntil([&] { return !m_client->isStored(m_chat, gone); }));
        QVERIFY(m_client->isStored(m_chat, written.first()));
    }

    void aRefusedPageLeavesTheRestToBeAskedFor()
    {
        write(60);
        resultOf(loader().loadMessages(m_chat));
        m_service.on("GET", "/chats/*/messages").once().answer(503);
        QVERIFY(resultOf(loader().loadOlderMessages(m_chat)));
        QVERIFY(!store().isLoadingMore(m_chat));
        QCOMPARE(shown().size(), 50);
    }

    void pagesOfAChatThatIsNotLoadedAreOnlyStored()
    {
        const Ids written = write(5);
        store().setHasMore(m_chat, true);
        QVERIFY(!resultOf(loader().loadOlderMessages(m_chat)));
        QCOMPARE(pagesAsked(), 0);
        QVERIFY(!resultOf(loader().loadOlderMessages(m_chat, written.last())));
        QVERIFY(shown().isEmpty());
        QCOMPARE(idsOf(m_client->stored(m_chat)), written.first(4));
    }

    // Warming up

    void chatsLikelyToBeOpenedAreRefreshedBefore()
    {
        Ids chats;
        QHash<qint64, qint64> newest;
        for (int i = 0; i < 15; ++i) {
            const qint64 chat = m_service.group("Group", m_boris, {m_anna});
            newest[chat] = write(1, chat).first();
            chats.prepend(chat);
            list(chat, messageOf(newest[chat], chat, m_boris), i == 0 ? "channel" : "group");
        }
        m_client->chats().list().patchChat(chats[9], [](Chat chat) { chat.unreadCount = 1; return chat; });
        m_client->chats().setActiveChat(chats[0]);
        store().addMessageToBothCaches(chats[1], messageOf(newest[chats[1]], chats[1], m_boris));
        m_service.forgetRequests();

        resultOf(m_client->chats().warmUp().warmUpChatsInBackground());
        Ids expected{chats[14], chats[9]};
        for (int i = 2; expected.size() < 12; ++i) {
            if (i != 9)
                expected.append(chats[i]);
        }
        Ids asked;
        for (const auto &request : m_service.requests("GET", "/chats/*/messages"))
            asked.append(request.path.section('/', 2, 2).toLongLong());
        QCOMPARE(asked, expected);
        QVERIFY(store().hasCachedMessages(chats[9]));

        m_service.forgetRequests();
        resultOf(m_client->chats().warmUp().warmUpChatsInBackground());           // the one that was left
        QCOMPARE(pagesAsked(), 1);
    }

    void theNewestPicturesAreDecodedAhead()
    {
        QList<Message> messages;
        for (int i = 1; i <= 10; ++i) {
            Message message = messageOf(i, m_chat, m_boris, Clock::current().now().addSecs(i));
            message.attachments.append({.type = i % 3 ? "image" : "file", .path = QString::number(i)});
            messages.append(message);
        }
        Message unsent = messageOf(-11, m_chat, m_anna, Clock::current().now().addSecs(11));
        unsent.attachments.append({.type = "image", .path = "11", .localFilePath = "/home/anna/11"});
        show(messages << unsent);
        const QString file = m_client->home.filePath("photo.png");
        QImage(40, 20, QImage::Format_RGB32).save(file);
        const auto address = [&](int i) { return messages[i - 1].attachments.first().fullUrl(); };
        for (const Message &message : messages)
            m_client->mediaCache.files.insert(message.attachments.first().cacheKey(), file);
        UnreadablePictures::add(address(8));
        m_client->chats().warmUp().warmChatPixels(m_chat, 3);
        m_client.reset();                                   // once what it has begun is done
        const auto isReady = [&](int i) { return PictureWarmer::take(address(i), {10, 10}).size() == QSize(20, 10); };
        QVERIFY(isReady(10) && isReady(7) && isReady(5));
        QVERIFY(!isReady(8) && !isReady(4) && !isReady(11));
        QVERIFY(!isReady(10));                              // whoever has it keeps it
    }
};

QTEST_GUILESS_MAIN(MessageLoaderTest)
#include "message_loader_test.moc"

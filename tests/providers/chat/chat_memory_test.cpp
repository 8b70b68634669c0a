/*
 * Checks what the client remembers for its chats: read marks, drafts, scroll positions, the types
 * of sent files, media fetched ahead and profiles. Most tests put a chat or messages straight into
 * the client and then look at memory, at the database or at the requests that reached the service.
 * Several reset the client and load again, to tell what was stored from what was only in memory.
 */
#include "config/api_config.h"
#include "database/database_service.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/file_types.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/warm_up.h"
#include "providers/chat/people/public_profiles.h"
#include "services/account/account_prefs.h"
#include "services/sync/event_sync.h"
#include "signed_in.h"

class ChatMemoryTest : public QObject
{
    Q_OBJECT

    AnnaAndBoris m_given;
    // These references look into m_given, so it has to be declared before them: members are
    // initialised in the order of their declaration.
    standin::Service &m_service = m_given.service;
    const standin::Id &m_anna = m_given.anna, &m_boris = m_given.boris, &m_chat = m_given.chat;
    std::unique_ptr<SignedIn> &m_client = m_given.client;

    ChatProvider &chats() { return m_client->chats(); }
    ChatMemory &memory() { return chats().memory(); }
    ReadMarks &reads() { return chats().reads(); }
    FileTypes &fileTypes() { return chats().fileTypes(); }

    // Puts the chat in the list by hand, with 3 unread and the given preview, so a test knows the
    // numbers it starts from.
    void list(const std::optional<Message> &preview)
    {
        Chat chat;
        chat.id = m_chat;
        chat.unreadCount = 3;
        chat.lastMessage = preview;
        chats().list().insertChat(chat);
    }
    int unread() { return chats().list().getChat(m_chat)->unreadCount; }

private slots:
    void init() { m_given.begin(); }
    void cleanup() { m_client.reset(); }

    // The mark goes up to the newer of the loaded message and the preview: 7 and 5 give 7, 7 and 9
    // give 9. Negative ids are messages the service doesn't know, so -7 and -9 give 0, and there
    // is nothing to queue.
    void aReadMarkTakesTheCarrierThatIsThere_data()
    {
        QTest::addColumn<bool>("isQueueOffered");
        QTest::addColumn<qint64>("loaded");
        QTest::addColumn<qint64>("preview");
        QTest::addColumn<qint64>("upTo");
        QTest::addColumn<bool>("isQueued");
        QTest::newRow("queued") << true << 7ll << 5ll << 7ll << true;
        QTest::newRow("the preview is newer") << true << 7ll << 9ll << 9ll << true;
        QTest::newRow("nothing that the service knows") << true << -7ll << -9ll << 0ll << false;
        QTest::newRow("no queue") << false << 7ll << 5ll << 7ll << false;
    }
    void aReadMarkTakesTheCarrierThatIsThere()
    {
        QFETCH(bool, isQueueOffered);
        QFETCH(qint64, loaded);
        QFETCH(qint64, preview);
        QFETCH(qint64, upTo);
        QFETCH(bool, isQueued);
        // The client learns by this probe that the service offers the queue. Without it, the mark
        // goes by the plain request.
        if (isQueueOffered)
            resultOf(m_client->engine->sync.capabilities.probe(m_client->engine->api));
        list(messageOf(preview, m_chat, m_boris));
        chats().messages().addMessageToBothCaches(m_chat, messageOf(loaded, m_chat, m_boris));
        resultOf(reads().markRead(m_chat));
        // The unread number is cleared whichever way the mark travels.
        QCOMPARE(unread(), 0);
        QCOMPARE(reads().readWatermark(m_chat), upTo);
        const auto queuedMarks = [&] { return m_service.requests("POST", "/v2/chats/*/read"); };
        if (isQueued) {
            // A queued mark is sent on its own time, so its request has to be awaited.
            QVERIFY(waitUntil([&] { return !queuedMarks().isEmpty(); }));
            QCOMPARE(queuedMarks().first().json()["up_to_message_id"].toInteger(), upTo);
        }
        // Exactly one of the two ways may be used. With negative ids the plain request is sent
        // although the queue is offered.
        QCOMPARE(m_service.requests("POST", "/chats/*/read").size(), isQueued ? 0 : 1);
    }

    void nothingIsReadInAWindowWithoutFocus()
    {
        list(messageOf(5, m_chat, m_boris));
        chats().setAppFocused(false);
        resultOf(reads().markRead(m_chat));
        // The 3 set by list stays, and neither a mark nor a request may come of it.
        QCOMPARE(unread(), 3);
        QVERIFY(!reads().readWatermark(m_chat));
        QVERIFY(m_service.requests("POST", "/chats/*/read").isEmpty());
    }

    // The message is in the database and in the preview but not among the loaded ones. The receipt
    // must change both places all the same.
    void aReadReceiptReachesMessagesThatAreNotLoaded()
    {
        list(messageOf(5, m_chat, m_anna));
        resultOf(m_client->engine->database.upsertMessage(messageOf(5, m_chat, m_anna)));
        chats().messages().bumpMessageStatusToRead(m_chat, 5);
        QCOMPARE(m_client->storedMessage(m_chat, 5).status, MessageStatus::read);
        QCOMPARE(chats().list().getChat(m_chat)->lastMessage->status, MessageStatus::read);
    }

    // Switches between two users to show that drafts and marks follow the current user, that
    // reset(false) keeps them, and that a plain reset removes those of the user who leaves.
    void draftsAndReadMarksBelongToAnAccount()
    {
        list(messageOf(5, m_chat, m_boris));
        resultOf(reads().markRead(m_chat));
        memory().saveDraft(m_chat, {"half a thought", {}});
        m_client->accounts.setActive(1);
        resultOf(chats().reset(false));
        // Between the reset and the next setCurrentUser, a draft still belongs to the user who was
        // there before.
        memory().saveDraft(m_chat, {"half a thought more", {}});      // the closing screen's last word
        chats().setCurrentUser(m_boris);
        QVERIFY(memory().getDraft(m_chat).text.isEmpty());
        QVERIFY(!reads().readWatermark(m_chat));
        memory().saveDraft(m_chat, {"hi", {}});

        resultOf(chats().reset(false));
        chats().setCurrentUser(m_anna);
        QCOMPARE(memory().getDraft(m_chat).text, "half a thought more");
        QCOMPARE(reads().readWatermark(m_chat), 5);
        resultOf(chats().reset());
        // After a full reset such a late draft must not be kept, or it would bring back what was
        // just cleared.
        memory().saveDraft(m_chat, {"too late", {}});
        chats().setCurrentUser(m_anna);
        QVERIFY(memory().getDraft(m_chat).text.isEmpty());
        resultOf(chats().reset(false));
        chats().setCurrentUser(m_boris);
        // Clearing Anna's drafts left those of Boris alone.
        QCOMPARE(memory().getDraft(m_chat).text, "hi");
        // Saving an empty text takes the draft away.
        memory().saveDraft(m_chat, {"", {}});
        QVERIFY(memory().getDraft(m_chat).text.isEmpty());
    }

    void aListNearItsEndIsAtItsEnd()
    {
        memory().saveScrollPosition(m_chat, 100);
        QCOMPARE(memory().getSavedScrollPosition(m_chat), 100.0);
        // Just under 100 counts as the end. It isn't stored, and it also removes the 100 saved
        // before.
        memory().saveScrollPosition(m_chat, 99.9);
        QVERIFY(!memory().getSavedScrollPosition(m_chat));
    }

    void aFileKeepsTheTypeItWasSentAs()
    {
        Message photo = messageOf(5, m_chat, m_anna);
        photo.attachments.append({.id = 8, .type = "image", .path = "a", .size = 10, .width = 100, .height = 50});
        Message other = photo;
        other.id = 6;
        // With no override saved, the messages come back unchanged.
        QCOMPARE(fileTypes().applyFileTypeOverrides({photo, other}), (QList{photo, other}));

        fileTypes().saveFileTypeOverride(5, "file", 9000, 4000, {});
        // Empties the memory, so the types applied below must come from what was stored.
        fileTypes().reset();
        fileTypes().loadFileTypeOverrides();
        QList<Message> typed = fileTypes().applyFileTypeOverrides({photo, other});
        // Type, size and width are replaced, while the height was given as empty and so stays 50.
        // Message 6 has the same attachment but no override.
        QCOMPARE(typed[0].attachments.first(), (Attachment{.id = 8, .type = "file", .path = "a", .size = 9000, .width = 4000, .height = 50}));
        QCOMPARE(typed[1], other);

        fileTypes().removeFileTypeOverrides({5});
        fileTypes().reset();
        fileTypes().loadFileTypeOverrides();
        QCOMPARE(fileTypes().applyFileTypeOverrides({photo}), QList{photo});

        fileTypes().saveFileTypeOverride(5, "file", 9000, {}, {});
        // Cuts the stored text off in the middle of its JSON. Loading must then give no overrides
        // at all, not even the one saved a line earlier.
        AccountPrefs(m_client->preferences, m_client->accounts.scope()).setString("file_type_overrides", "{\"5\": ");
        fileTypes().loadFileTypeOverrides();
        QCOMPARE(fileTypes().applyFileTypeOverrides({photo}), QList{photo});
    }

    // Images are fetched from the newest message back, a video only by its thumbnail, and plain
    // files not at all.
    void theNewestPicturesOfAChatAreFetchedAhead()
    {
        MessageList messages;
        QStringList newestFirst;
        for (int i = 0; i < 14; ++i) {
            Message message = messageOf(i + 1, m_chat, m_boris);
            for (const char *side : {"a", "b"}) {
                const QString path = QString::number(i) + side;
                message.attachments.append({.type = i == 12 ? "video" : "image", .path = path});
                message.attachments.append({.type = "file", .path = path});
            }
            messages.append(std::make_shared<const Message>(message));
        }
        // The messages in the list are shared and const, so a changed copy takes the place of the
        // old one. Only the first of its two videos gets a thumbnail.
        Message video = *messages[12];
        video.attachments[0].thumbnail = "still";
        messages[12] = std::make_shared<const Message>(video);
        // Two images of message 13, one thumbnail, twelve images of 11 down to 6 and one of 5 make
        // 16. There it ends, in the middle of a message, so "5b" isn't asked for.
        for (const char *path : {"13a", "13b", "still", "11a", "11b", "10a", "10b", "9a", "9b", "8a", "8b", "7a", "7b", "6a", "6b", "5a"})
            newestFirst.append(ApiConfig::current().storageUrl + '/' + path);
        chats().messages().setLists(m_chat, messages, messages);
        resultOf(chats().warmUp().precacheChatMedia(m_chat));
        QCOMPARE(m_client->mediaCache.asked, newestFirst);
    }

    // The service may wrap the record in "data" or "user", or send it bare. All three must be
    // understood.
    void aProfileIsFetchedOnce_data()
    {
        QTest::addColumn<QString>("key");
        QTest::newRow("data") << "data";
        QTest::newRow("user") << "user";
        QTest::newRow("bare") << "";
    }
    void aProfileIsFetchedOnce()
    {
        QFETCH(QString, key);
        const QJsonObject record{{"id", m_boris}, {"name", "Boris"}, {"zid", "123"}};
        // A failed answer must not be remembered, or the next call would never ask again.
        m_service.on("GET", "/users/*").once().answer(503);
        resultOf(chats().profiles().fetchUserInfo(m_boris));
        QVERIFY(!chats().profiles().getUserInfo(m_boris));
        m_service.on("GET", "/users/*").once().answer(200, key.isEmpty() ? record : QJsonObject{{key, record}});
        resultOf(chats().profiles().fetchUserInfo(m_boris));
        resultOf(chats().profiles().fetchUserInfo(m_boris));
        QCOMPARE(chats().profiles().getUserInfo(m_boris)->zid, "123");
        // One request failed and one succeeded. The third call finds the profile and sends none.
        QCOMPARE(m_service.requests("GET", "/users/*").size(), 2);
    }
};

QTEST_GUILESS_MAIN(ChatMemoryTest)
#include "chat_memory_test.moc"

/*
 * Runs DatabaseService against a real SQLite file in a temporary folder, one fresh folder, clock
 * and service for each test. Messages are built by one helper, written through the service's
 * asynchronous calls, and read back as a short string of ids and seconds that the tests compare.
 * resultOf turns a pending call into its value; where a test leaves it out, the order of
 * unfinished calls is itself under test. Tests that need to see below the service's own methods
 * run SQL through database().read and database().write.
 */
#include "config/api_config.h"
#include "database/database_service.h"
#include "kit/manual_clock.h"
#include "kit/waiting.h"
#include "repositories/message_rows.h"
#include "utils/debug_log_service.h"

#include <QTemporaryDir>

#include <sqlite3.h>

using namespace std::chrono_literals;

class DatabaseServiceTest : public QObject
{
Q_OBJECT
    std::unique_ptr<ManualClock> m_clock;
    // Has to outlive the service that keeps its database inside; cleanup() therefore drops the
    // service and leaves the folder to the next init().
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<DatabaseService> m_service;

    // The defaults put a message in chat 7, written by user 3, with its own id as text. Time is
    // given in seconds after a fixed moment, so message(10, 8) reads back from stored() as "10@8".
    static Message message(qint64 id, int second, const QString &opId = {}, bool hasFile = false)
    {
        Message made;
        made.id = id;
        made.chatId = 7;
        made.userId = 3;
        made.text = QString::number(id);
        made.createdAt = QDateTime::fromSecsSinceEpoch(1'700'000'000 + second);
        // Without an operation id there is no meta at all. With one, the sign of the id picks
        // user_name: temporary messages have negative ids and say "here", confirmed ones say
        // "service", so a merge shows whose value won.
        if (!opId.isNull())
            made.meta = QJsonObject{{"client_op_id", opId}, {"user_name", id < 0 ? "here" : "service"}};
        if (hasFile)
            made.attachments = {Attachment{.id = 1, .type = "image", .path = "a.jpg"}};
        return made;
    }

    // "id@second" of each stored message of the chat, oldest first
    QString stored()
    {
        // Asks for at most 100 messages of chat 7; tests that use this must stay below that and
        // within that chat. It reads the account that is active at the moment of the call.
        QStringList each;
        for (const Message &message : resultOf(m_service->getMessages(7, 100)))
            each << QString::number(message.id) + '@' + QString::number(message.createdAt.toSecsSinceEpoch() - 1'700'000'000);
        return each.join(' ');
    }

private slots:
    void init()
    {
        m_clock = std::make_unique<ManualClock>();
        m_folder = std::make_unique<QTemporaryDir>();
        m_service = std::make_unique<DatabaseService>(m_folder->path());
        // One test needs the service as it is before init(), so it is left out by name. Renaming
        // that test without changing this string would initialise the service for it too.
        if (qstrcmp(QTest::currentTestFunction(), "doesNothingBeforeInit") != 0)
            m_service->init(AccountScope(0));
    }

    void cleanup()
    {
        // The service goes first, while the clock and the folder it may still use exist.
        m_service.reset();
        m_clock.reset();
    }

    // Before init() the calls for messages and chats must end quietly, while database() and the
    // story uploads throw std::logic_error. The empty folder at the end shows that not even a file
    // was created.
    void doesNothingBeforeInit()
    {
        const Turn epoch = m_service->epoch();
        m_service->activate(AccountScope(1));
        resultOf(m_service->clearAll());
        resultOf(m_service->upsertMessage(message(1, 1)));
        // Neither activate() nor clearAll() may end an epoch when no account was open.
        QVERIFY(epoch.isCurrent());
        QVERIFY(resultOf(m_service->getAllChats()).isEmpty());
        QVERIFY_EXCEPTION_THROWN(m_service->database(), std::logic_error);
        QVERIFY_EXCEPTION_THROWN(resultOf(m_service->getStoryUploadJsons()), std::logic_error);
        QVERIFY(QDir(m_folder->path()).isEmpty());
    }

    // What waits for its turn must find everything reset when the call returns.
    void tellsListenersWithinTheCall()
    {
        QStringList events;
        Turn epoch = m_service->epoch();
        const AccountDatabase *first = &m_service->database();
        // This listener does two jobs: it notes "early" if the old epoch still counts as current
        // when it is called, and it throws, to show that one failing listener doesn't keep the
        // next from being told.
        m_service->addBeforeClearListener(this, [&] {
            events << (epoch.isCurrent() ? "early" : "a");
            throw std::runtime_error("no matter");
        });
        // A second listener for the same owner is not added and doesn't replace the first, so
        // "again" appears in none of the expected lists.
        m_service->addBeforeClearListener(this, [&] { events << "again"; });
        m_service->addBeforeClearListener(&events, [&] { events << "b"; });

        // Activating the account that is already active is no change: the epoch goes on and no
        // listener is called.
        m_service->activate(AccountScope(0));
        QVERIFY(epoch.isCurrent() && events.isEmpty());
        m_service->activate(AccountScope(1));
        QCOMPARE(events, (QStringList{"a", "b"}));
        QCOMPARE(DebugLogService::instance().entries().last().text, "DB before-clear listener threw: no matter");
        QVERIFY(&m_service->database() != first);

        epoch = m_service->epoch();
        // The result is kept but not awaited, because the listeners must have been told by the
        // time clearAll() returns and not when the wiping is done.
        const auto wiping = m_service->clearAll();
        QCOMPARE(events, (QStringList{"a", "b", "a", "b"}));
        m_service->removeBeforeClearListener(&events);
        m_service->activate(AccountScope(0));
        // Four entries were there before; with the owner &events removed, the switch adds just the
        // one from the throwing listener.
        QCOMPARE(events.size(), 5);
        // Going back to an account gives the same AccountDatabase object as before, so references
        // to it stay good across a switch.
        QCOMPARE(&m_service->database(), first);
    }

    void writesToTheAccountOfTheCall()
    {
        // None of these writes is awaited, so many of them are probably still queued when the
        // account changes below. Each must reach the account that was active when it was called,
        // and in the order of the calls: message 1 is gone because its deletion comes after all
        // fifty of its writes.
        for (int second = 0; second < 50; ++second)
            m_service->upsertMessage(message(1, second));
        m_service->deleteMessage(1);
        m_service->upsertMessage(message(2, 2));
        m_service->activate(AccountScope(1));
        m_service->upsertMessage(message(3, 3));
        QCOMPARE(stored(), "3@3");
        m_service->activate(AccountScope(0));
        QCOMPARE(stored(), "2@2");
    }

    void aStrangersNewNameConcernsNoOtherMessages()
    {
        QList<Message> others;
        for (int id = 1; id <= 2000; ++id)
            others.append(message(id, id));
        // All 2000 messages are by user 3, so the author 999 that is patched below has written
        // none of them.
        resultOf(m_service->upsertMessages(others));
        std::atomic<int> work = 0;
        resultOf(m_service->database().read([&work](SQLite::Database &db) {
            // SQLite calls the handler after every single step of its virtual machine, which makes
            // the counter a measure of work that doesn't depend on the speed of the machine. The
            // handler has to return 0, as any other value would interrupt the query.
            sqlite3_progress_handler(db.getHandle(), 1, [](void *work) { return *static_cast<std::atomic<int> *>(work) += 1, 0; }, &work);
        }));
        resultOf(m_service->patchMessageAuthor(999, [](const User &user) { return user; }));
        // More than 0 proves that the handler sat on the connection that did the patching. Fewer
        // than 1000 steps for 2000 messages means that they were not gone through one by one.
        QVERIFY2(work > 0 && work < 1000, qPrintable(QString::number(work)));
    }

    // Or nobody could sign in on this machine again.
    void wipesWhatCannotBeRead()
    {
        // The rubbish is written after init() and before the first query, and at 1200 bytes it is
        // longer than the header of an SQLite file, so it can't pass for a new, empty database.
        QFile file(m_folder->filePath("kolta.db"));
        QVERIFY(file.open(QFile::WriteOnly));
        file.write(QByteArray("no database ").repeated(100));
        file.close();
        int losses = 0;
        connect(m_service.get(), &DatabaseService::begunAnew, this, [&] { ++losses; });
        resultOf(m_service->upsertMessage(message(1, 1)));
        QCOMPARE(stored(), "1@1");
        // The loss is announced once, although a write and a read both came after it.
        QCOMPARE(losses, 1);
        // The damaged file is set aside under another name and not deleted at once. It may still
        // hold messages, so clearAll() below has to remove it along with the rest.
        QCOMPARE(QDir(m_folder->path()).entryList({"*unreadable*"}).size(), 1);
        resultOf(m_service->clearAll());
        QCOMPARE(stored(), "");
        QCOMPARE(QDir(m_folder->path()).entryList({"*unreadable*"}).size(), 0);
    }

    void wipesAllButTheDevice()
    {
        resultOf(m_service->database().write([](SQLite::Database &db) {
            // The row gets a device id, an event position and a time of the last sync, so that the
            // check can tell which of them survive.
            db.exec("INSERT INTO db_device_state VALUES (1, 'device', 900, 1700000000)");
            db.exec("INSERT INTO db_chat_clears VALUES (1, 2, 3, 4)");
        }));
        resultOf(m_service->upsertMessage(message(1, 1)));
        resultOf(m_service->upsertMediaUpload({-1, 7, "{}", m_clock->now()}));
        resultOf(m_service->clearAll());
        const auto left = resultOf(m_service->database().read([](SQLite::Database &db) {
            // One string holds the whole outcome: the rows left in three tables, then the device's
            // columns. The sum needs its outer parentheses, since || binds tighter than + in
            // SQLite. "0device0never" reads as no rows, the device id kept, the event position
            // back at 0 and no time of a sync.
            return QString::fromUtf8(db.execAndGet(
                "SELECT ((SELECT count(*) FROM db_messages) + (SELECT count(*) FROM db_chat_clears) "
                "+ (SELECT count(*) FROM db_media_uploads)) || device_id || last_event_id || ifnull(last_synced_at, 'never') "
                "FROM db_device_state").getText());
        }));
        QCOMPARE(left, "0device0never");
    }

    void replacesTemporaryMessages_data()
    {
        QTest::addColumn<QList<Message>>("before");
        QTest::addColumn<qint64>("temporaryId");
        QTest::addColumn<Message>("confirmed");
        QTest::addColumn<QString>("after");

        // Each row holds the messages stored at first, the temporary id to replace, the confirmed
        // message and what stored() gives afterwards.
        const auto row = [](const char *name, QList<Message> before, qint64 temporaryId, Message confirmed, const char *after) {
            QTest::newRow(name) << before << temporaryId << confirmed << QString(after);
        };
        row("keeps the service's time", {message(-1, 5)}, -1, message(10, 8), "10@8");
        // The service's second 4 would put message 10 before -1, which was sent earlier and stands
        // at 9. It is moved to one second after that, to 10.
        row("stays behind earlier ones", {message(-1, 9), message(-2, 9)}, -2, message(10, 4), "-1@9 10@10");
        // Message 10 takes second 8, which would overtake -2 at 5 and -3 at 6. They are pushed on
        // to 9 and 10, one second apart; -4 at 30 is late enough and stays.
        row("stays before later ones", {message(-1, 5), message(-2, 5), message(-3, 6), message(-4, 30)}, -1, message(10, 8),
            "10@8 -2@9 -3@10 -4@30");
        row("a file takes the service's time, too", {message(-1, 5)}, -1, message(10, 8, {}, true), "10@8");
        // Here and in the next row no temporary message is left: the event had stored message 10
        // at second 5. The confirmation still sets its time to 8 and makes no second copy.
        row("a file that an event stored first", {message(10, 5, {}, true)}, -1, message(10, 8, {}, true), "10@8");
        row("a text that an event stored first", {message(10, 5)}, -1, message(10, 8), "10@8");
    }

    void replacesTemporaryMessages()
    {
        QFETCH(QList<Message>, before);
        QFETCH(qint64, temporaryId);
        QFETCH(Message, confirmed);
        resultOf(m_service->upsertMessages(before));
        resultOf(m_service->replaceTempMessage(temporaryId, confirmed));
        // QTEST compares with the column "after" of the current row.
        QTEST(stored(), "after");
    }

    void doesNotBringAConfirmedTemporaryMessageBack()
    {
        const Message temporary = message(-1, 1, "op");
        resultOf(m_service->upsertMessage(temporary));
        Message confirmed = message(10, 2);
        confirmed.meta = QJsonObject{{"user_name", "service"}, {"effect", 1}};
        resultOf(m_service->replaceTempMessage(-1, confirmed));
        // The two metas are merged: the operation id is kept from the temporary message, while
        // user_name comes from the service, which wins where both have a key.
        QCOMPARE(resultOf(m_service->getMessages(7, 1)).first().meta,
                 (QJsonObject{{"client_op_id", "op"}, {"user_name", "service"}, {"effect", 1}}));

        resultOf(m_service->upsertMessage(confirmed));      // a copy of the service without the operation id
        // The temporary message arrives once more, as from a late write. It is dropped because its
        // operation id is known to belong to message 10, even after a copy without that id was
        // stored over it.
        resultOf(m_service->upsertMessage(temporary));
        QCOMPARE(stored(), "10@2");
        Message elsewhere = temporary;
        elsewhere.chatId = 8;
        // The same operation id in chat 8 is no duplicate, so the check is made within one chat.
        resultOf(m_service->upsertMessage(elsewhere));
        QCOMPARE(resultOf(m_service->getMessages(8, 9)).size(), 1);
    }

    void healsATemporaryMessageThatSurvived()
    {
        resultOf(m_service->upsertMessages({message(-1, 1), message(11, 3)}));
        // The temporary message is still there beside message 11, so the swap is done again and
        // the log tells of it.
        resultOf(m_service->ensureTempSwapped(-1, message(10, 2), 7));
        QCOMPARE(stored(), "10@2 11@3");
        QCOMPARE(DebugLogService::instance().entries().last().text, "swap-heal: temp -1 пережил свап → 10 (chat=7), чиню");
        resultOf(m_service->deleteMessage(10));
        // By now no temporary message is left. The call must do nothing, or it would bring back
        // message 10, which was just deleted.
        resultOf(m_service->ensureTempSwapped(-1, message(10, 2), 7));
        QCOMPARE(stored(), "11@3");
    }

    void allTakeTheServicesTime()
    {
        resultOf(m_service->upsertMessages({message(1, 5, {}, true), message(2, 6)}));
        // The same ids come again with a later time, once with a file and once without, and both
        // must move to second 9.
        resultOf(m_service->upsertMessages({message(1, 9, {}, true), message(2, 9)}));
        QCOMPARE(stored(), "1@9 2@9");
    }

    void deletesAChatWithItsCachedFiles()
    {
        Message withFiles = message(1, 1, {}, true);
        withFiles.attachments.first().thumbnail = "t.jpg";
        // Adds a film and its preview, so that every kind of reference to a file that this test
        // knows appears in one message.
        withFiles.honeycomb = Honeycomb{.videoUrl = "v.mp4", .thumbnailUrl = "r.jpg"};
        Chat chat{.id = 7, .type = "group"};
        resultOf(m_service->upsertChat(chat));
        resultOf(m_service->upsertMessages({withFiles, message(2, 2)}));
        QStringList evicted;
        connect(m_service.get(), &DatabaseService::mediaOrphaned, this, [&](const QStringList &keys) { evicted = keys; });

        resultOf(m_service->deleteMessagesForChat(7));
        const QString media = ApiConfig::current().storageUrl + '/', path = QUrl(media).path();
        // An attached picture or thumbnail can be cached under three keys: the prefixed file name,
        // the full address and the path alone. The honeycomb's film is listed by its address only,
        // its thumbnail by address and path. The comparison also fixes the order.
        QCOMPARE(evicted, (QStringList{"kolta_media_a.jpg", media + "a.jpg", path + "a.jpg",
                                       "kolta_media_t.jpg", media + "t.jpg", path + "t.jpg",
                                       media + "v.mp4", media + "r.jpg", path + "r.jpg"}));
        QCOMPARE(stored(), "");
        // Deleting the messages leaves the chat in the list; it takes deleteChat() to remove it.
        QCOMPARE(resultOf(m_service->getAllChats()), QList{chat});
        resultOf(m_service->deleteChat(7));
        QVERIFY(resultOf(m_service->getAllChats()).isEmpty());
    }

    void patchesAnAuthorInAllMessages()
    {
        QList<Message> messages{message(1, 1), message(2, 2), message(3, 3)};
        // The three messages cover a stored author to be patched, another author, and a message by
        // user 3 that has no stored author.
        messages[0].user = User{.id = 3, .name = "Old"};
        messages[1].userId = 4;
        messages[1].user = User{.id = 4, .name = "Other"};
        resultOf(m_service->upsertMessages(messages));
        resultOf(m_service->patchMessageAuthor(3, [](const User &user) {
            User patched = user;
            patched.name = "New";
            return patched;
        }));
        const auto patched = resultOf(m_service->getMessages(7, 9));
        QCOMPARE(patched[0].user->name, "New");
        QCOMPARE(patched[1].user->name, "Other");
        // A message without a stored author stays so: the patch changes what is there and makes up
        // nothing.
        QVERIFY(!patched[2].user);
    }

    void keepsUploadsInTheirOrder()
    {
        const QDateTime now = m_clock->now();
        // Id -10 comes twice, so "a" replaces "x". The upload that is written first has the latest
        // time and the lowest id, so neither the order of writing nor that of the ids would give
        // "ac".
        for (const DbMediaUpload &upload : {DbMediaUpload{-30, 7, "c", now.addSecs(1)}, {-10, 7, "x", now}, {-20, 7, "b", now}, {-10, 7, "a", now}})
            resultOf(m_service->upsertMediaUpload(upload));
        resultOf(m_service->deleteMediaUpload(-20));
        QString jsons;
        for (const DbMediaUpload &upload : resultOf(m_service->getMediaUploads()))
            jsons += upload.json;
        QCOMPARE(jsons, "ac");

        resultOf(m_service->replaceStoryUploads({{"9", "old", now}}));
        // The new list replaces the old one whole, so "old" is gone. "first" and "second" share a
        // time and keep their order in the list, although their ids, y and a, would sort the other
        // way.
        resultOf(m_service->replaceStoryUploads({{"z", "later", now.addSecs(5)}, {"y", "first", now}, {"a", "second", now}}));
        QCOMPARE(resultOf(m_service->getStoryUploadJsons()), (QStringList{"first", "second", "later"}));
    }

    void keepsTranscripts()
    {
        resultOf(m_service->upsertTranscript({.messageId = 5, .chatId = 7, .status = "failed"}));
        // Moves the clock between the two writes, so that the time of the second can be told from
        // that of the first.
        m_clock->advance(10s);
        resultOf(m_service->upsertTranscript({.messageId = 5, .chatId = 7, .status = "done", .text = "Привет", .lang = "ru"}));
        const auto all = resultOf(m_service->getTranscripts());
        // The message id is the key: "done" overwrites "failed" and adds no row.
        QCOMPARE(all.size(), 1);
        QCOMPARE(all[0].text, "Привет");
        QCOMPARE(all[0].updatedAt, m_clock->now());
    }

    void forgetsWhatWasSaidInADeletedMessage()
    {
        resultOf(m_service->upsertMessages({message(1, 1), message(2, 2), message(3, 3)}));
        for (const qint64 id : {1, 2, 3})
            resultOf(m_service->upsertTranscript({.messageId = id, .chatId = 7, .status = "done", .text = "Привет"}));
        // A transcript goes with its message, whether that is deleted alone or, as below, with the
        // whole chat.
        resultOf(m_service->deleteMessage(2));
        QCOMPARE(resultOf(m_service->getTranscripts()).size(), 2);
        resultOf(m_service->deleteMessagesForChat(7));
        QVERIFY(resultOf(m_service->getTranscripts()).isEmpty());
    }
};

QTEST_GUILESS_MAIN(DatabaseServiceTest)
#include "database_service_test.moc"

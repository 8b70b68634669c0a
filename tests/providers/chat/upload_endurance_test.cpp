#include "database/database_service.h"
#include "kit/manual_clock.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/transport/web_socket_service.h"
#include "upload_scene.h"
#include "utils/debug_log_service.h"

#include <QSignalSpy>

using namespace std::chrono_literals;

// Uploads that are cut off, refused for a while, given up by their sender, or outlived by the program.
class UploadEnduranceTest : public QObject, UploadScene
{
    Q_OBJECT

    std::optional<ManualClock> m_clock;

    qint64 sendRound(const QString &path)
    {
        client->mediaTools.thumbnail = newFile("jpg");
        uploads().sendHoneycombInBubble(chat, path, 7);
        return messages().getMessages(chat).last()->id;
    }
    int retriesPlanned()
    {
        int count = 0;
        for (const LogEntry &entry : DebugLogService::instance().entries())
            count += entry.text.contains("retry in") || entry.text.contains("Network error, retry");
        return count;
    }

private slots:
    void init()
    {
        m_clock.emplace();
        DebugLogService::instance().clear();
        open();
    }
    void cleanup()
    {
        close();
        m_clock.reset();
    }

    void triesAgainInSteps_data()
    {
        QTest::addColumn<bool>("isRound");
        QTest::addColumn<int>("status");                    // 0 = the connection breaks
        QTest::addColumn<QList<int>>("waits");              // in seconds
        QTest::newRow("a file") << false << 0 << QList<int>{5, 10, 15, 5, 5, 10, 15, 15, 5};
        QTest::newRow("a file, refused for a while") << false << 503 << QList<int>{5, 15, 45};
        QTest::newRow("a round video") << true << 503 << QList<int>{5, 15, 45, 120, 120};
        QTest::newRow("a round video, cut off") << true << 0 << QList<int>{5, 15, 45};
    }
    void triesAgainInSteps()
    {
        QFETCH(bool, isRound);
        QFETCH(int, status);
        QFETCH(QList<int>, waits);
        auto &failing = service->on("POST", isRound ? "/messages/honeycomb" : "/chats/*/media").times(int(waits.size()));
        if (status > 0)
            failing.answer(status);
        else
            failing.dropConnection();
        service->events("message.sent").leaveOut();         // only the answer tells
        const qint64 tempId = isRound ? sendRound(newFile("mp4")) : send();
        for (int attempts = 1; attempts <= waits.size(); ++attempts) {
            QVERIFY(waitUntil([&] { return retriesPlanned() == attempts; }));
            m_clock->advance(std::chrono::seconds(waits[attempts - 1]) - 1ms);
            QCOMPARE(failing.count(), attempts);
            QVERIFY(phase(tempId) != "compressing");
            m_clock->advance(1ms);
        }
        QVERIFY(reaches(tempId, "completed"));
        QCOMPARE(arrived().size(), 1);
        for (const LogEntry &entry : DebugLogService::instance().entries())     // each of them tells all
            QVERIFY2(entry.category != LogCategory::upload || !entry.text.contains("%2"), qPrintable(entry.text));
        m_clock->advance(29s);
        QCOMPARE(phase(tempId), "completed");
        m_clock->advance(1s);
        QCOMPARE(phase(tempId), "none");
    }

    void sendsNoFileAgainWhenOnlyTheAnswerWasLost_data()
    {
        QTest::addColumn<bool>("isLogged");
        QTest::addColumn<bool>("isRepeating");
        QTest::newRow("a page has the message") << false << false;
        QTest::newRow("the log has it") << true << false;
        QTest::newRow("a page has it when the next attempt has begun") << false << true;
    }
    void sendsNoFileAgainWhenOnlyTheAnswerWasLost()
    {
        QFETCH(bool, isLogged);
        QFETCH(bool, isRepeating);
        service->events("message.sent").leaveOut();
        service->on("POST", "/chats/*/media").once().dropAnswer();
        MediaUploads::MediaDraft file = draft(newFile("txt"));
        file.chatId = group;                                // its channel is joined already: hardly a page comes by itself
        const qint64 tempId = uploads().sendMediaInBubble(file);
        QVERIFY(waitUntil([&] { return retriesPlanned() == 1 || phase(tempId) == "completed"; }));
        auto &room = service->on("GET", "/me/storage").hold();
        if (isRepeating) {
            m_clock->advance(5s);
            QVERIFY(waitUntil([&] { return room.waiting() == 1 || phase(tempId) == "completed"; }));
        }
        const standin::Id sent = service->with([this](standin::World &world) { return world.chat(group).messages.rbegin()->first; });
        if (isLogged)
            client->chats().temps().onApplierTempReconciled({group, tempId, sent, m_clock->now(), true});
        else
            resultOf(client->chats().loader().refreshAfresh(group));
        QCOMPARE(phase(tempId), "completed");

        auto &media = service->on("POST", "/chats/*/media").changeObject([](QJsonObject &) {});
        room.remove();
        room.release();
        m_clock->advance(5s);
        for (int i = 0; i < 2; ++i)                         // time enough for a third
            QVERIFY(reaches(send(), "completed"));
        QCOMPARE(media.count(), 2);
    }

    // The rest of a large file would take long, and one of the two places.
    void sendsNoFileToItsEndAgain()
    {
        service->events("message.sent").leaveOut();
        service->on("POST", "/chats/*/media").once().dropAnswer();
        MediaUploads::MediaDraft file = draft(newFile("txt", 20'000'000));
        file.chatId = group;
        const qint64 tempId = uploads().sendMediaInBubble(file);
        QVERIFY(waitUntil([&] { return retriesPlanned() == 1 || phase(tempId) == "completed"; }));      // a page was quicker
        service->on("POST", "/chats/*/media").stopReadingAfter(1'000'000);
        m_clock->advance(5s);
        const UploadTask *task = uploads().getUploadTask(tempId);
        QVERIFY(waitUntil([&] {
            return phase(tempId) == "completed" || (task->abort && task->uploadedBytes.value_or(0) > 0);
        }));
        const standin::Id sent = service->with([this](standin::World &world) { return world.chat(group).messages.rbegin()->first; });
        client->chats().temps().onApplierTempReconciled({group, tempId, sent, m_clock->now(), true});
        QVERIFY(waitUntil([&] { return !task->abort; }));
        QCOMPARE(phase(tempId), "completed");
    }

    // The next connection tells: until then it would hold up those after it.
    void looksOnceForAFileThatIsGone()
    {
        auto &failing = service->on("POST", "/chats/*/media").answer(503);
        const MediaUploads::MediaDraft file = draft(newFile("txt"));
        const qint64 tempId = uploads().sendMediaInBubble(file);
        for (const auto wait : {5s, 15s, 0s}) {             // the next attempt is 45 s away
            QVERIFY(reaches(tempId, "waiting"));
            m_clock->advance(wait);
        }
        failing.remove();
        QVERIFY(QFile::remove(file.filePath));
        const QSignalSpy refused(&client->chats(), &ChatProvider::uploadRefused);
        for (int connections = 0; connections < 2; ++connections) {
            m_clock->advance(10s);
            emit client->engine->socket.resubscribed();
            QVERIFY(reaches(tempId, "failed"));
            QVERIFY(reaches(send(), "completed"));
            QCOMPARE(refused.size(), 1);
        }
    }

    void goesOnWhenTheWindowIsBack()
    {
        auto &failing = service->on("POST", "/messages/honeycomb").answer(503);
        const QList<qint64> videos{sendRound(newFile("mp4")), sendRound(newFile("mp4")), sendRound(newFile("mp4"))};
        for (const qint64 tempId : videos)
            QVERIFY(reaches(tempId, "waiting"));
        failing.remove();
        auto &sent = service->on("POST", "/messages/honeycomb").changeObject([](QJsonObject &) {});
        uploads().kickWaitingUploads();
        for (int i = 0; i < videos.size(); ++i) {
            m_clock->advance(i == 0 ? 0ms : 299ms);
            QCOMPARE(sent.count(), i);
            m_clock->advance(1ms);
            QVERIFY(reaches(videos[i], "completed"));
        }
    }

    void neverDeliversWhatWasCancelled_data()
    {
        QTest::addColumn<QString>("moment");
        QTest::addColumn<bool>("isRound");
        for (const QString moment : {"in the queue", "compressed", "half sent", "not answered", "answer lost", "to be repeated"}) {
            QTest::addRow("%s", qPrintable(moment)) << moment << false;
            QTest::addRow("%s, round", qPrintable(moment)) << moment << true;
        }
        QTest::newRow("compared") << "compared" << false;
        QTest::newRow("sent by reference") << "sent by reference" << false;
    }
    void neverDeliversWhatWasCancelled()
    {
        QFETCH(QString, moment);
        QFETCH(bool, isRound);
        const QString path = newFile("mp4", moment == "half sent" ? 30'000'000 : 3000);
        const QString call = isRound ? "/messages/honeycomb" : "/chats/*/media";
        standin::Rule &rule = service->on("POST", moment == "compared" || moment == "in the queue" ? "/files/check-hash" : call);
        standin::EventRule *echo = nullptr;
        QList<qint64> others;
        if (moment == "in the queue") {
            rule.hold();
            others = {send("mp4"), send("mp4")};            // which take both places
        } else if (moment == "compressed") {
            client->mediaTools.delay = 10s;
        } else if (moment == "half sent") {
            rule.stopReadingAfter(1'000'000);
        } else if (moment == "answer lost") {
            echo = &service->events("message.sent").hold();
            rule.once().dropAnswer();
        } else if (moment == "to be repeated") {
            rule.dropConnection();
        } else {
            rule.hold();
        }
        if (moment == "sent by reference") {
            QFile file(path);
            (void)file.open(QIODevice::ReadOnly);
            service->sendFile(boris, service->personalChat(boris, boris), "known.mp4", file.readAll());
        }

        const qint64 tempId = isRound ? sendRound(path) : uploads().sendMediaInBubble(draft(path));
        QVERIFY(waitUntil([&] {
            if (moment == "compressed")
                return client->mediaTools.compressions == 1;
            if (moment == "half sent")
                return uploads().getUploadTask(tempId)->uploadedBytes.value_or(0) > 0;
            if (moment == "answer lost" && phase(tempId) == "completed")        // a page was quicker
                return true;
            if (moment == "answer lost" || moment == "to be repeated")
                return retriesPlanned() == 1;
            return rule.waiting() == std::max<int>(others.size(), 1);
        }));
        uploads().cancelUpload(tempId);
        QCOMPARE(phase(tempId), "none");
        QVERIFY(!messages().findLoadedMessage(chat, tempId));
        rule.remove();
        rule.release();
        if (echo) {
            echo->remove();
            echo->release();
        }
        client->mediaTools.delay = 0ms;
        m_clock->advance(10s);

        // Its place is free again, and only the others are there.
        others += {send(), send(), send()};
        for (const qint64 other : others)
            QVERIFY(reaches(other, "completed"));
        QVERIFY(waitUntil([&] { return arrived().size() == others.size() && shown().size() == others.size(); }));
    }

    void goesOnAfterARestart_data()
    {
        QTest::addColumn<QString>("moment");
        for (const char *moment : {"at once", "not looked at", "compressed", "half sent", "not answered"})
            QTest::newRow(moment) << moment;
    }
    void goesOnAfterARestart()
    {
        QFETCH(QString, moment);
        QList<standin::Rule *> rules;
        for (const char *call : {"/messages/honeycomb", "/chats/*/media"}) {
            if (moment == "half sent")
                rules.append(&service->on("POST", call).stopReadingAfter(1'000'000));
            if (moment == "not answered")
                rules.append(&service->on("POST", call).hold());
        }
        if (moment == "compressed")
            client->mediaTools.delay = 10s;
        Deferred<> looked;
        if (moment == "not looked at")
            client->mediaTools.thumbnailReady = looked;
        sendRound(newFile("mp4"));
        for (int i = 0; i < 3; ++i) {
            MediaUploads::MediaDraft item = draft(newFile("mov", moment == "half sent" ? 20'000'000 : 3000));
            item.mediaGroupId = "77";
            uploads().sendMediaInBubble(item);
        }
        const auto count = [&](auto property) {
            int count = 0;
            for (standin::Rule *rule : rules)
                count += property(*rule);
            return count;
        };
        if (moment == "compressed")
            QVERIFY(waitUntil([&] { return client->mediaTools.compressions == 2; }));
        else if (!rules.isEmpty())
            QVERIFY(waitUntil([&] { return count([](auto &rule) { return rule.count(); }) == 2; }));
        client->close();
        for (standin::Rule *rule : rules)
            rule->remove();
        client->mediaTools.delay = 0ms;
        client->mediaTools.thumbnailReady.reset();

        client->open();
        looked.resolve();
        QVERIFY(waitUntil([&] { return arrived().size() == 4; }));
        resultOf(client->chats().loader().loadMessages(chat));
        QVERIFY(waitUntil([&] { return shown().size() == 4 && !shown().join(' ').contains("sending"); }));
        QCOMPARE(arrived().size(), 4);
        QVERIFY(waitUntil([&] { return resultOf(client->engine->database.getMediaUploads()).isEmpty(); }));
    }

    void knowsWhatToGoOnWith_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<int>("hours");
        QTest::addColumn<QString>("result");
        QTest::newRow("refused") << 403 << 1 << "failed";
        QTest::newRow("signed out") << 401 << 1 << "completed";
        QTest::newRow("too often") << 429 << 1 << "completed";
        QTest::newRow("a fault of the service") << 500 << 1 << "completed";
        QTest::newRow("young enough") << 500 << 71 << "completed";
        QTest::newRow("too old") << 500 << 73 << "none";
    }
    void knowsWhatToGoOnWith()
    {
        QFETCH(int, status);
        QFETCH(int, hours);
        auto &refusal = service->on("POST", "/chats/*/media").answer(status);
        const qint64 tempId = send();
        QVERIFY(reaches(tempId, status == 401 || status == 403 ? "failed" : "waiting"));
        client->close();
        refusal.remove();
        m_clock->advance(std::chrono::hours(hours));
        client->open();
        QFETCH(QString, result);
        QVERIFY(waitUntil([&] { return phase(tempId) == result; }));
        QTRY_COMPARE(resultOf(client->engine->database.getMediaUploads()).size(), result == "failed" ? 1 : 0);
    }

    void findsAFileThatWasMoved()
    {
        auto &refusal = service->on("POST", "/chats/*/media").answer(500);
        const QString path = newFile("txt");
        const qint64 moved = uploads().sendMediaInBubble(draft(path)), lost = send();
        QVERIFY(reaches(moved, "waiting") && reaches(lost, "waiting"));
        client->close();
        refusal.remove();
        QVERIFY(QFile::rename(path, client->folders.documents + path.mid(path.lastIndexOf('/'))));
        QVERIFY(QFile::remove(files.filePath(QString("%1.txt").arg(fileCount))));
        client->open();
        QVERIFY(reaches(moved, "completed"));
        QCOMPARE(phase(lost), "none");
        QCOMPARE(arrived().size(), 1);
    }

    void rebuildsALostUploadFromItsBubble_data()
    {
        QTest::addColumn<QString>("kind");
        QTest::addColumn<QString>("extension");
        QTest::addColumn<QString>("left");                  // of what the bubble shows
        QTest::addColumn<QStringList>("work");
        QTest::newRow("a picture") << "image" << "png" << "file" << QStringList{"turn picture", "compress picture"};
        QTest::newRow("a picture as a file") << "file" << "png" << "file" << QStringList();
        QTest::newRow("a film") << "video" << "mp4" << "file" << QStringList{"compress video"};
        QTest::newRow("nothing") << "image" << "png" << "nothing" << QStringList();
    }
    void rebuildsALostUploadFromItsBubble()
    {
        QFETCH(QString, kind);
        QFETCH(QString, extension);
        QFETCH(QString, left);
        QFETCH(QStringList, work);
        auto &refusal = service->on("POST", "/chats/*/media").answer(403);
        MediaUploads::MediaDraft file = draft(newFile(extension), kind);
        file.text = "caption";
        client->mediaTools.thumbnail = newPicture();
        const qint64 tempId = uploads().sendMediaInBubble(file);
        QVERIFY(reaches(tempId, "failed"));
        resultOf(client->engine->database.deleteMediaUpload(tempId));
        client->close();
        refusal.remove();
        if (left == "nothing")
            QVERIFY(QFile::remove(file.filePath));
        client->open();
        resultOf(client->chats().loader().loadMessages(chat));
        client->mediaTools.done.clear();

        const QSignalSpy refused(&client->chats(), &ChatProvider::uploadRefused);
        resultOf(client->chats().actions().retryMessage(chat, tempId));
        const bool canBeSent = left == "file";
        QCOMPARE(refused.size(), canBeSent ? 0 : 1);
        if (canBeSent)
            QVERIFY(reaches(tempId, "completed"));
        m_clock->advance(10s);
        emit client->engine->socket.resubscribed();
        resultOf(client->chats().sender().sendMessage(chat, "later", {}));
        const auto texts = [this] {
            return service->with([this](standin::World &world) {
                QStringList texts;
                for (const auto &[id, message] : world.chat(chat).messages)
                    texts.append(message.text);
                return texts;
            });
        };
        QVERIFY(waitUntil([&] { return texts().contains("later"); }));
        // Without its file, what was written below it is no message of its own.
        QCOMPARE(texts().contains("caption"), canBeSent);
        QCOMPARE(arrived().size(), canBeSent ? 1 : 0);
        QCOMPARE(client->mediaTools.done, work);
    }

    // Its recording has an ending that says only that it is a sound.
    void aRebuiltVoiceMessageStaysOne()
    {
        Message message;
        message.id = -7;
        message.chatId = chat;
        message.attachments = {Attachment{.type = "file", .filename = "voice_1.wav", .localFilePath = newFile("wav")}};
        QVERIFY(uploads().resurrectUploadFromMessage(message));
        QCOMPARE(uploads().getUploadTask(-7)->type, "voice");
    }
};

QTEST_GUILESS_MAIN(UploadEnduranceTest)
#include "upload_endurance_test.moc"

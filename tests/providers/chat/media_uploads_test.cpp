#include "database/database_service.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/group_actions.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/media/app_cache_manager.h"
#include "services/media/desktop_media_tools.h"
#include "upload_scene.h"

#include <QImage>
#include <QProcess>
#include <QSignalSpy>

using namespace std::chrono_literals;

// Files on their way to the service, which prepares for them, knows them, or refuses them.
class MediaUploadsTest : public QObject, UploadScene
{
    Q_OBJECT

private slots:
    void init() { open(); }
    void cleanup() { close(); }

    void sendsTwoAtATime()
    {
        auto &media = service->on("POST", "/chats/*/media").hold();
        QList<qint64> files;
        for (int i = 0; i < 4; ++i)
            files.append(send());
        QCOMPARE(shown(), (QStringList{"sending 1.txt", "sending 2.txt", "sending 3.txt", "sending 4.txt"}));
        QVERIFY(waitUntil([&] { return media.waiting() == 2; }));
        QCOMPARE(phase(files[2]), "uploading");
        QCOMPARE(uploads().getUploadTask(files[2])->progress(), 0);

        media.releaseNewest();
        QVERIFY(waitUntil([&] { return media.count() == 3 && media.waiting() == 2; }));
        media.remove();
        media.release();
        for (const qint64 tempId : files)
            QVERIFY(reaches(tempId, "completed"));
        QCOMPARE(arrived().size(), 4);
        QCOMPARE(shown().size(), 4);
    }

    // It has no key, and looks like the one that waits here for its turn.
    void aFileFromAnotherDeviceEndsNoUpload_data()
    {
        QTest::addColumn<bool>("isRestarted");
        QTest::newRow("at once") << false;
        QTest::newRow("after a restart") << true;
    }
    void aFileFromAnotherDeviceEndsNoUpload()
    {
        QFETCH(bool, isRestarted);
        auto &media = service->on("POST", "/chats/*/media").hold();
        send();
        send();                                             // they take all places
        QVERIFY(waitUntil([&] { return media.waiting() == 2; }));
        MediaUploads::MediaDraft file = draft(newFile("txt"));
        file.chatId = group;                                // its channel is joined already
        const qint64 tempId = uploads().sendMediaInBubble(file);
        const standin::Id fromPhone = service->sendFile(anna, group, "phone.txt", "from the phone");
        QVERIFY(waitUntil([&] { return messages().findLoadedMessage(group, fromPhone) != nullptr; }));
        QVERIFY(messages().findLoadedMessage(group, tempId));
        if (isRestarted)
            client->close();
        media.remove();
        media.release();
        if (isRestarted)
            client->open();
        const auto filesInGroup = [this] {
            return service->with([this](standin::World &world) {
                int count = 0;
                for (const auto &[id, message] : world.chat(group).messages)
                    count += !message.attachments.isEmpty();
                return count;
            });
        };
        QVERIFY(waitUntil([&] { return filesInGroup() == 2; }));
    }

    // The first is the slowest. Nobody else waits for it.
    void keepsFilesInTheirOrder_data()
    {
        QTest::addColumn<QStringList>("files");
        QTest::addColumn<QString>("album");
        QTest::addColumn<bool>("isOneGo");
        QTest::newRow("album") << QStringList{"mp4", "png", "jpg"} << "77" << false;
        QTest::newRow("single pictures") << QStringList{"png", "jpg", "gif"} << "" << false;
        QTest::newRow("sent at one go") << QStringList{"mp4", "pdf", "png"} << "" << true;
    }
    void keepsFilesInTheirOrder()
    {
        QFETCH(QStringList, files);
        QFETCH(QString, album);
        QFETCH(bool, isOneGo);
        const QDateTime now = Clock::current().now();
        auto &media = service->on("POST", "/chats/*/media").hold();
        service->events("message.sent").leaveOut();         // only the answer tells
        QList<qint64> sent;
        for (const QString &extension : files) {
            MediaUploads::MediaDraft file = draft(newFile(extension));
            file.mediaGroupId = album;
            file.sentAt = isOneGo ? std::optional(now) : std::nullopt;
            sent.append(uploads().sendMediaInBubble(file));
        }
        QVERIFY(waitUntil([&] { return media.waiting() == 1; }));
        const qint64 document = send();
        QVERIFY(waitUntil([&] { return media.waiting() == 2; }));
        media.releaseNewest();
        QVERIFY(reaches(document, "completed"));
        QCOMPARE(media.waiting(), 1);
        media.remove();
        media.release();
        for (const qint64 tempId : sent)
            QVERIFY(reaches(tempId, "completed"));
        QStringList kinds;
        for (const QString &name : arrived())
            kinds.append(name.section('.', 1));
        QCOMPARE(kinds, (QStringList{files[0], "txt", files[1], files[2]}));
        for (const MessagePtr &message : messages().getMessages(chat)) {
            QVERIFY(!message->isTemporary());
            QCOMPARE(message->mediaGroupId, message->attachments[0].filename.endsWith("txt") ? "" : album);
            QVERIFY(QFile::exists(message->attachments[0].localFilePath));
        }
    }

    void waitsForNoPictureThatWasCancelled()
    {
        auto &media = service->on("POST", "/chats/*/media").hold();
        service->events("message.sent").leaveOut();         // only the answer tells
        const qint64 first = send("png");
        send("png");
        QVERIFY(waitUntil([&] { return media.waiting() == 1; }));
        uploads().cancelUpload(first);
        QVERIFY(waitUntil([&] { return media.waiting() == 2; }));
    }

    void sendsNothingMoreToAChatThatIsDeleted_data()
    {
        QTest::addColumn<bool>("isDeletedHere");
        QTest::newRow("here") << true;
        QTest::newRow("elsewhere") << false;
    }
    void sendsNothingMoreToAChatThatIsDeleted()
    {
        QFETCH(bool, isDeletedHere);
        auto &comparison = service->on("POST", "/files/check-hash").hold();
        MediaUploads::MediaDraft film = draft(newFile("mp4"));
        film.chatId = group;                                // its channel is joined already
        const qint64 tempId = uploads().sendMediaInBubble(film);
        QVERIFY(waitUntil([&] { return comparison.waiting() == 1; }));
        if (isDeletedHere) {
            service->events("chat.deleted").leaveOut();     // the answer may be quicker
            QCOMPARE(resultOf(client->chats().groups().deleteGroupChat(group)), GroupActions::Outcome::Done);
        } else {
            service->call(anna, "DELETE", QString("/chats/%1").arg(group));
        }
        QVERIFY(waitUntil([&] { return !uploads().getUploadTask(tempId); }));
        QVERIFY(!client->chats().list().getChat(group));
    }

    void sendsNothingMoreToAGroupThatTheUserIsOutOf_data()
    {
        QTest::addColumn<bool>("isRemoved");
        QTest::newRow("left") << false;
        QTest::newRow("removed by somebody") << true;
    }
    void sendsNothingMoreToAGroupThatTheUserIsOutOf()
    {
        QFETCH(bool, isRemoved);
        const standin::Id club = service->group("Club", boris, {anna});
        QVERIFY(waitUntil([&] { return client->chats().list().getChat(club) && client->isOnline(); }));
        auto &comparison = service->on("POST", "/files/check-hash").hold();
        MediaUploads::MediaDraft film = draft(newFile("mp4"));
        film.chatId = club;
        const qint64 tempId = uploads().sendMediaInBubble(film);
        QVERIFY(waitUntil([&] { return comparison.waiting() == 1; }));
        if (isRemoved)
            service->call(boris, "DELETE", QString("/chats/%1/members/%2").arg(club).arg(anna));
        else
            QCOMPARE(resultOf(client->chats().groups().leaveGroup(club)), GroupActions::Outcome::Done);
        QVERIFY(waitUntil([&] { return !uploads().getUploadTask(tempId); }));
        QVERIFY(resultOf(client->engine->database.getMediaUploads()).isEmpty());
    }

    void waitsForNoPictureThatWasDeletedBeforeItsAnswerCame()
    {
        service->events("message.sent").leaveOut();
        auto &media = service->on("POST", "/chats/*/media").once().then([] {}).hold();
        const qint64 first = send("png");
        QVERIFY(waitUntil([&] { return media.waiting() == 1; }));
        QVERIFY(waitUntil([&] { return service->channels(anna).contains(QString("private-chat.%1").arg(chat)); }));
        const standin::Id sent = service->with([this](standin::World &world) { return world.chat(chat).messages.rbegin()->first; });
        service->call(anna, "DELETE", QString("/messages/%1?for_all=1").arg(sent));
        QVERIFY(waitUntil([&] { return messages().isRecentlyDeleted(sent); }));
        const qint64 second = send("png");
        media.release();
        QVERIFY(reaches(second, "completed"));
        QVERIFY(!messages().findLoadedMessage(chat, first));
        QCOMPARE(arrived().size(), 1);
    }

    // While the user was asked whether to stop it.
    void takesBackWhatHasJustArrived()
    {
        const qint64 film = send("mp4");
        QVERIFY(reaches(film, "completed"));
        uploads().cancelUpload(film);
        QVERIFY(waitUntil([&] { return arrived().isEmpty() && shown().isEmpty(); }));
    }

    void sendsWhatTheServiceKnowsWithoutATransfer_data()
    {
        QTest::addColumn<QString>("extension");
        QTest::addColumn<QJsonValue>("exists");
        QTest::addColumn<bool>("isTransferred");
        QTest::newRow("known") << "png" << QJsonValue(true) << false;
        QTest::newRow("an answer of another kind") << "png" << QJsonValue("true") << true;
        QTest::newRow("a document, which has a name") << "pdf" << QJsonValue(true) << true;
    }
    void sendsWhatTheServiceKnowsWithoutATransfer()
    {
        QFETCH(QJsonValue, exists);
        QFETCH(QString, extension);
        const QString path = newFile(extension);
        QFile file(path);
        (void)file.open(QIODevice::ReadOnly);
        service->sendFile(boris, chat, "his." + extension, file.readAll());
        service->on("POST", "/files/check-hash").changeObject([exists](QJsonObject &answer) { answer["exists"] = exists; });
        service->forgetRequests();

        QVERIFY(reaches(uploads().sendMediaInBubble(draft(path)), "completed"));
        const auto requests = service->requests("POST", "/chats/*/media");
        QCOMPARE(requests.size(), 1);
        QTEST(requests[0].header("content-type").startsWith("multipart"), "isTransferred");
        QCOMPARE(arrived().size(), 2);
        QVERIFY(extension == "png" || arrived().last() == QFileInfo(path).fileName());
    }

    void preparesWhatItSends_data()
    {
        QTest::addColumn<QString>("extension");
        QTest::addColumn<bool>("sendAsFile");
        QTest::addColumn<bool>("shouldCompress");
        QTest::addColumn<QStringList>("work");
        QTest::newRow("a picture") << "JPG" << false << true << QStringList{"turn picture", "compress picture"};
        QTest::newRow("a picture in full size") << "png" << false << false << QStringList{"turn picture"};
        QTest::newRow("a picture as a file") << "png" << true << true << QStringList();
        QTest::newRow("a video") << "mov" << false << false << QStringList{"compress video"};
        QTest::newRow("a video as a file") << "mov" << true << true << QStringList();
        QTest::newRow("a document") << "pdf" << false << true << QStringList();
    }
    void preparesWhatItSends()
    {
        QFETCH(QString, extension);
        QFETCH(QStringList, work);
        client->mediaTools.copySize = 100;
        MediaUploads::MediaDraft file = draft(newFile(extension));
        QFETCH(bool, sendAsFile);
        QFETCH(bool, shouldCompress);
        file.sendAsFile = sendAsFile;
        file.shouldCompress = shouldCompress;
        QVERIFY(reaches(uploads().sendMediaInBubble(file), "completed"));
        QCOMPARE(client->mediaTools.done, work);
        const qint64 size = service->with([this](standin::World &world) {
            return world.chat(chat).messages.rbegin()->second.attachments[0].toObject()["size"].toInteger();
        });
        QCOMPARE(size == 100, !work.isEmpty());
    }

    // Where no still could be made of a film, the film itself stands for it here.
    void keepsNoFilmAsItsOwnStill_data()
    {
        QTest::addColumn<bool>("hasStill");
        QTest::addColumn<bool>("isToldEarly");              // before the last report of the transfer
        QTest::newRow("with a still") << true << false;
        QTest::newRow("without") << false << false;
        QTest::newRow("its message comes while it seems to be half sent") << false << true;
    }
    void keepsNoFilmAsItsOwnStill()
    {
        QFETCH(bool, hasStill);
        QFETCH(bool, isToldEarly);
        service->on("POST", "/chats/*/media").changeObject([](QJsonObject &message) {
            QJsonArray files = message["attachments"].toArray();
            QJsonObject film = files[0].toObject();
            film["type"] = "video";
            film["thumbnail"] = "still.jpg";
            files[0] = film;
            message["attachments"] = files;
        });
        MediaUploads::MediaDraft film = draft(newFile("mp4"), "video");
        if (hasStill)
            client->mediaTools.thumbnail = newPicture();
        const qint64 tempId = uploads().sendMediaInBubble(film);
        const UploadTask *task = uploads().getUploadTask(tempId);
        connect(task, &UploadTask::progressChanged, this, [=, this] {
            if (isToldEarly && task->abort && task->totalBytes && !task->hasArrived)
                uploads().noteArrived(tempId);
        });
        QVERIFY(waitUntil([&] { return !client->mediaCache.files.isEmpty(); }));
        QCOMPARE(client->mediaCache.files.contains("kolta_media_still.jpg"), hasStill);
    }

    void aFileInAnswerToAnUnsentTextNamesItAsTheServiceDoes()
    {
        auto &text = service->on("POST", "/v2/chats/*/messages").hold();
        service->events("message.sent").leaveOut();         // only the answer tells
        client->chats().sender().sendMessage(chat, "see below", {});
        MediaUploads::MediaDraft answer = draft(newFile("txt"));
        answer.replyTo = messages().temporaryMessages(chat).first();
        QVERIFY(waitUntil([&] { return text.waiting() == 1; }));
        answer.replyToId = answer.replyTo->id;
        const qint64 tempId = uploads().sendMediaInBubble(answer);
        text.release();
        QVERIFY(reaches(tempId, "completed"));
        const auto &[first, second] = service->with([this](standin::World &world) {
            const auto &messages = world.chat(chat).messages;
            return std::pair(messages.begin()->first, messages.rbegin()->second.replyTo);
        });
        QCOMPARE(second, first);
    }

    void compressesOneVideoAtATime()
    {
        client->mediaTools.delay = 20ms;
        const QList<qint64> videos{send("mp4"), send("mp4")};
        for (const qint64 tempId : videos)
            QVERIFY(reaches(tempId, "completed"));
        QCOMPARE(client->mediaTools.mostCompressions, 1);
    }

    void whatIsCancelledWaitsForNoCompression()
    {
        client->mediaTools.delay = 20s;
        for (int i = 0; i < 2; ++i) {                       // they take all places
            MediaUploads::MediaDraft video = draft(newFile("mp4"), "video");
            video.precompressedPath = uploads().precompressVideo(video.filePath);
            const qint64 tempId = uploads().sendMediaInBubble(video);
            QVERIFY(reaches(tempId, "compressing"));
            uploads().cancelUpload(tempId);
        }
        QCOMPARE(client->mediaTools.cancellations, 1);      // the other hasn't begun
        QVERIFY(reaches(send(), "completed"));
        QCOMPARE(arrived().size(), 1);
    }

    void keepsADocumentADocument_data()
    {
        QTest::addColumn<bool>("echoComesFirst");
        QTest::newRow("the event first") << true;
        QTest::newRow("the answer first") << false;
    }
    void keepsADocumentADocument()
    {
        QFETCH(bool, echoComesFirst);
        auto &answer = service->on("POST", "/chats/*/media").changeObject([](QJsonObject &) {});
        if (echoComesFirst)
            answer.hold();
        else
            service->events("message.sent").afterAnswer();
        MediaUploads::MediaDraft picture = draft(newFile("png"));
        picture.uploadType = "file";
        picture.sendAsFile = true;
        picture.width = 640;
        picture.height = 480;
        const qint64 tempId = uploads().sendMediaInBubble(picture);
        QVERIFY(waitUntil([&] { return !messages().findLoadedMessage(chat, tempId); }));
        const auto check = [&] {
            const MessageList shown = messages().getMessages(chat);
            QCOMPARE(shown.size(), 1);
            const Attachment &attachment = shown[0]->attachments[0];
            QCOMPARE(attachment.type, "file");
            QCOMPARE(attachment.width, 640);
            QCOMPARE(attachment.localFilePath, picture.filePath);
        };
        check();
        answer.release();
        QVERIFY(reaches(tempId, "completed"));
        check();
    }

    void obeysRefusals_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QJsonObject>("body");
        QTest::addColumn<QString>("outcome");               // the phase, and what the user is told
        QTest::newRow("lasting") << 403 << QJsonObject{{"message", "no"}} << "failed";
        QTest::newRow("storage") << 413 << QJsonObject{{"error", "full"}} << "failed, storage is full";
        QTest::newRow("storage by its text") << 422 << QJsonObject{{"message", "Превышен лимит хранилища"}}
                                             << "failed, storage is full";
        QTest::newRow("no voice") << 422 << QJsonObject{{"code", "voice_not_allowed"}, {"message", "Нет"}} << "none, Нет";
        QTest::newRow("no voice, no text") << 422 << QJsonObject{{"code", "voice_not_allowed"}, {"message", ""}}
                                           << "none, Получатель запретил голосовые сообщения";
    }
    void obeysRefusals()
    {
        QFETCH(int, status);
        QFETCH(QJsonObject, body);
        auto &refusal = service->on("POST", "/chats/*/media").answer(status, body);
        QSignalSpy full(&client->chats(), &ChatProvider::storageQuotaExceeded);
        QSignalSpy refused(&client->chats(), &ChatProvider::uploadRefused);
        const QList<qint64> files{send(), send(), send()};  // one more than places: none may be kept
        for (const qint64 tempId : files)
            QVERIFY(waitUntil([&] { return phase(tempId) == "failed" || phase(tempId) == "none"; }));

        QString outcome = phase(files[0]);
        if (!full.isEmpty())
            outcome += ", storage is full";
        if (!refused.isEmpty())
            outcome += ", " + refused[0][1].toString();
        QTEST(outcome, "outcome");
        const bool isDropped = phase(files[0]) == "none";
        QCOMPARE(shown().size(), isDropped ? 0 : 3);
        QCOMPARE(client->chats().list().isVoiceAllowed(chat), !isDropped);
        if (isDropped)
            return;
        QCOMPARE(messages().findLoadedMessage(chat, files[0])->status, MessageStatus::failed);
        QCOMPARE(uploads().getUploadTask(files[0])->errorCode, status);

        refusal.remove();
        uploads().retryUpload(files[0]);
        QVERIFY(reaches(files[0], "completed"));
        QCOMPARE(arrived(), QStringList(QString("%1.txt").arg(fileCount - 2)));
    }

    void aRefusedFileGoesWithItsCorrectedText()
    {
        service->on("POST", "/chats/*/media").once().answer(403);
        MediaUploads::MediaDraft file = draft(newFile("txt"));
        file.text = "frist";
        const qint64 tempId = uploads().sendMediaInBubble(file);
        QVERIFY(reaches(tempId, "failed"));
        client->chats().actions().editMessage(chat, tempId, "first", {});
        uploads().retryUpload(tempId);
        QVERIFY(reaches(tempId, "completed"));
        rest();
        const QString text = service->with([this](standin::World &world) { return world.chat(chat).messages.rbegin()->second.text; });
        QCOMPARE(text, "first");
        QVERIFY(service->requests("PUT", "/chats/*/messages/*").isEmpty() && service->requests("PATCH", "/v2/messages/*").isEmpty());
    }

    void tellsWhatIsWrongWithAVideo()
    {
        client->mediaTools.flaw = "Видео повреждено";
        QSignalSpy refused(&client->chats(), &ChatProvider::uploadRefused);
        QVERIFY(reaches(uploads().sendMediaInBubble(draft(newFile("mp4", 10))), "failed"));
        QCOMPARE(refused.value(0).value(1).toString(), QString("Видео повреждено"));
    }

    void tellsWhyAFileCantBeRead_data()
    {
        QTest::addColumn<bool>("isFolder");
        QTest::addColumn<QString>("reason");
        QTest::newRow("gone") << false << "Файл не найден. Прикрепите его ещё раз";
        QTest::newRow("a folder by now") << true << "Upload error: file to open is a directory";
    }
    void tellsWhyAFileCantBeRead()
    {
        QFETCH(bool, isFolder);
        QSignalSpy refused(&client->chats(), &ChatProvider::uploadRefused);
        const MediaUploads::MediaDraft file = draft(newFile("png"));
        QVERIFY(QFile::remove(file.filePath) && (!isFolder || QDir().mkdir(file.filePath)));
        const qint64 tempId = uploads().sendMediaInBubble(file);
        QVERIFY(reaches(tempId, "failed"));
        resultOf(client->chats().actions().retryMessage(chat, tempId));
        QVERIFY(waitUntil([&] { return refused.size() == 2; }));
        QTEST(refused[1][1].toString(), "reason");
    }

    void asksForRoomBeforeItSends_data()
    {
        QTest::addColumn<bool>("isGroup");
        QTest::newRow("of the user") << false;
        QTest::newRow("of the group") << true;
    }
    void asksForRoomBeforeItSends()
    {
        QFETCH(bool, isGroup);
        chat = isGroup ? group : chat;
        service->setFreeStorage(isGroup ? chat : anna, 100);
        QSignalSpy full(&client->chats(), &ChatProvider::storageQuotaExceeded);
        const qint64 large = send();
        QVERIFY(reaches(large, "failed"));
        QCOMPARE(uploads().getUploadTask(large)->errorCode, 413);
        QCOMPARE(full.count(), 1);
        QVERIFY(service->requests("POST", "/chats/*/media").isEmpty());
        QVERIFY(reaches(uploads().sendMediaInBubble(draft(newFile("txt", 10))), "completed"));
    }

    void preparesAndKeepsRealFiles()
    {
        client->close();
        AppCacheManager cache(client->folders);
        DesktopMediaTools tools(client->folders);
        client->engine = std::make_unique<ChatEngine>(ChatEngine::Ports{
            client->secrets, client->preferences, client->accounts, client->addressBook, cache, tools, client->folders});
        client->open();

        const QString photo = files.filePath("photo.png"), video = files.filePath("video.mov");
        QImage(2400, 1200, QImage::Format_RGB32).save(photo);
        const QString noise = "testsrc2=size=1600x900:rate=8,noise=alls=40";
        QCOMPARE(QProcess::execute("ffmpeg", {"-loglevel", "error", "-f", "lavfi", "-i", noise, "-t", "1", "-qp", "20", video}), 0);
        MediaUploads::MediaDraft picture = draft(photo, "image");
        picture.shouldCompress = true;
        const QList<qint64> sent{uploads().sendMediaInBubble(picture), uploads().sendMediaInBubble(draft(video, "video")), send("pdf")};
        for (const qint64 tempId : sent)
            QVERIFY(waitUntil([&] { return phase(tempId) == "completed"; }));

        QHash<QString, Attachment> shown;                   // by type
        for (const MessagePtr &message : messages().getMessages(chat))
            shown.insert(message->attachments[0].type, message->attachments[0]);
        QCOMPARE(shown.size(), 3);
        QCOMPARE(shown["image"].width, 1920);
        const Attachment film = shown["video"];
        QCOMPARE(film.width, 1280);
        QVERIFY(*film.size < QFileInfo(video).size());
        for (const Attachment &file : {shown["image"], film})       // it can be copied without a network
            QVERIFY(waitUntil([&] { return QFileInfo(resultOf(cache.findFile(file.cacheKey()))).size() == *file.size; }));
        client->close();
    }
};

QTEST_GUILESS_MAIN(MediaUploadsTest)
#include "media_uploads_test.moc"

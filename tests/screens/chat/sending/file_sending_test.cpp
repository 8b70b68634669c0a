#include "kit/test_providers.h"
#include "models/upload_task.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/uploads/media_uploads.h"
#include "screens/chat/composer/composer.h"
#include "screens/chat/sending/file_sending.h"
#include "screens/media/media_tile.h"
#include "service/world/world.h"

#include <QImageWriter>

using namespace Qt::StringLiterals;

namespace {

// Anna hands files over to her chat with Boris. Whatever leaves is kept by the service until it is let go.
struct HandingOver
{
    HandingOver()
    {
        service.start();
        anna.emplace(service, annaId);
        anna->open();
        uploading = &service.on("POST", "/chats/*/media").hold();
        providers.emplace(*anna);
        composer.emplace(anna->chats(), anna->engine->api, limiter, toast, chat);
        files.emplace(providers->all, toast, *composer, chat);
    }

    QString newFile(const QString &name, const QByteArray &content = "content")
    {
        QFile file(folder.filePath(name));
        (void)file.open(QIODevice::WriteOnly);
        file.write(content);
        return file.fileName();
    }
    QString newPicture(const QString &name, QSize size, QImageIOHandler::Transformations turn = QImageIOHandler::TransformationNone)
    {
        QImage image(size, QImage::Format_RGB32);
        image.fill(Qt::darkGreen);
        QImageWriter writer(folder.filePath(name));
        writer.setTransformation(turn);
        writer.write(image);
        return writer.fileName();
    }
    MessageList messages() { return anna->chats().messages().getMessages(chat); }
    const UploadTask &taskOf(const MessagePtr &message) { return *anna->chats().uploads().getUploadTask(message->id); }
    QString shownToast() { return toast.toasts()->last() ? toast.toasts()->last()->value("message").toString() : QString(); }

    standin::Service service;
    const standin::Id annaId = service.addUser("Анна"), boris = service.addUser("Борис");
    const standin::Id chat = service.personalChat(annaId, boris);
    standin::Rule *uploading = nullptr;
    std::optional<TestAccount> anna;
    std::optional<TestProviders> providers;
    QTemporaryDir folder;
    SendLimiter limiter;
    AppToast toast{nullptr};
    std::optional<Composer> composer;
    std::optional<FileSending> files;
};

} // namespace

class FileSendingTest : public QObject
{
    Q_OBJECT

private slots:
    void tellsWhatAFileIs_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("type");
        QTest::addColumn<bool>("sendAsFile");
        QTest::addColumn<QString>("result");                // the message's kind, the upload's, and whether it stays a document
        QTest::newRow("picture") << "a.JPG" << "" << false << "image  media";
        QTest::newRow("picture as a document") << "a.png" << "" << true << "file file document";
        QTest::newRow("video") << "a.mov" << "" << false << "video  media";
        QTest::newRow("dropped video") << "a.mov" << "video" << false << "video video media";
        QTest::newRow("video of an old phone") << "a.3gp" << "" << false << "file  media";
        QTest::newRow("music as a document") << "a.mp3" << "" << true << "audio audio media";
        QTest::newRow("voice") << "a.m4a" << "voice" << false << "file voice media";
        QTest::newRow("document") << "a.b.pdf" << "" << true << "file file document";
        QTest::newRow("without an extension") << "README" << "" << true << "file file document";
    }
    void tellsWhatAFileIs()
    {
        QFETCH(QString, name);
        QFETCH(QString, type);
        QFETCH(bool, sendAsFile);
        HandingOver anna;
        resultOf(anna.files->uploadFile({.path = anna.newFile(name), .type = type, .sendAsFile = sendAsFile}));
        QCOMPARE(anna.messages().size(), 1);
        const MessagePtr message = anna.messages().first();
        const UploadTask &task = anna.taskOf(message);
        QTEST(u"%1 %2 %3"_s.arg(message->attachments[0].type, task.type, task.sendAsFile ? u"document"_s : u"media"_s), "result");
        QCOMPARE(message->attachments[0].filename, name);
        QCOMPARE(message->attachments[0].size, 7);
    }

    void knowsHowLargeAPictureIsSeen()
    {
        HandingOver anna;
        anna.service.events("message.sent").leaveOut();
        anna.anna->mediaTools.thumbnail = anna.newPicture("frame.jpg", {64, 36});
        const QString turned = anna.newPicture("turned.jpg", {300, 200}, QImageIOHandler::TransformationRotate90);
        const QString video = anna.newFile("film.3gp"), fake = anna.newFile("fake.png"), level = anna.newPicture("level.png", {300, 200});
        resultOf(anna.files->uploadFiles({{.path = turned}, {.path = video}, {.path = fake}, {.path = level}}));
        QVERIFY(waitUntil([&] { return anna.messages()[1]->attachments[0].width.has_value(); }));
        QStringList seen;
        for (const MessagePtr &message : anna.messages()) {
            const Attachment &file = message->attachments[0];
            seen.append(u"%1x%2 %3"_s.arg(file.width.value_or(0)).arg(file.height.value_or(0)).arg(file.localPicture().section('/', -1)));
        }
        QCOMPARE(seen, (QStringList{"200x300 turned.jpg", "64x36 film.3gp", "0x0 fake.png", "300x200 level.png"}));
    }

    void showsFilmsBeforeTheirPictures()
    {
        HandingOver anna;
        anna.service.events("message.sent").leaveOut();
        Deferred<> looked;
        anna.anna->mediaTools.thumbnail = anna.newPicture("frame.jpg", {64, 36});
        anna.anna->mediaTools.thumbnailReady = looked;
        QList<FileSending::File> album;
        for (const QString name : {"1.mp4", "2.png", "3.mov", "4.mp4"})
            album.append({.path = name.endsWith("png") ? anna.newPicture(name, {4, 4}) : anna.newFile(name, name.toUtf8()), .mediaGroupId = "7"});
        resultOf(anna.files->uploadFiles(album));
        const auto names = [&] {
            QStringList names;
            for (const MessagePtr &message : anna.messages())
                names.append(message->attachments[0].filename);
            return names;
        };
        QCOMPARE(names(), (QStringList{"1.mp4", "2.png", "3.mov", "4.mp4"}));
        anna.anna->chats().uploads().cancelUpload(anna.messages()[2]->id);
        looked.resolve();
        QVERIFY(waitUntil([&] { return anna.uploading->waiting() == 1; }));
        QCOMPARE(names(), (QStringList{"1.mp4", "2.png", "4.mp4"}));
        const Attachment film = anna.messages().first()->attachments[0];
        QCOMPARE(QSize(*film.width, *film.height), QSize(64, 36));
        QCOMPARE(film.localPreviewPath, anna.anna->mediaTools.thumbnail);
        anna.uploading->remove();
        anna.uploading->release();
        QVERIFY(anna.anna->areSent(anna.chat, 3));
        anna.service.with([&](standin::World &world) {
            const QJsonValue first = world.chat(anna.chat).messages.begin()->second.attachments.first();
            QCOMPARE(first["filename"].toString() + first["width"].toVariant().toString(), "1.mp464");
        });
    }

    void knowsTheShapeOfAFilmSinceItsPreview()
    {
        HandingOver anna;
        const QString film = anna.newFile("film.mp4");
        anna.anna->mediaTools.size = QSize(1280, 720);
        resultOf(anna.files->lookAhead({film}));
        anna.anna->mediaTools.size.reset();                 // now it would take too long
        resultOf(anna.files->uploadFile({.path = film}));
        const Attachment file = anna.messages().first()->attachments[0];
        QCOMPARE(QSize(file.width.value_or(0), file.height.value_or(0)), QSize(1280, 720));
    }

    void showsWhatWasSentWhenItsFileIsOverwritten()
    {
        HandingOver anna;
        const Attachment photo{.type = "image", .path = "photos/1.png", .localFilePath = anna.newPicture("shot.png", {4, 4})};
        Message message;
        message.createdAt = QFileInfo(photo.localFilePath).lastModified();
        QCOMPARE(MediaTile::of(message, photo).localPath, photo.localFilePath);
        message.createdAt = message.createdAt.addSecs(-60);
        QCOMPARE(MediaTile::of(message, photo).localPath, QString());
    }

    void givesTheProgramsOwnCopiesAName()
    {
        HandingOver anna;
        resultOf(anna.files->uploadFiles({{.path = anna.newPicture("compressed_17.jpeg", {4, 4})},
                                          {.path = anna.newPicture("exif_fixed_17.png", {4, 4})},
                                          {.path = anna.newPicture("photo.JPEG", {4, 4})},
                                          {.path = anna.newFile("compressed_notes")}}));
        const auto nameOf = [&](int place) { return anna.messages()[place]->attachments[0].filename; };
        const QString today = Clock::current().now().toLocalTime().toString(u"yyyyMMdd");
        QVERIFY2(QRegularExpression("^KOLTA_" + today + "_\\d{6}\\.jpg$").match(nameOf(0)).hasMatch(), qPrintable(nameOf(0)));
        QVERIFY(QRegularExpression("^KOLTA_\\d{8}_\\d{6}\\.png$").match(nameOf(1)).hasMatch());
        QCOMPARE(nameOf(2), "photo.JPEG");
        QCOMPARE(nameOf(3), "compressed_notes");
    }

    void answersOnce()
    {
        HandingOver anna;
        const standin::Id question = anna.service.write(anna.boris, anna.chat, "Где фото?");
        QVERIFY(waitUntil([&] { return anna.messages().size() == 1; }));
        anna.composer->setReplyTo(anna.messages().first());
        const FileSending::File first{.path = anna.newPicture("1.png", {4, 4}), .caption = {"Вот", {}}, .mediaGroupId = "7"};
        const FileSending::File second{.path = anna.newPicture("2.png", {4, 4}), .mediaGroupId = "7"};
        resultOf(anna.files->uploadFiles({first, second}));
        const MessageList messages = anna.messages();
        QCOMPARE(messages.size(), 3);
        QCOMPARE(messages[1]->replyToId, question);
        QCOMPARE(messages[1]->text, "Вот");
        QVERIFY(!messages[2]->replyToId);
        QCOMPARE(messages[2]->mediaGroupId, "7");
        QVERIFY(messages[1]->attachments[0].id != messages[2]->attachments[0].id);      // the player tells them apart by it
        QVERIFY(!anna.composer->banner().isShown);
    }

    // A film takes a moment to be looked at, and its sender has already turned to another message.
    void answersWhatWasChosenWhenItWasSent()
    {
        HandingOver anna;
        anna.service.write(anna.boris, anna.chat, "Где фото?");
        anna.service.write(anna.boris, anna.chat, "И когда ты вернёшься?");
        QVERIFY(waitUntil([&] { return anna.messages().size() == 2; }));
        const qint64 first = anna.messages()[0]->id, second = anna.messages()[1]->id;
        anna.composer->setReplyTo(anna.messages()[0]);
        QCoro::Task<> sending = anna.files->uploadFile({.path = anna.newPicture("1.png", {4, 4})});
        anna.composer->setReplyTo(anna.messages()[1]);
        resultOf(std::move(sending));
        QCOMPARE(anna.messages().last()->replyToId, first);
        QCOMPARE(anna.composer->replyTo()->id, second);

        resultOf(anna.files->uploadFile({.path = anna.folder.filePath("gone.png")}));
        QCOMPARE(anna.composer->replyTo()->id, second);

        anna.anna->chats().messages().shieldRecentlyDeleted(second);        // deleted, and the composer hasn't heard of it
        resultOf(anna.files->uploadFile({.path = anna.newPicture("2.png", {4, 4})}));
        const MessageList messages = anna.messages();
        QCOMPARE(std::count_if(messages.begin(), messages.end(), [](const MessagePtr &message) { return message->replyToId.has_value(); }), 1);
    }

    void saysWhatCannotBeRead()
    {
        HandingOver anna;
        const QString gone = anna.folder.filePath("gone.png");
        resultOf(anna.files->uploadFiles({{.path = gone, .caption = {"Вид", {}}}, {.path = anna.newFile("here.txt")}}));
        QVERIFY2(anna.shownToast().startsWith("Upload error: ") && anna.shownToast().contains("gone.png"), qPrintable(anna.shownToast()));
        QCOMPARE(anna.messages().size(), 1);
        QCOMPARE(anna.composer->text(), "Вид");

        resultOf(anna.files->uploadFile({.path = anna.folder.path()}));
        QVERIFY(anna.shownToast().contains("folder"));
        QCOMPARE(anna.messages().size(), 1);
    }

    void sendsWhatWasOnItsWayWhenTheChatIsClosed()
    {
        HandingOver anna;
        const QString path = anna.newPicture("large.png", {2000, 2000});
        QCoro::Task<> sending = anna.files->uploadFile({.path = path});
        anna.files->close();
        QCOMPARE(anna.messages().size(), 1);
        QCOMPARE(anna.taskOf(anna.messages().first()).originalSize, QFileInfo(path).size());
        resultOf(std::move(sending));
        QCOMPARE(anna.messages().size(), 1);
    }

    void sendsNothingIntoAChatThatIsGone()
    {
        HandingOver anna;
        QCoro::Task<> sending = anna.files->uploadFile({.path = anna.newPicture("large.png", {2000, 2000})});
        resultOf(anna.anna->chats().reset(false));
        anna.files->close();
        resultOf(std::move(sending));
        QVERIFY(anna.messages().isEmpty());
    }
};

QTEST_MAIN(FileSendingTest)
#include "file_sending_test.moc"

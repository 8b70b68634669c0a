#include "kit/window/dragged_files.h"
#include "providers/chat/messages/message_store.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/chat/previews/send_preview.h"
#include "screens/home/home_window.h"
#include "screens/media/editor/photo_view.h"
#include "service/samples/picture.h"
#include "service/world/world.h"

#include <QImageReader>

#include <sys/stat.h>

using namespace Qt::StringLiterals;

// What the user sees of files before they are sent, and what becomes of them.
class SendPreviewsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<standin::Service> m_service;
    standin::Id m_anna = 0, m_chat = 0, m_other = 0;
    QTemporaryDir m_files;

    QString file(const QString &name, const QByteArray &content)
    {
        QFile file(m_files.filePath(name));
        (void)file.open(QIODevice::WriteOnly);
        file.write(content);
        return file.fileName();
    }
    QString photo(int number, QSize size = {1200, 800})
    {
        const QString name = u"photo %1.png"_s.arg(number);
        if (QImageReader(m_files.filePath(name)).size() == size)
            return m_files.filePath(name);
        return file(name, standin::picture(number, size.width(), size.height()));
    }
    ChatScreenItem &open(HomeWindow &home)
    {
        home.openChat(m_chat);
        return static_cast<ChatScreenItem &>(home.driver().item("chatScreen"));
    }
    static void drag(HomeWindow &home, const QStringList &paths, bool isDropped = true)
    {
        DraggedFiles files(*home.stage.window, home.driver().item("chatScreen"), paths);
        home.driver().item("dropHint");
        if (isDropped) {
            files.drop();
        } else {
            home.driver().picture(u"preview-hint-%1"_s.arg(QLatin1StringView(QTest::currentDataTag())));
            files.leave();
        }
        QVERIFY(!home.driver().find("dropHint"));
    }
    static QString text(HomeWindow &home, const char *item) { return home.driver().item(item).property("text").toString(); }
    static bool isGone(HomeWindow &home) { return waitUntil([&] { return !home.driver().find("sendPreviewButton"); }); }
    MessageList sent(HomeWindow &home, int number)
    {
        waitUntil([&] { return home.account.chats().messages().getAllMessages(m_chat).size() > number; });
        MessageList messages = home.account.chats().messages().getAllMessages(m_chat);
        messages.removeFirst();                             // was there before
        return messages;
    }

private slots:
    void init()
    {
        m_service = std::make_unique<standin::Service>();
        m_service->start();
        m_anna = m_service->addUser(u"Анна"_s);
        const standin::Id boris = m_service->addUser(u"Борис"_s), clara = m_service->addUser(u"Clara"_s);
        m_chat = m_service->personalChat(m_anna, boris);
        m_other = m_service->personalChat(m_anna, clara);
        m_service->write(boris, m_chat, u"Ну что, есть фотографии?"_s);
        m_service->write(clara, m_other, u"Привет"_s);
    }
    void cleanup() { m_service.reset(); }

    void tellsHowMuchGoes()
    {
        QCOMPARE(mediumSummary(2'411'725, 184'320, false), u"180.0 КБ после сжатия · оригинал 2.3 МБ"_s);
        QCOMPARE(mediumSummary(2'411'725, 2'411'725, false), u"2.3 МБ"_s);
        QCOMPARE(mediumSummary(2'411'725, -1, false), u"2.3 МБ"_s);
        QCOMPARE(mediumSummary(2'411'725, 184'320, true), u"Как файл, без сжатия · 2.3 МБ"_s);
        QCOMPARE(mediumSummary(-1, -1, false), QString());
        QCOMPARE(filesSummary(1, 0), u"1 файл"_s);
        QCOMPARE(filesSummary(3, 1024), u"3 файла · 1.0 КБ"_s);
        QCOMPARE(filesSummary(11, 1), u"11 файлов · 1 Б"_s);
        QCOMPARE(filesSummary(22, 0), u"22 файла"_s);
    }

    void keepsCustomEmojiOfTheCaption()
    {
        EmojiStatus emoji;
        emoji.id = 512;
        const EncodedText written = encodeCustomEmoji(u"Ура :ce512:!"_s, {{512, emoji}});
        QCOMPARE(written.entities.size(), 1);
        SendPreview preview({}, true, written);
        QCOMPARE(preview.property("caption").toString(), u"Ура :ce512:!"_s);
        preview.setProperty("caption", u"  :ce512: Ура "_s);
        preview.send();
        const EncodedText sent = preview.choice.get()->caption;
        QVERIFY(!sent.text.contains(u":ce"));
        QCOMPARE(sent.entities.value(0).offset, 0);
        QCOMPARE(sent.entities.value(0).emoji.id, 512);
    }

    void showsKindsOfFiles()
    {
        QCOMPARE(FileSign::ofDocument(u"backup.tar.gz"_s).icon, u"folder_zip"_s);
        QCOMPARE(FileSign::ofDocument(u"Report.PDF"_s).icon, u"picture_as_pdf"_s);
        QCOMPARE(FileSign::ofDocument(u"song.opus"_s).icon, u"music_note"_s);
        QCOMPARE(FileSign::ofDocument(u"Makefile"_s).icon, u"insert_drive_file"_s);
        QCOMPARE(FileSign::inList(u"clip.3GP"_s).icon, u"videocam"_s);
        QCOMPARE(FileSign::inList(u"photo.heic"_s).icon, u"image"_s);
        QCOMPARE(FileSign::inList(u"Report.PDF"_s).icon, u"insert_drive_file"_s);
        QCOMPARE(PreviewedFile::read(QString(45, u'a')).shortName(), QString(37, u'a') + u"..."_s);
        QCOMPARE(PreviewedFile::read(QString(40, u'a')).shortName(), QString(40, u'a'));
        const QString fake = file(u"fake.jpg"_s, "<svg/>");
        QCOMPARE(PreviewedFile::read(fake).picturePath, QString());
        QCOMPARE(PreviewedFile::read(fake, photo(1)).pixels, QSize(1200, 800));
    }

    void sendsOnePictureWithTheComposersText()
    {
        HomeWindow home(*m_service, m_anna);
        home.account.mediaTools.copySize = 2048;
        Composer &composer = *open(home).composer();
        home.driver().click("composerInput");
        home.driver().type(u"Вид с перевала "_s);
        drag(home, {photo(1)}, false);
        QVERIFY(!home.driver().find("sendPreviewButton"));

        drag(home, {photo(1)});
        QVERIFY(text(home, "previewSubtitle").startsWith(u"2.0 КБ после сжатия · оригинал "_s));
        QVERIFY(!composer.hasText());
        home.driver().type(u", утро"_s);
        home.driver().press(Qt::Key_Escape);
        QVERIFY(isGone(home));
        QCOMPARE(composer.text(), u"Вид с перевала, утро"_s);       // with what was written there
        home.driver().press(Qt::Key_End);
        home.driver().type(u"!"_s);                         // the keyboard is back there, too
        QCOMPARE(composer.text(), u"Вид с перевала, утро!"_s);

        drag(home, {photo(1)});
        home.driver().item("captionInput");
        home.driver().press(Qt::Key_Return, Qt::ShiftModifier);
        home.driver().type(u"Ждём вас"_s);
        home.driver().press(Qt::Key_Return);
        QVERIFY(isGone(home));
        const MessageList messages = sent(home, 1);
        QCOMPARE(messages.size(), 1);
        QCOMPARE(messages[0]->text, u"Вид с перевала, утро!\nЖдём вас"_s);
        QCOMPARE(messages[0]->attachments.value(0).size, 2048);
        QVERIFY(!composer.hasText());
    }

    void keepsTheTextOfAChatThatIsClosed()
    {
        HomeWindow home(*m_service, m_anna);
        open(home);
        home.driver().click("composerInput");
        home.driver().type(u"Смотри"_s);
        drag(home, {photo(1)});
        home.driver().item("sendPreviewButton");
        home.close();
        QVERIFY(isGone(home));
        QCOMPARE(home.account.chats().memory().getDraft(m_chat).text, u"Смотри"_s);
    }

    void sendsThePictureAsItWasEdited()
    {
        HomeWindow home(*m_service, m_anna);
        home.account.mediaTools.copySize = 2048;
        open(home);
        drag(home, {photo(1, {640, 400})});
        const auto openEditor = [&] {
            home.driver().click("editPicture");
            auto &view = static_cast<PhotoView &>(home.driver().item("photoView"));
            waitUntil([&] { return view.hasPhoto(); });
            pass(300);
        };
        openEditor();
        home.driver().press(Qt::Key_Escape);                // without a change there is nothing to ask
        QVERIFY(waitUntil([&] { return !home.driver().find("photoEditor"); }));
        QVERIFY(text(home, "previewSubtitle").startsWith(u"2.0 КБ после сжатия"_s));
        openEditor();
        home.driver().click("filterTask");
        home.driver().click("filter2");
        home.driver().click("finishEdit");
        home.driver().click("finishEdit");
        QVERIFY(waitUntil([&] { return !home.driver().find("photoEditor"); }));
        QVERIFY(waitUntil([&] { return text(home, "previewSubtitle").startsWith(u"Изменено · "_s); }));
        pass(300);
        home.driver().picture(u"preview-edited"_s);
        home.account.mediaTools.copySize.reset();           // what goes is of its own size
        home.driver().click("captionInput");
        home.driver().type(u"Закат"_s);
        home.driver().press(Qt::Key_Return);
        QVERIFY(isGone(home));
        const MessageList messages = sent(home, 1);
        QCOMPARE(messages.size(), 1);
        QCOMPARE(messages[0]->text, u"Закат"_s);
        const qint64 size = messages[0]->attachments.value(0).size.value_or(0);
        QVERIFY2(size > 10'000 && size != QFileInfo(photo(1, {640, 400})).size(), qPrintable(QString::number(size)));
    }

    void closesTheEditorWithTheChat()
    {
        HomeWindow home(*m_service, m_anna);
        open(home);
        drag(home, {photo(1)});
        home.driver().click("editPicture");
        home.driver().item("photoView");
        home.close();
        QVERIFY(isGone(home));
        QVERIFY(waitUntil([&] { return !home.driver().find("photoEditor"); }));
    }

    void sendsFilesOfAllKindsInTheirOrder()
    {
        HomeWindow home(*m_service, m_anna);
        open(home);
        const QString pipe = m_files.filePath(u"pipe.png"_s);
        QCOMPARE(mkfifo(qPrintable(pipe), 0600), 0);
        drag(home, {m_files.path(), pipe});                 // neither is a file
        QVERIFY(waitUntil([&] { return home.stage.look.toast.toasts()->last() != nullptr; }));
        drag(home, {file(u"notes.txt"_s, QByteArray(2'000'000, '.')), photo(1), file(u"clip.mp4"_s, "...")});
        QVERIFY(text(home, "previewSubtitle").startsWith(u"3 файла · "_s));
        QVERIFY(!home.driver().find("captionInput"));
        home.driver().press(Qt::Key_Return);
        QVERIFY(isGone(home));
        QVERIFY(home.account.areSent(m_chat, 4));
        QStringList kinds;                                  // as they arrived there: the first takes longest
        for (const auto &[id, message] : m_service->with([this](standin::World &world) { return world.chat(m_chat).messages; }))
            kinds.append(message.attachments.first()["type"].toString());
        QCOMPARE(kinds.mid(1), QStringList({u"file"_s, u"image"_s, u"video"_s}));
    }

    // What was chosen to go as it is.
    void staysAFileWhenOthersJoinIt_data()
    {
        QTest::addColumn<int>("photos");
        QTest::newRow("one photo") << 1;
        QTest::newRow("several") << 2;
    }
    void staysAFileWhenOthersJoinIt()
    {
        QFETCH(int, photos);
        HomeWindow home(*m_service, m_anna);
        ChatScreenItem &screen = open(home);
        home.account.machine.dialogs.answers = {QStringList{photo(1), photo(2)}.mid(0, photos)};
        screen.picking()->pickPhotoVideo(true);
        home.driver().item("sendPreviewButton");
        for (const char *name : {"notes.txt", "more.txt"})
            drag(home, {file(name, "...")});
        QVERIFY(waitUntil([&] { return text(home, "previewSubtitle").startsWith(u"%1 файла · "_s.arg(photos + 2)); }));
        home.driver().press(Qt::Key_Return);
        QVERIFY(isGone(home));
        const MessageList messages = sent(home, photos + 2);
        QCOMPARE(messages.size(), photos + 2);
        for (const MessagePtr &message : messages)
            QCOMPARE(message->attachments.value(0).type, u"file"_s);
    }

    void invitesOnlyWhatItCanTake()
    {
        HomeWindow home(*m_service, m_anna);
        const QPoint place = open(home).mapToScene({200, 200}).toPoint();
        QMimeData picture;
        picture.setUrls({QUrl("https://peer.test/photo.png")});     // out of a web page
        QDragEnterEvent enter(place, Qt::CopyAction, &picture, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(home.stage.window.get(), &enter);
        QVERIFY(!enter.isAccepted() && !home.driver().find("dropHint"));
    }

    void choosesAmongSeveral()
    {
        HomeWindow home(*m_service, m_anna);
        open(home);
        SendPreviews previews(home.stage.look.navigator, *static_cast<ChatScreenItem &>(home.driver().item("chatScreen")).composer(), m_files.path());
        const QStringList paths{photo(1), photo(2), photo(3), photo(4), photo(5)};
        std::optional<std::optional<SendChoice>> answer;
        const auto ask = [&] {
            answer.reset();
            previews.showMedia(paths).then([&](const std::optional<SendChoice> &choice) { answer = choice; });
            home.driver().item("selectedPill");
            pass(300);                                      // it has grown
        };
        ask();
        const QPointF cross = home.driver().placeOf("removeMedium2");
        home.driver().clickAt(cross);
        home.driver().clickAgainAt(cross);                  // the next one lies there by now
        home.driver().type(u"  "_s);
        home.driver().click("sendPreviewButton");
        QVERIFY(waitUntil([&] { return answer.has_value(); }));
        QVERIFY(answer->has_value());
        QCOMPARE((*answer)->files, QStringList({paths[0], paths[2], paths[3], paths[4]}));
        QVERIFY((*answer)->shouldCompress && (*answer)->isGrouped && (*answer)->caption.text.isEmpty());
        QVERIFY(isGone(home));

        ask();
        home.driver().click("compressSwitch");
        home.driver().click("compressSwitch");              // grouping stays off
        home.driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return answer.has_value(); }));
        QVERIFY((*answer)->shouldCompress && !(*answer)->isGrouped);
        QVERIFY(isGone(home));

        ask();
        for (int i = 0; i < 3; ++i)                         // past the switches
            home.driver().press(Qt::Key_Backtab, Qt::ShiftModifier);
        for (int i = 0; i < 5; ++i) {
            QVERIFY(!answer);
            home.driver().press(Qt::Key_Return);
        }
        QVERIFY(waitUntil([&] { return answer.has_value(); }));
        QVERIFY(!answer->has_value());
    }

    void looks_data()
    {
        WindowLook::addRows({1280, 800});
    }
    void looks()
    {
        HomeWindow home(*m_service, m_anna, WindowLook::ofRow());
        home.account.mediaTools.copySize = 184'320;
        ChatScreenItem &screen = open(home);
        SendPreviews previews(home.stage.look.navigator, *screen.composer(), m_files.path());
        const auto look = [&](const char *name) {
            home.driver().item("sendPreviewButton");
            pass(500);
            home.driver().picture(u"preview-%1-%2"_s.arg(QLatin1StringView(name), QLatin1StringView(QTest::currentDataTag())));
            home.driver().press(Qt::Key_Escape);
            QVERIFY(isGone(home));
        };
        const QString video = file(u"Восхождение, часть вторая - длинное имя файла с камеры.mp4"_s, QByteArray(3'500'000, 'x'));
        drag(home, {photo(1, {1600, 1067})});
        look("picture");
        drag(home, {photo(2, {800, 1400})});
        look("portrait");
        previews.showMedium({.path = photo(3, {40, 30}), .goesAsFile = true});
        look("tiny");
        drag(home, {file(u"broken.jpg"_s, "...")});
        look("broken");
        drag(home, {video});
        look("video");
        previews.showFile(file(u"Смета.pdf"_s, QByteArray(70'000, 'x')));
        look("file");
        QStringList paths{photo(1), video, file(u"Смета.pdf"_s, QByteArray(70'000, 'x')), file(u"Гимн.mp3"_s, "...")};
        drag(home, paths);
        look("files");
        for (int i = 2; i < 9; ++i)
            paths.append(photo(i));
        drag(home, paths);
        look("many-files");
        previews.showMedia({photo(1), video, photo(3), photo(4, {800, 1200}), photo(5)});
        look("media");
        previews.showMedia({photo(1), photo(2), photo(3), photo(4), photo(5), photo(6), photo(7), photo(8), photo(9), video});
        look("many-media");
        drag(home, {photo(1)}, false);
    }
};

QTEST_MAIN(SendPreviewsTest)
#include "send_previews_test.moc"

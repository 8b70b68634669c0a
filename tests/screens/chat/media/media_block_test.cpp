#include "kit/window/slow_hand.h"
#include "providers/chat/uploads/media_uploads.h"
#include "screens/chat/chat_of_two.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "screens/chat/media/inline_video.h"
#include "screens/chat/media/media_grid.h"
#include "screens/chat/menu/message_commands.h"
#include "screens/media/viewer/watched_film.h"
#include "service/samples/picture.h"
#include "utils/media_key.h"

#include <QImage>
#include <QJsonArray>
#include <QProcess>
#include <QSignalSpy>

using namespace Qt::StringLiterals;

// Pictures and videos as people see them in a chat.
class MediaBlockTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    QTemporaryDir m_files;

    MediaUploads::MediaDraft photo(int number, QSize size, const QString &album = {}, const QString &text = {})
    {
        const QString path = m_files.filePath(u"photo%1.png"_s.arg(number));
        QFile file(path);
        (void)file.open(QIODevice::WriteOnly);
        file.write(standin::picture(number, size.width(), size.height()));
        file.close();
        return {.chatId = m_chat, .filePath = path, .attachmentType = "image", .fileSize = file.size(),
                .fileName = u"photo%1.png"_s.arg(number), .width = size.width(), .height = size.height(), .text = text,
                .mediaGroupId = album};
    }
    QString makeFilm(const QString &name, const QString &picture, const QStringList &more = {})
    {
        const QString path = m_files.filePath(name);
        QProcess ffmpeg;
        ffmpeg.start("ffmpeg", QStringList{"-v", "error", "-y", "-f", "lavfi", "-i", picture} + more + QStringList{path});
        ffmpeg.waitForFinished();
        return path;
    }
    static EndlessList &viewOf(HomeWindow &home)
    {
        return *static_cast<ChatScreenItem &>(home.driver().item("chatScreen")).list()->view();
    }
    static QList<qreal> heights(HomeWindow &home)
    {
        QList<qreal> heights;
        for (const EndlessList::BuiltRow &row : viewOf(home).builtRows())
            heights.append(row.rect.height());
        return heights;
    }
    static bool isShown(HomeWindow &home, standin::Id message)
    {
        const QQuickItem *picture = home.driver().find(u"picture%1"_s.arg(message));
        return picture && !picture->property("isWaiting").toBool();
    }

private slots:
    void init() { begin(); }
    void cleanup() { end(); }

    void hasItsSizeBeforeThePictures_data()
    {
        WindowLook::addTwoRows({900, 1000});
    }
    void hasItsSizeBeforeThePictures()
    {
        TestAccount boris(*m_service, m_boris);
        boris.open();
        MediaUploads &uploads = boris.chats().uploads();
        const auto messages = [&] { return boris.chats().messages().getMessages(m_chat); };
        const QSize sizes[] = {{1200, 800}, {800, 1200}, {900, 900}, {1600, 700}, {700, 1100}};
        for (int i = 0; i < 5; ++i)
            uploads.sendMediaInBubble(photo(i, sizes[i], u"77"_s));
        QVERIFY(boris.areSent(m_chat, 5));                            // what comes between would part them
        uploads.sendMediaInBubble(photo(6, {1000, 700}, {}, u"Вид с перевала, погода держалась до вечера"_s));
        QVERIFY(boris.areSent(m_chat, 6));
        uploads.sendMediaInBubble(photo(7, {600, 1000}));
        QVERIFY(boris.areSent(m_chat, 7));

        auto &pictures = m_service->on("GET", "/media/**").hold();
        HomeWindow home(*m_service, m_anna, WindowLook::ofRow());
        home.openChat(m_chat);
        pass(300);
        const QList<qreal> before = heights(home);
        home.driver().picture(u"media-waiting-%1"_s.arg(QTest::currentDataTag()));
        for (const MessagePtr &message : messages()) {
            QVERIFY(waitUntil([&] {
                pictures.release();                         // they are asked for one after the other
                return isShown(home, message->id);
            }));
        }
        pass(300);
        QCOMPARE(heights(home), before);
        home.driver().picture(u"media-%1"_s.arg(QTest::currentDataTag()));
    }

    // Each is read anew for the size that it gets.
    void keepsPicturesInSightWhileTheirPlacesChange()
    {
        TestAccount boris(*m_service, m_boris);
        boris.open();
        const auto send = [&](int number) {
            boris.chats().uploads().sendMediaInBubble(photo(number, {1200, 800}, u"77"_s));
            return boris.areSent(m_chat, number) ? boris.chats().messages().getMessages(m_chat).last()->id : 0;
        };
        const standin::Id first = send(1);
        HomeWindow home(*m_service, m_anna, {460, 700});
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return isShown(home, first); }));
        const QPointer<QQuickItem> picture = home.driver().find(u"picture%1"_s.arg(first));
        const QSignalSpy greys(picture, SIGNAL(isWaitingChanged()));
        const auto pixels = [&] {
            for (const QQuickItem *image : picture->findChildren<QQuickItem *>()) {
                if (image->inherits("SteadyImage"))
                    return image->implicitWidth();
            }
            return 0.0;
        };
        const qreal alone = pixels();
        for (int number = 2; number < 5; ++number) {
            const standin::Id next = send(number);
            QVERIFY(waitUntil([&] { return isShown(home, next); }));
        }
        QVERIFY(picture);
        QVERIFY(waitUntil([&] { return pixels() < alone; }));
        const qreal wide = pixels();
        home.stage.window->resize(390, 700);
        QVERIFY(waitUntil([&] { return pixels() != wide; }));
        QCOMPARE(greys.size(), 0);
        home.driver().picture("album-narrow");
    }

    void looksThroughPictures()
    {
        TestAccount boris(*m_service, m_boris);
        boris.open();
        for (int i = 0; i < 3; ++i)
            boris.chats().uploads().sendMediaInBubble(photo(i, {1200, 800 + 500 * i}));
        QVERIFY(boris.areSent(m_chat, 3));
        HomeWindow home(*m_service, m_anna, {900, 1000});
        home.openChat(m_chat);
        const qint64 second = home.account.chats().messages().getMessages(m_chat)[1]->id;       // two at once are uploaded, in any order
        QVERIFY(waitUntil([&] { return isShown(home, second); }));
        pass(500);
        home.driver().click(u"picture%1"_s.arg(second));

        const auto count = [&] { return home.driver().item("pictureCount").property("text").toString(); };
        QCOMPARE(count(), "2 / 3");
        pass(600);
        home.driver().picture("viewer");
        const QPointF next = home.driver().placeOf("nextPicture");
        home.driver().clickAt(next);
        QVERIFY(waitUntil([&] { return count() == "3 / 3"; }));
        home.driver().clickAt(next);                        // the arrow has gone
        home.driver().press(Qt::Key_Right);
        QVERIFY(!home.driver().find("nextPicture"));
        home.driver().click("previousPicture");
        QVERIFY(waitUntil([&] { return count() == "2 / 3"; }));

        pass(400);
        home.account.machine.dialogs.answers = {{m_files.filePath("kept.png")}};
        home.driver().click("savePicture");
        QVERIFY(waitUntil([&] { return home.driver().find("viewerToast") && QFileInfo(m_files.filePath("kept.png")).size() > 1000; }));
        home.driver().picture("viewer-saved");
        const qint64 first = home.account.chats().messages().getMessages(m_chat).first()->id;
        m_service->call(m_boris, u"DELETE"_s, u"/messages/%1?for_all=1"_s.arg(first));
        QVERIFY(waitUntil([&] { return count() == "1 / 2"; }));
        home.driver().picture("viewer-one-deleted");
        m_service->call(m_boris, u"DELETE"_s, u"/messages/%1?for_all=1"_s.arg(second));      // nobody looks at it any longer
        QVERIFY(waitUntil([&] { return !home.driver().find("pictureViewer"); }));
    }

    void saysWhatBecameOfAPictureThatIsNoLongerLookedAt()
    {
        const standin::Id picture = m_service->sendFile(m_boris, m_chat, u"1.png"_s, standin::picture(1, 900, 600));
        HomeWindow home(*m_service, m_anna, {900, 1000});
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return isShown(home, picture); }));
        home.driver().click(u"picture%1"_s.arg(picture));
        pass(500);
        const Attachment shown = home.account.chats().messages().getMessages(m_chat).last()->attachments.first();
        resultOf(home.providers.all.media.removeKeys({shown.cacheKey(), shown.fullUrl(), mediaKeyOf(shown.fullUrl())}));
        auto &file = m_service->on("GET", "/media/**").hold().answer(404);
        home.driver().click("savePicture");
        QVERIFY(waitUntil([&] { return file.waiting() == 1; }));
        home.driver().press(Qt::Key_Escape);
        QVERIFY(waitUntil([&] { return !home.driver().find("pictureViewer"); }));
        file.release();
        QVERIFY(waitUntil([&] { return home.stage.toast() == "Не удалось сохранить файл"; }));
    }

    void savesAnAlbumUntilSomebodyCancels()
    {
        standin::Id picture = 0;
        for (const int number : {1, 2, 3})
            picture = m_service->sendFile(m_boris, m_chat, u"%1.png"_s.arg(number), standin::picture(number, 900, 600), {{"media_group_id", "77"}});
        HomeWindow home(*m_service, m_anna, {900, 1000});
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return isShown(home, picture); }));
        pass(500);
        home.driver().click(u"picture%1"_s.arg(picture));
        pass(600);
        const QString saved = m_files.filePath("saved.png");
        home.account.machine.dialogs.answers = {{saved}};
        home.driver().click("saveAllPictures");
        QVERIFY(waitUntil([&] { return home.driver().find("viewerToast"); }));
        QVERIFY(QFile::exists(saved));
        QCOMPARE(home.account.machine.dialogs.asked.size(), 2 * 2);         // each with a title and a name
    }

    void looksAtTheCopyThatWasPressed()
    {
        const standin::Id original = m_service->sendFile(m_boris, m_chat, u"photo.png"_s, standin::picture(1, 900, 600));
        m_service->call(m_boris, u"POST"_s, u"/messages/forward"_s, {{"message_ids", QJsonArray{original}}, {"chat_ids", QJsonArray{m_chat}}});
        HomeWindow home(*m_service, m_anna, {900, 1000});
        home.openChat(m_chat);
        const qint64 copy = home.account.chats().messages().getMessages(m_chat).last()->id;
        QVERIFY(copy != original);
        QVERIFY(waitUntil([&] { return isShown(home, original) && isShown(home, copy); }));
        pass(500);
        home.driver().click(u"picture%1"_s.arg(copy));
        QCOMPARE(home.driver().item("pictureCount").property("text"), u"2 / 2"_s);
    }

    void aViewerGoesWithItsChat_data()
    {
        QTest::addColumn<bool>("isDeleted");
        QTest::newRow("locked") << false;
        QTest::newRow("deleted by the other side") << true;
    }
    void aViewerGoesWithItsChat()
    {
        QFETCH(bool, isDeleted);
        const standin::Id picture = m_service->sendFile(m_boris, m_chat, u"photo.png"_s, standin::picture(1, 900, 600));
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return isShown(home, picture); }));
        home.driver().click(u"picture%1"_s.arg(picture));
        home.driver().item("pictureViewer");
        if (isDeleted) {
            m_service->call(m_boris, u"DELETE"_s, u"/chats/%1?for_all=1"_s.arg(m_chat));
        } else {
            resultOf(home.security.setChatPin(m_chat, u"1234"_s));
            QVERIFY(home.driver().find("pictureViewer"));
            home.security.lockChatSession(m_chat);
        }
        QVERIFY(waitUntil([&] { return !home.driver().find("pictureViewer"); }));
    }

    void movesAnimations()
    {
        const QString path = makeFilm(u"wave.gif"_s, u"testsrc=size=320x200:rate=10:duration=1"_s);
        m_service->write(m_boris, m_chat, u"Hello"_s);
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openChat(m_chat);
        MediaUploads::MediaDraft wave = photo(1, {320, 200});
        wave.filePath = path;
        wave.fileName = u"wave.gif"_s;
        wave.fileSize = QFileInfo(path).size();
        home.account.chats().uploads().sendMediaInBubble(wave);
        const auto hasMoved = [&](const QString &name) {
            const QQuickItem *picture = home.driver().find(name);
            return picture && picture->property("frameNumber").toInt() > 12;            // also after its end
        };
        QVERIFY(waitUntil([&] { return hasMoved(u"movingPicture"_s); }));
        home.driver().picture("animation");
        home.driver().click(u"movingPicture"_s);
        QVERIFY(waitUntil([&] { return hasMoved(u"movingWholePicture"_s); }));
        home.driver().picture("animation-viewer");
        home.driver().press(Qt::Key_Escape);
        QVERIFY(waitUntil([&] { return home.driver().find("movingPicture") && !home.driver().find("pictureViewer"); }));
        home.stage.look.theme.setLite(true);
        QVERIFY(!home.driver().find("movingPicture"));
    }

    void saysWhatBecameOfAPicture()
    {
        const standin::Id late = m_service->sendFile(m_boris, m_chat, u"late.png"_s, standin::picture(1, 900, 600));
        const standin::Id none = m_service->sendFile(m_boris, m_chat, u"none.png"_s, "no picture");
        auto &refused = m_service->on("GET", "/media/**").answer(503);
        HomeWindow home(*m_service, m_anna, {900, 1000});
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return home.driver().find("loadAgain"); }));
        refused.remove();
        home.driver().click(u"picture%1"_s.arg(late));
        QVERIFY(waitUntil([&] { return isShown(home, late); }));
        home.driver().click(u"picture%1"_s.arg(none));
        QVERIFY(waitUntil([&] { return home.driver().find("unreadablePicture") && !home.driver().find("loadAgain"); }));
        home.driver().picture("media-unreadable");
        home.driver().click(u"picture%1"_s.arg(none));          // where it can be saved
        home.driver().item("savePicture");
    }

    // A BMP, say, or one with too many pixels: the service has a copy that can be shown.
    void looksAtAnOwnPictureThatIsNotShownHere()
    {
        m_service->write(m_boris, m_chat, u"Hello"_s);
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openChat(m_chat);
        MediaUploads::MediaDraft own = photo(1, {900, 600});
        own.filePath = m_files.filePath(u"own.bmp"_s);
        QVERIFY(QImage(9, 6, QImage::Format_RGB32).save(own.filePath));
        m_service->on("GET", "/media/**").answer(200, standin::picture(1, 900, 600), "image/png");
        home.account.chats().uploads().sendMediaInBubble(own);
        QVERIFY(home.account.areSent(m_chat, 2));
        const qint64 sent = home.account.chats().messages().getMessages(m_chat).last()->id;
        QVERIFY(waitUntil([&] { return isShown(home, sent); }));
        pass(500);
        home.driver().click(u"picture%1"_s.arg(sent));
        const QQuickItem &pages = home.driver().item("picturePages");
        QVERIFY(waitUntil([&] {
            const auto *page = pages.property("currentItem").value<QQuickItem *>();
            return page && page->property("isReady").toBool();
        }));
    }

    void saysHowMuchOfAPictureHasArrived()
    {
        const QByteArray file = standin::picture(1, 900, 600);
        const standin::Id slow = m_service->sendFile(m_boris, m_chat, u"slow.png"_s, file);
        m_service->on("GET", "/media/**").pauseAfter(file.size() / 2);
        HomeWindow home(*m_service, m_anna, {420, 700});
        home.openChat(m_chat);
        home.driver().click(u"picture%1"_s.arg(slow));
        const auto progress = [&] {
            const QQuickItem *loader = home.driver().find("pictureArrives");
            return loader ? loader->property("progress").toDouble() : 0;
        };
        QVERIFY(waitUntil([&] { return progress() > 0.3 && progress() < 1; }));
        home.driver().picture("picture-arrives");
        QCOMPARE(m_service->requests("GET", "/media/**").size(), 1);
    }

    void growsWhenItsShapeComesLate()
    {
        m_service->write(m_boris, m_chat, u"Hello"_s);
        HomeWindow home(*m_service, m_anna, {900, 1000});
        home.openChat(m_chat);
        home.account.chats().uploads().sendMediaInBubble(photo(1, {1200, 700}));
        const auto sent = [&] { return home.account.chats().messages().getMessages(m_chat).last(); };
        QVERIFY(waitUntil([&] { return !sent()->isTemporary() && isShown(home, sent()->id); }));
        pass(700);
        const QQuickItem *block = home.driver().item(u"picture%1"_s.arg(sent()->id)).parentItem()->parentItem();
        const qreal before = block->height();
        QList<qreal> between;
        connect(block, &QQuickItem::heightChanged, this, [&] { between.append(block->height()); });
        home.providers.all.mediaDims.put(sent()->attachments.first().cacheKey(), 0.9);
        QVERIFY(waitUntil([&] { return qAbs(block->height() - block->width() / 0.9) < 0.1; }));
        QVERIFY(between.size() > 2 && between.first() < before + 150);
    }

    // Not the one that was pressed first.
    void deletesWhatIsSeen()
    {
        m_service->write(m_boris, m_chat, u"Hello"_s);
        HomeWindow home(*m_service, m_anna, {900, 1000});
        home.openChat(m_chat);
        for (int i = 0; i < 2; ++i)
            home.account.chats().uploads().sendMediaInBubble(photo(i, {1200, 700}));
        const auto messages = [&] { return home.account.chats().messages().getMessages(m_chat).mid(1); };
        QVERIFY(home.account.areSent(m_chat, 3));
        const qint64 first = messages().first()->id, last = messages().last()->id;
        QVERIFY(waitUntil([&] { return isShown(home, first) && isShown(home, last); }));
        pass(700);
        home.driver().click(u"picture%1"_s.arg(first));
        home.driver().click("nextPicture");
        QVERIFY(waitUntil([&] { return home.driver().item("pictureCount").property("text") == u"2 / 2"_s; }));
        home.driver().picture("viewer-own");
        home.driver().click("deletePicture");
        home.driver().item("deleteForMeButton");
        pass(300);
        home.driver().picture("viewer-deletion");
        home.driver().click("deleteForMeButton");
        QVERIFY(waitUntil([&] { return messages().size() == 1; }));
        QCOMPARE(messages().first()->id, first);
    }

    // An open chat shows more than is in memory.
    void offersToDeleteWhatIsOnlyStored()
    {
        const auto mine = m_service->write(m_anna, m_chat, u"Hello"_s);
        HomeWindow home(*m_service, m_anna, {900, 1000});
        home.openChat(m_chat);
        home.driver().item(u"bubble%1"_s.arg(mine));
        const MessageCommands &commands = *static_cast<ChatScreenItem &>(home.driver().item("chatScreen")).messages()->commands();
        home.account.chats().messages().forgetMessage(m_chat, mine);
        QVERIFY(commands.isMine(mine) && commands.canDelete(mine));
    }

    void selectsPartsOfAlbums()
    {
        m_service->write(m_boris, m_chat, u"Hello"_s);
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openChat(m_chat);
        for (int i = 0; i < 3; ++i)
            home.account.chats().uploads().sendMediaInBubble(photo(i, {900, 600}, u"77"_s));
        const auto all = [&] { return home.account.chats().messages().getMessages(m_chat).mid(1); };
        QVERIFY(home.account.areSent(m_chat, 4));
        auto &messages = *static_cast<ChatScreenItem &>(home.driver().item("chatScreen")).messages();
        pass(700);
        messages.selection().begin({all()[0]->id});
        pass(300);
        home.driver().click(u"picture%1"_s.arg(all()[2]->id));
        QVERIFY(messages.selection().contains({all()[0]->id, all()[2]->id}) && !messages.selection().contains({all()[1]->id}));
        home.driver().picture("album-selection");
    }

    void playsFilms()
    {
        const QString path = makeFilm(u"film.mp4"_s, u"testsrc=size=640x360:rate=10:duration=100"_s, {"-f", "lavfi", "-i", "sine=duration=100", "-pix_fmt", "yuv420p"});
        TestAccount boris(*m_service, m_boris);
        boris.open();
        MediaUploads::MediaDraft film = photo(1, {640, 360});
        film.filePath = path;
        film.attachmentType = "video";
        film.fileName = "film.mp4";
        film.fileSize = QFileInfo(path).size();
        boris.chats().uploads().sendMediaInBubble(film);
        const auto messages = [&] { return boris.chats().messages().getMessages(m_chat); };
        QVERIFY(boris.areSent(m_chat, 1));

        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openChat(m_chat);
        QQuickItem &video = home.driver().item(u"video%1"_s.arg(messages().last()->id));
        QVERIFY(waitUntil([&] { return video.property("isReady").toBool() && video.property("label").toString() < "01:39"; }));
        home.driver().picture("film-inline");
        home.driver().click(video.objectName());
        home.driver().item("playFilm");
        QTest::qWait(2000);                                 // films play in the machine's time
        home.driver().picture("film-viewer");
        const QPointF play = home.driver().placeOf("playFilm");
        for (const bool isPlaying : {false, true}) {
            home.driver().clickAt(play);
            home.driver().clickAgainAt(play);               // it would do the opposite by now
            QTRY_COMPARE(home.driver().item("filmViewer").property("isPlaying").toBool(), isPlaying);
        }
        const auto moveTo = [&](const QPoint &place) { QTest::mouseMove(home.stage.window.get(), place); };
        const auto hasControls = [&] { return home.driver().find("playFilm") != nullptr; };
        moveTo({450, 300});
        QVERIFY(waitUntil([&] { return !hasControls(); }));
        moveTo({450, 680});                                 // where they lie
        QVERIFY(waitUntil(hasControls));
        moveTo(home.driver().item("playFilm").mapToScene({20, 20}).toPoint());
        QTest::qWait(3500);
        QVERIFY(hasControls());
        home.driver().press(Qt::Key_Tab);
        moveTo({450, 300});
        QTest::qWait(3500);
        QVERIFY(hasControls());                             // the keyboard is among them
        home.driver().clickAt({450, 300}, Qt::RightButton);
        QVERIFY(waitUntil([&] { return !hasControls(); }));

        home.driver().press(Qt::Key_Space);                 // presses none of those that are hidden
        QVERIFY(waitUntil(hasControls));
        home.driver().press(Qt::Key_Right);
        home.driver().picture("film-viewer-later");
        home.driver().press(Qt::Key_Escape);
        QVERIFY(waitUntil([&] { return !home.driver().find("filmViewer"); }));
    }

    void staysOpenAfterADoubleClick()
    {
        const standin::Id photo = m_service->sendFile(m_boris, m_chat, u"photo.png"_s, standin::picture(1, 900, 600));
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openChat(m_chat);
        QVERIFY(waitUntil([&] { return isShown(home, photo); }));
        pass(500);
        const QQuickItem &picture = home.driver().item(u"picture%1"_s.arg(photo));
        const QPointF place = picture.mapToScene(picture.boundingRect().center());
        home.driver().clickAt(place);
        home.driver().clickAgainAt(place);
        pass(700);
        QVERIFY(home.driver().find("pictureViewer"));
        const SlowHand hand;
        home.driver().clickAt(place);
        QVERIFY(waitUntil([&] { return !home.driver().find("pictureViewer"); }));
    }

    // Of two films in sight the one that was opened goes on, alone; with its sound it plays for as long as the window is seen.
    void playsOneFilmAtATime()
    {
        const auto send = [&](const QString &name, const QStringList &more) {
            // A busy machine draws few pictures a second, and the test goes on between two of them.
            QFile film(makeFilm(name, u"testsrc=size=640x200:rate=5:duration=20"_s, more));
            (void)film.open(QIODevice::ReadOnly);
            return m_service->sendFile(m_boris, m_chat, name, film.readAll());
        };
        const standin::Id films[] = {send(u"one.mp4"_s, {"-pix_fmt", "yuv420p"}), send(u"two.mp4"_s, {"-pix_fmt", "yuv420p"})};
        const standin::Id sound = send(u"sound.mp4"_s, {"-f", "lavfi", "-i", "sine=duration=20", "-map", "1:a"});
        HomeWindow home(*m_service, m_anna, {900, 1000});
        home.openChat(m_chat);
        const auto video = [&](standin::Id id) { return qobject_cast<InlineVideo *>(home.driver().find(u"video%1"_s.arg(id))); };
        const auto plays = [&](standin::Id id) { return video(id) && video(id)->isReady() && video(id)->player()->state().isPlaying; };
        QVERIFY(waitUntil([&] { return video(sound)->isReady() && (plays(films[0]) || plays(films[1])); }));
        pass(500);
        home.driver().picture("films-and-a-sound");
        home.stage.window->showMinimized();
        QVERIFY(waitUntil([&] { return !plays(films[0]) && !plays(films[1]); }));
        home.stage.window->showNormal();
        QVERIFY(waitUntil([&] { return plays(films[0]) || plays(films[1]); }));
        home.stage.look.attendance.setBehindLock(true);
        QVERIFY(waitUntil([&] { return !plays(films[0]) && !plays(films[1]); }));
        home.stage.look.attendance.setBehindLock(false);
        QVERIFY(waitUntil([&] { return plays(films[0]) || plays(films[1]); }));
        const int other = plays(films[0]) ? 1 : 0;
        const InlineVideo &below = *video(films[1 - other]);
        home.driver().click(u"video%1"_s.arg(films[other]));
        const auto watched = [&] { return home.driver().item("filmViewer").findChild<WatchedFilm *>(); };
        QVERIFY(waitUntil([&] { return watched()->isPlaying(); }));
        QVERIFY(!below.player()->state().isPlaying);
        pass(5000);
        QVERIFY(!below.player());
        home.stage.window->showMinimized();
        QVERIFY(waitUntil([&] { return !watched()->isPlaying(); }));
        QVERIFY(watched()->position() < 15'000);            // it isn't at its end
        home.stage.window->showNormal();
        watched()->toggle();
        QVERIFY(waitUntil([&] { return watched()->isPlaying(); }));
        home.stage.window->hide();                          // into the tray
        QVERIFY(waitUntil([&] { return !watched()->isPlaying(); }));
        home.stage.window->show();
        pass(500);
        QVERIFY(!watched()->isPlaying());
        resultOf(home.providers.all.media.removeKeys({below.property("tile").value<MediaTile>().file.cacheKey()}));
        auto &late = m_service->on("GET", "/media/**").hold();
        home.driver().click("closeViewer");
        QVERIFY(waitUntil([&] { return late.waiting() == 1; }));
        pass(200);
        const QPoint blue = below.mapToScene({0.45 * below.width(), 0.3 * below.height()}).toPoint();
        QVERIFY(!below.isReady());
        QVERIFY(home.driver().picture("films-go-on").pixelColor(blue).red() < 50);          // its last picture stays
        late.release();
        late.remove();
        QVERIFY(waitUntil([&] { return !home.driver().find("filmViewer") && (plays(films[0]) || plays(films[1])); }));
        QTRY_VERIFY(!plays(films[0]) || !plays(films[1]));  // each tells of itself when it gets to it

        home.driver().click(u"video%1"_s.arg(sound));
        QVERIFY(waitUntil([&] { return watched()->position() > 500; }));
        home.driver().picture("film-of-sound-alone");
    }

    // It begins before all of it is there, goes on far from what has arrived, and twice the way to it breaks.
    void playsOnWhenTheConnectionBreaks()
    {
        const QString path = makeFilm(u"long.mp4"_s, u"testsrc2=size=640x360:rate=25:duration=40,noise=alls=20"_s,
                                      {"-preset", "ultrafast", "-pix_fmt", "yuv420p", "-movflags", "+faststart"});
        QFile film(path);
        QVERIFY(film.open(QIODevice::ReadOnly));
        const standin::Id message = m_service->sendFile(m_boris, m_chat, u"long.mp4"_s, film.readAll());
        const auto isFilm = [](const standin::Request &request) { return request.path.endsWith(u".mp4"); };
        m_service->on("GET", "/media/**").when(isFilm).pace(film.size() / 100, 50);
        auto &broken = m_service->on("GET", "/media/**").when(isFilm).times(2).pace(film.size() / 100, 50).breakAfter(film.size() / 5);
        HomeWindow home(*m_service, m_anna, {900, 700});
        home.openChat(m_chat);
        pass(500);
        home.driver().click(u"video%1"_s.arg(message));
        const auto position = [&] {
            const QQuickItem *course = home.driver().find("filmCourse");
            return course ? course->property("position").toReal() / 1000 : 0;
        };
        QVERIFY(waitUntil([&] { return position() > 0.2; }));
        QTest::mouseMove(home.stage.window.get(), {450, 690});          // the controls stay
        for (const int seconds : {10, 20, 30}) {
            home.driver().press(Qt::Key_Right);
            QVERIFY(waitUntil([&] { return position() >= seconds; }));
        }
        const qreal reached = position();
        QVERIFY(waitUntil([&] { return position() > reached + 2; }));
        QCOMPARE(broken.count(), 2);
        home.driver().picture("film-after-breaks");
    }

    void showsHowFarItIs()
    {
        m_service->write(m_boris, m_chat, u"Hello"_s);
        HomeWindow home(*m_service, m_anna, {700, 700});
        home.openChat(m_chat);
        auto &uploading = m_service->on("POST", "/chats/*/media").answer(403);
        home.account.chats().uploads().sendMediaInBubble(photo(1, {900, 600}));
        home.account.chats().uploads().sendMediaInBubble(photo(2, {900, 600}, {}, u"With a text"_s));
        QVERIFY(waitUntil([&] { return home.driver().find("uploadAgain"); }));
        pass(500);
        const auto sorted = [&] {                               // they stand as the service has them in the end
            QList<qreal> all = heights(home);
            std::sort(all.begin(), all.end());
            return all;
        };
        const QList<qreal> before = sorted();
        home.driver().picture("media-refused");
        uploading.remove();
        while (home.driver().find("uploadAgain"))
            home.driver().click("uploadAgain");
        QVERIFY(home.account.areSent(m_chat, 3));
        pass(300);
        QCOMPARE(sorted(), before);
        home.driver().picture("media-sent");
    }
};

QTEST_MAIN(MediaBlockTest)
#include "media_block_test.moc"

#include "card_window.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/media/audio_provider.h"
#include "screens/chat/quote/quote_preview.h"
#include "screens/media/viewer/watched_film.h"
#include "screens/profile/shared/shared_item.h"
#include "service/samples/sample_world.h"
#include "service/samples/sound.h"

using namespace Qt::StringLiterals;

class SharedMediaTest : public QObject, CardWindow
{
    Q_OBJECT

    void openGrid(const WindowLook &look = {{900, 800}})
    {
        openCard(look);
        clickInCard("sharedMediaRow");
        driver().item("sharedMedium0");
        pass(600);
    }
    int cells() { return driver().item("sharedMediaGrid").property("count").toInt(); }
    void select(int cell) { driver().click(u"sharedMedium%1"_s.arg(cell), Qt::RightButton); }
    void scrollToEnd() { QMetaObject::invokeMethod(&driver().item("sharedMediaGrid"), "positionViewAtEnd"); }

private slots:
    void init() { begin(); }
    void cleanup() { end(); }

    void rows_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<int>("size");                      // -1: unknown
        QTest::addColumn<int>("seconds");
        QTest::addColumn<QString>("asFile");
        QTest::addColumn<QString>("asSound");
        QTest::newRow("two points") << "Report.final.PDF" << 1536 << 0 << "Report.final.PDF|picture_as_pdf|1.5 KB" << "Report.final|2 KB";
        QTest::newRow("music") << "my_song-remix.mp3" << 5242880 << 185 << "my_song-remix.mp3|audio_file|5.0 MB" << "my song remix|03:05  ·  5.0 MB";
        QTest::newRow("only an ending") << ".hidden" << 300 << 3725 << ".hidden|insert_drive_file|300 B" << ".hidden|62:05  ·  0 KB";
        QTest::newRow("empty") << "zip" << 0 << 0 << "zip|folder_zip|0 B" << "zip|";
        QTest::newRow("nothing known") << "" << -1 << 0 << "File|insert_drive_file|" << "Audio|";
    }
    void rows()
    {
        QFETCH(QString, name);
        QFETCH(int, size);
        QFETCH(int, seconds);
        const SharedItem item{{.size = size < 0 ? std::nullopt : std::optional<qint64>(size), .filename = name, .duration = seconds}};
        QTEST(QStringList({item.fileName(), item.fileIcon(), item.fileSize()}).join(u'|'), "asFile");
        QTEST(QStringList({item.soundName(), item.soundFacts()}).join(u'|'), "asSound");
    }

    // With a character in it that turns the letters, "gpj.exe" reads as "exe.jpg".
    void namesAreNotTurnedAround()
    {
        const Attachment file{.type = u"file"_s, .filename = u"photo_%1gpj.exe"_s.arg(QChar(0x202E))};
        QCOMPARE(SharedItem{file}.fileName(), u"photo_gpj.exe"_s);
        QCOMPARE(QuotePreview::of(Message{.attachments = {file}}).label, u"photo_gpj.exe"_s);
    }

    void looks_data() { WindowLook::addRows({900, 800}); }
    void looks()
    {
        for (int i = 0; i < 10; ++i)
            sendPicture(m_anna, i);
        m_service->sendFile(m_anna, m_chat, u"film.mp4"_s, standin::sampleFile(u"video.mp4"_s));
        for (const char *name : {"План поездки на майские праздники, окончательный.pdf", "costs.xlsx", "photos.zip", "notes"})
            m_service->sendFile(m_boris, m_chat, name, QByteArray(1500, 'x') + name);
        m_service->sendFile(m_boris, m_chat, u"morning_song.wav"_s, standin::voice(1, 2));
        m_service->sendFile(m_boris, m_chat, u"voice_1.wav"_s, standin::voice(2, 1));
        openGrid(WindowLook::ofRow());
        select(1);
        keep("shared-grid");
        driver().press(Qt::Key_Escape);
        driver().click("sharedMedium1");
        driver().click("deleteMedium");
        keep("shared-delete");
        driver().click("keepMedium");
        QVERIFY(goes("deleteMediumSheet"));
        driver().press(Qt::Key_Escape);
        QVERIFY(goes("mediaGallery"));
        for (const char *row : {"sharedFilesRow", "sharedAudioRow"}) {
            driver().click("backButton");
            clickInCard(row);
            keep(u"shared-"_s + row);
        }
    }

    // Also when a deletion has made the list shorter, and the last page holds a single picture.
    void olderOnesComeWhileScrolling()
    {
        standin::Id newest = 0;
        for (int i = 0; i < 61; ++i)
            newest = sendPicture(m_boris, i % 3);
        openGrid();
        QCOMPARE(cells(), 60);
        select(1);
        m_service->call(m_boris, "DELETE", u"/messages/%1?for_all=1"_s.arg(newest));
        QTRY_COMPARE(cells(), 59);
        scrollToEnd();
        QTRY_COMPARE(cells(), 60);
        QCOMPARE(textOf("selectedCount"), u"1"_s);
    }

    // The chat's own messages have come to their end before the service's list is there.
    void aLateListIsPagedToo()
    {
        for (int i = 0; i < 61; ++i)
            sendPicture(m_boris, i % 3);
        for (int i = 0; i < 120; ++i)                       // the chat itself doesn't load them
            m_service->write(m_boris, m_chat, QString::number(i));
        sendPicture(m_boris, 1);
        auto &late = m_service->on("GET", "/chats/*/attachments/counts").hold();
        open(m_chat, {{900, 800}});
        m_service->on("GET", "/chats/*/messages").answer(200, "[]");
        openGrid();
        QCOMPARE(cells(), 1);
        QVERIFY(waitUntil([&] { return late.waiting() == 1; }));
        late.release();
        QTRY_COMPARE(cells(), 60);
        scrollToEnd();
        QTRY_COMPARE(cells(), 62);
    }

    void aDeletionEndsTheSameEverywhere_data()
    {
        QTest::addColumn<QString>("place");
        for (const char *place : {"grid", "chat", "another device"})
            QTest::newRow(place) << place;
    }
    void aDeletionEndsTheSameEverywhere()
    {
        QFETCH(QString, place);
        sendPicture(m_boris, 1);
        const standin::Id mine = sendPicture(m_anna, 2);
        openGrid();
        driver().click("sharedMedium0");
        driver().item("mediaGallery");
        if (place == u"grid") {
            driver().click("deleteMedium");
            driver().click("deleteMediumForAll");
        } else if (place == u"chat") {
            QVERIFY(resultOf(m_home->account.chats().actions().deleteMessage(m_chat, mine, true)));
        } else {
            m_service->call(m_anna, "DELETE", u"/messages/%1?for_all=1"_s.arg(mine));
        }
        QVERIFY(goes("mediaGallery"));
        QCOMPARE(cells(), 1);
        QVERIFY(!m_home->account.chats().messages().findLoadedMessage(m_chat, mine));
        QVERIFY(waitUntil([&] { return m_service->call(m_boris, "GET", u"/chats/%1/attachments/counts"_s.arg(m_chat)).body.contains("\"media\":1"); }));
        driver().click("backButton");
        QCOMPARE(textOf("sharedMediaRow", "count"), u"1"_s);
        QVERIFY(!driver().find("sharedPreview1"));
    }

    void theOneThatIsSeenStaysWhenOthersAreDeleted()
    {
        QList<standin::Id> pictures;
        for (int i = 0; i < 4; ++i)
            pictures << sendPicture(m_boris, i);
        openGrid();
        driver().click("sharedMedium2");                    // the newest is the first
        QCOMPARE(textOf("pictureCount"), u"3 / 4"_s);
        const auto seen = [this] { return driver().item("picturePages").property("currentItem").value<QQuickItem *>()->property("medium"); };
        const QVariant chosen = seen();
        const auto deleteFor = [this](standin::Id picture) { m_service->call(m_boris, "DELETE", u"/messages/%1?for_all=1"_s.arg(picture)); };
        for (const auto &[gone, place] : {std::pair(3, u"2 / 3"_s), {0, u"2 / 2"_s}}) {
            deleteFor(pictures[gone]);
            QTRY_COMPARE(textOf("pictureCount"), place);
            pass(600);
            QCOMPARE(seen(), chosen);
        }
        driver().picture("gallery-others-deleted");
        deleteFor(pictures[1]);
        QVERIFY(goes("mediaGallery"));
        QCOMPARE(cells(), 1);
    }

    void aFilmIsLeftAloneWhenOthersAreDeleted()
    {
        const standin::Id older = sendPicture(m_boris, 1);
        m_service->sendFile(m_boris, m_chat, u"film.mp4"_s, standin::sampleFile(u"video.mp4"_s));
        const standin::Id newer = sendPicture(m_boris, 2);
        openGrid();
        driver().click("sharedMedium1");
        auto *film = driver().item("galleryFilm").property("film").value<WatchedFilm *>();
        QVERIFY(waitUntil([&] { return film->isPlaying() && film->position() > 200; }));
        const MediaPlayer *player = film->player();
        const auto deleteFor = [this](standin::Id picture) { m_service->call(m_boris, "DELETE", u"/messages/%1?for_all=1"_s.arg(picture)); };
        deleteFor(newer);
        QTRY_COMPARE(textOf("pictureCount"), u"1 / 2"_s);
        const qreal position = film->position();
        QVERIFY(waitUntil([&] { return film->isPlaying() && film->position() > position; }));
        driver().picture("gallery-film-others-deleted");
        film->rest();                                       // as behind the PIN
        QVERIFY(waitUntil([&] { return !film->isPlaying(); }));
        deleteFor(older);
        QVERIFY(waitUntil([&] { return !driver().find("pictureCount"); }));
        pass(600);
        QVERIFY(!film->isPlaying() && film->position() >= position);
        QCOMPARE(film->player(), player);
    }

    void saysWhatTheRestOfAnAlbumLoses()
    {
        for (const char *text : {"Our trip", ""}) {
            m_service->sendFile(m_anna, m_chat, u"photo.png"_s, standin::picture(1, 160, 120),
                                {{"media_group_id", "trip"}, {"text", text}});
        }
        openGrid();
        for (const auto &[cell, loss] : {std::pair("sharedMedium0", u""_s), {"sharedMedium1", u"Текст альбома тоже исчезнет"_s}}) {
            driver().click(cell);
            driver().click("deleteMedium");
            driver().item("deleteMediumForAll");
            pass(400);
            driver().picture("delete-of-album");
            QCOMPARE(driver().find("deleteMediumLoss") ? textOf("deleteMediumLoss") : QString(), loss);
            driver().click("keepMedium");
            driver().press(Qt::Key_Escape);
            QVERIFY(goes("mediaGallery"));
        }
    }

    void aRefusedDeletionBringsItBack()
    {
        for (int i = 0; i < 3; ++i)
            sendPicture(m_boris, i);
        openGrid();
        const QVariant second = driver().item("sharedMedium1").property("record");
        auto &refusal = m_service->on("DELETE", "/v2/messages/*").answer(403).hold();
        driver().click("sharedMedium1");
        driver().click("deleteMedium");
        driver().item("deleteMediumForMe");
        QVERIFY(!driver().find("deleteMediumForAll"));      // it is Boris's
        driver().click("deleteMediumForMe");
        QVERIFY(waitUntil([&] { return refusal.waiting() == 1 && cells() == 2; }));
        refusal.release();
        QTRY_COMPARE(cells(), 3);
        QVERIFY(toast().contains(u"е удалось удалить"_s));
        pass(100);
        QCOMPARE(driver().item("sharedMedium1").property("record"), second);
    }

    void savesWithoutReplacing()
    {
        sendPicture(m_boris, 1);
        sendPicture(m_boris, 2);
        const QTemporaryDir folder;
        QFile own(folder.filePath("photo.png"));
        QVERIFY(own.open(QIODevice::WriteOnly) && own.write("mine") && own.flush());
        openCard();
        scrollTo("sharedPreview0");
        driver().click("sharedPreview0", Qt::RightButton);
        driver().click("sharedMedium1");
        driver().click("saveSelected");                     // nowhere
        pass(100);
        QCOMPARE(textOf("selectedCount"), u"2"_s);

        m_home->account.machine.dialogs.answers = {{folder.filePath("photo.png/below")}, {folder.path()}};
        driver().click("saveSelected");
        QTRY_COMPARE(toast(), u"Не получилось — попробуй ещё"_s);
        pass(3000);
        driver().click("saveSelected");
        QTRY_COMPARE(toast(), u"Сохранено: 2"_s);
        QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList({"photo (1).png", "photo (2).png", "photo.png"}));
        QCOMPARE(own.size(), 4);
        QVERIFY(goes("sharedSelectionBar"));
    }

    void forwardsAndShares()
    {
        const standin::Id vera = m_service->addUser(u"Вера"_s), other = m_service->personalChat(m_anna, vera);
        m_service->write(vera, other, u"Пришли фото"_s);
        const standin::Id first = sendPicture(m_boris, 1), second = sendPicture(m_boris, 2);
        for (int i = 0; i < 120; ++i)                       // the chat itself doesn't load them
            m_service->write(m_boris, m_chat, QString::number(i));
        openGrid();
        select(0);
        select(1);
        m_service->on("POST", "/messages/forward").once().answer(403, QJsonObject{{"message", "Вера никому не отвечает"}});
        for (const QString &said : {u"Вера никому не отвечает"_s, u"2 сообщений переслано"_s}) {
            driver().click("forwardSelected");
            driver().click(u"recipient%1"_s.arg(other));
            driver().click("submitRecipients");
            QTRY_COMPARE(toast(), said);
            pass(600);
        }
        QCOMPARE(m_service->requests("POST", "/messages/forward").last().json()["message_ids"].toArray(), QJsonArray({first, second}));
        QVERIFY(goes("sharedSelectionBar"));

        pass(3000);
        select(0);
        driver().click("shareSelected");
        QTRY_COMPARE(m_home->account.machine.share.shared.size(), 1);
    }

    void aPageAboveASelectionKeepsTheKeyboard()
    {
        sendPicture(m_boris, 1);
        openGrid();
        select(0);
        m_home->stage.look.navigator.push(u"ProfileScreen"_s);
        driver().item("profileScreen");
        pass(1000);
        driver().press(Qt::Key_Escape);
        QVERIFY(goes("profileScreen"));
        QCOMPARE(textOf("selectedCount"), u"1"_s);
    }

    void showsAnOwnPictureAsItWasSent()
    {
        open(m_chat, {{900, 800}});
        const QTemporaryDir folder;
        QFile own(folder.filePath("photo.png"));
        QVERIFY(own.open(QIODevice::WriteOnly) && own.write(standin::picture(1, 160, 120)) > 0);
        own.close();
        m_home->account.chats().uploads().sendMediaInBubble({.chatId = m_chat, .filePath = own.fileName(),
                                                             .attachmentType = "image", .fileSize = own.size(), .fileName = "photo.png",
                                                             .width = 160, .height = 120});
        QVERIFY(m_home->account.areSent(m_chat, 2));
        QVERIFY(own.open(QIODevice::ReadWrite));            // something else is saved there a minute later
        QVERIFY(own.setFileTime(QDateTime::currentDateTime().addSecs(60), QFileDevice::FileModificationTime));
        own.close();
        m_service->on("GET", "/chats/*/attachments/counts").answer(503);
        openGrid();
        driver().click("sharedMedium0");
        QCOMPARE(textOf("viewedPicture", "kind"), u"whole"_s);          // from the service
    }

    void leadsToTheMessage()
    {
        const standin::Id photo = sendPicture(m_boris, 1);
        for (int i = 0; i < 40; ++i)
            m_service->write(m_boris, m_chat, QString::number(i));
        openGrid();
        driver().press(Qt::Key_Down);                       // by the keyboard alone
        driver().press(Qt::Key_Return);
        driver().click("mediumToChat");
        QVERIFY(goes("mediaGallery") && goes("sharedMediaPage") && goes("personCard"));
        driver().item(u"bubble%1"_s.arg(photo));
    }

    void thePageIsSwipedAwayOrClosedByEscape()
    {
        sendPicture(m_boris, 1);
        openGrid();
        driver().press(Qt::Key_Escape);
        QVERIFY(goes("sharedMediaPage"));
        driver().item("personCard");
        clickInCard("sharedMediaRow");
        pass(600);
        QWindow *window = m_home->stage.window.get();
        const QPoint start = driver().placeOf("sharedMedium0").toPoint();
        QTest::mousePress(window, Qt::LeftButton, {}, start);
        for (int x = 40; x <= 480; x += 40)
            QTest::mouseMove(window, start + QPoint(x, 0));
        QTest::mouseRelease(window, Qt::LeftButton, {}, start + QPoint(480, 0));
        QVERIFY(goes("sharedMediaPage"));
        driver().item("personCard");
        QVERIFY(!driver().find("mediaGallery"));
    }

    void soundsPlayAndPause()
    {
        m_service->sendFile(m_boris, m_chat, u"song.wav"_s, standin::voice(1, 2));
        openCard();
        clickInCard("sharedAudioRow");
        for (const bool isPlaying : {true, false}) {
            driver().click("sharedSound0");
            QTRY_COMPARE(driver().item("sharedSound0").property("isPlaying").toBool(), isPlaying);
        }
        QCOMPARE(m_home->providers.all.audio.chatId(), m_chat);
    }

    void nothingStaysOfAChatThatIsClosed_data()
    {
        QTest::addColumn<bool>("isDeleted");
        QTest::newRow("locked") << false;
        QTest::newRow("deleted by the other side") << true;
    }
    void nothingStaysOfAChatThatIsClosed()
    {
        QFETCH(bool, isDeleted);
        sendPicture(m_boris, 1);
        openGrid();
        driver().click("sharedMedium0");
        driver().item("mediaGallery");
        if (isDeleted) {
            m_service->call(m_boris, "DELETE", u"/chats/%1?for_all=1"_s.arg(m_chat));
        } else {
            resultOf(m_home->security.setChatPin(m_chat, u"1234"_s));
            m_home->security.lockChatSession(m_chat);
        }
        QVERIFY(goes("mediaGallery") && goes("sharedMediaPage"));
        pass(600);
        QVERIFY(!driver().find("personCard"));
    }
};

QTEST_MAIN(SharedMediaTest)
#include "shared_media_test.moc"

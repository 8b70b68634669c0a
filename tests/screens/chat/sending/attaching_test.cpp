#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/uploads/media_uploads.h"
#include "screens/chat/chat_of_two.h"
#include "screens/chat/conversation/chat_screen_item.h"
#include "service/world/world.h"
#include "theme/motion.h"

#include <QBuffer>
#include <QPainter>

using namespace Qt::StringLiterals;

// What a person does to send files from an open chat: the attach button, its further ways, and the clipboard.
class AttachingTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    QTemporaryDir m_folder;
    int m_fileCount = 0;

    MessageList messages() { return m_home->account.chats().messages().getMessages(m_chat); }
    MediaUploads &uploads() { return m_home->account.chats().uploads(); }
    ScriptedFileDialogs &dialogs() { return m_home->account.machine.dialogs; }
    ScriptedClipboard &clipboard() { return m_home->stage.clipboard; }
    Composer &composer() { return *static_cast<ChatScreenItem &>(driver().item(u"chatScreen"_s)).composer(); }

    void open(const WindowLook &look = {})
    {
        m_home = std::make_unique<HomeWindow>(*m_service, m_anna, look);
        m_home->openAndLoad();
    }
    void openChat()
    {
        driver().click(u"chat%1"_s.arg(m_chat));
        driver().item(u"attachButton"_s);
        QVERIFY(waitUntil([&] { return static_cast<ChatScreenItem &>(driver().item(u"chatScreen"_s)).list()->isRevealed(); }));
    }
    void hold(const QString &name)                          // until something new is there
    {
        const QPoint place = driver().placeOf(name).toPoint();
        QTest::mousePress(m_home->stage.window.get(), Qt::LeftButton, {}, place);
        driver().item(u"attachPaste"_s);
        QTest::mouseRelease(m_home->stage.window.get(), Qt::LeftButton, {}, place);
    }

    QString newFile(const QString &extension, qint64 size = 1500)
    {
        QFile file(m_folder.filePath(u"Отчёт %1.%2"_s.arg(++m_fileCount).arg(extension)));
        (void)file.open(QIODevice::WriteOnly);
        file.resize(size);
        return file.fileName();
    }
    static QImage photo(int number, QSize size)
    {
        QImage image(size, QImage::Format_RGB32);
        QPainter painter(&image);
        QLinearGradient sky(0, 0, size.width(), size.height());
        sky.setColorAt(0, QColor::fromHsv(number * 36 % 360, 120, 240));
        sky.setColorAt(1, QColor::fromHsv((number * 36 + 60) % 360, 180, 120));
        painter.fillRect(image.rect(), sky);
        painter.setBrush(QColor(255, 255, 255, 160));
        painter.drawEllipse(QPointF(size.width() * 0.7, size.height() * 0.3), size.height() / 8., size.height() / 8.);
        return image;
    }
    QString newPhoto(QSize size = {1200, 800})
    {
        const QString path = m_folder.filePath(u"IMG_%1.jpg"_s.arg(++m_fileCount));
        photo(m_fileCount, size).save(path);
        return path;
    }
    // Each message as the service has it: type, name and caption.
    QStringList arrived()
    {
        return m_service->with([this](standin::World &world) {
            QStringList files;
            for (const auto &[id, message] : world.chat(m_chat).messages) {
                for (const QJsonValue file : message.attachments)
                    files.append(u"%1 %2 %3"_s.arg(file["type"].toString(), file["filename"].toString(), message.text).trimmed());
            }
            return files;
        });
    }

private slots:
    void initTestCase() { Motion::setSlowness(0); }         // what is clicked stands still

    void init()
    {
        begin();
        m_service->write(m_boris, m_chat, u"Покажешь, как съездили?"_s);
        m_fileCount = 0;
    }
    void cleanup() { end(); }

    void tenPhotosAreThreeClicks()
    {
        open();
        openChat();
        QStringList photos;
        for (int i = 0; i < 10; ++i)
            photos.append(newPhoto());
        dialogs().answers = {photos};
        driver().click(u"attachButton"_s);                  // the second click is in the desktop's dialog
        driver().item(u"selectedPill"_s);
        driver().picture(u"attach-ten-preview"_s);
        driver().click(u"sendPreviewButton"_s);
        QVERIFY(waitUntil([&] { return arrived().size() == 10; }));
        QVERIFY(m_home->account.areSent(m_chat, 11));
        for (const MessagePtr &message : messages().mid(1))
            QCOMPARE(message->mediaGroupId, messages().last()->mediaGroupId);
        QVERIFY(!messages().last()->mediaGroupId.isEmpty());
        pass(800);
        driver().picture(u"attach-ten-sent"_s);
    }

    void eachFileGoesAsItShould_data()
    {
        QTest::addColumn<QStringList>("kinds");             // what is chosen
        QTest::addColumn<bool>("isOriginal");               // through the button above the attach button
        QTest::addColumn<QStringList>("previews");          // a button or text that tells each of them
        QTest::addColumn<QStringList>("result");            // kinds, in the order of the messages
        QTest::addColumn<QStringList>("work");              // on the files before they go
        QTest::newRow("a photo") << QStringList{"jpg"} << false << QStringList{"previewedPicture"} << QStringList{"image"}
                                 << QStringList{"turn picture", "compress picture"};
        QTest::newRow("a photo as it is") << QStringList{"jpg"} << true << QStringList{"previewedPicture"} << QStringList{"file"}
                                          << QStringList();
        QTest::newRow("photos as they are") << QStringList{"jpg", "jpg"} << true << QStringList{"selectedPill"} << QStringList{"file", "file"}
                                            << QStringList();
        QTest::newRow("a film") << QStringList{"mp4"} << false << QStringList{"videoName"} << QStringList{"video"} << QStringList{"compress video"};
        QTest::newRow("a document") << QStringList{"pdf"} << false << QStringList{"captionInput"} << QStringList{"file"} << QStringList();
        QTest::newRow("an old film") << QStringList{"3gp"} << false << QStringList{"captionInput"} << QStringList{"file"} << QStringList();
        QTest::newRow("the document first") << QStringList{"jpg", "zip", "jpg"} << false << QStringList{"captionInput", "selectedPill"}
                                            << QStringList{"file", "image", "image"}
                                            << QStringList{"turn picture", "compress picture", "turn picture", "compress picture"};
    }
    void eachFileGoesAsItShould()
    {
        QFETCH(QStringList, kinds);
        QFETCH(bool, isOriginal);
        QFETCH(QStringList, previews);
        QFETCH(QStringList, work);
        open();
        openChat();
        QStringList paths;
        for (const QString &kind : kinds)
            paths.append(kind == "jpg" ? newPhoto() : newFile(kind));
        dialogs().answers = {paths};
        if (isOriginal) {
            hold(u"attachButton"_s);
            driver().click(u"attachMedia"_s);
        } else {
            driver().click(u"attachButton"_s);
        }
        for (int i = 0; i < previews.size(); ++i) {
            driver().item(previews[i]);
            QVERIFY(!isOriginal || !driver().find(u"compressSwitch"_s));
            driver().click(u"sendPreviewButton"_s);
            const QString next = previews.value(i + 1);     // may have the same in it
            QVERIFY(waitUntil([&] { return next.isNull() ? !driver().find(previews[i]) : driver().find(next) != nullptr; }));
        }
        QVERIFY(waitUntil([&] { return arrived().size() == kinds.size(); }));
        QStringList types;
        for (const QString &file : arrived())
            types.append(file.section(' ', 0, 0));
        std::sort(types.begin(), types.end());
        QTEST(types, "result");
        m_home->account.mediaTools.done.sort();
        work.sort();
        QCOMPARE(m_home->account.mediaTools.done, work);
    }

    void whatIsNotCompressedArrivesAsItWas()
    {
        open();
        openChat();
        dialogs().answers = {{newPhoto(), newPhoto()}};
        driver().click(u"attachButton"_s);
        driver().click(u"compressSwitch"_s);
        driver().click(u"sendPreviewButton"_s);
        QVERIFY(waitUntil([&] { return arrived().size() == 2; }));
        QCOMPARE(m_home->account.mediaTools.done, (QStringList{"turn picture", "turn picture"}));
    }

    void theKeyboardAlone()
    {
        open();
        openChat();
        driver().item(u"attachButton"_s).forceActiveFocus(Qt::TabFocusReason);
        driver().press(Qt::Key_Up);
        driver().item(u"attachPaste"_s);
        driver().press(Qt::Key_Escape);
        QVERIFY(!driver().find(u"attachPaste"_s));
        QVERIFY(driver().item(u"attachButton"_s).hasActiveFocus());

        dialogs().answers = {{newFile("pdf", 999)}};
        driver().press(Qt::Key_Up);
        driver().item(u"attachDocument"_s);
        driver().press(Qt::Key_Up);                         // from the end
        driver().press(Qt::Key_Return);
        driver().item(u"confirmButton"_s);
        driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return arrived().size() == 1; }));
        QCOMPARE(arrived(), QStringList("file Отчёт 1.pdf"));
    }

    void theQuestionGoesWithItsChat()
    {
        open();
        openChat();
        dialogs().answers = {{newFile("pdf")}};
        hold(u"attachButton"_s);
        driver().click(u"attachDocument"_s);
        driver().item(u"confirmButton"_s);
        m_service->call(m_boris, "DELETE", u"/chats/%1?for_all=1"_s.arg(m_chat));
        QVERIFY(waitUntil([&] { return !driver().find(u"confirmButton"_s); }));
    }

    void pastes_data()
    {
        QTest::addColumn<bool>("byMenu");
        QTest::addColumn<QString>("html");
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("result");
        QTest::newRow("formatted") << false << "<p>Читай <b>внимательно</b></p>" << "Читай внимательно" << "Читай **внимательно**";
        QTest::newRow("nothing to format") << false << "<p>просто</p>" << "просто" << "просто";
        QTest::newRow("by the menu") << true << "<p>Читай <b>внимательно</b></p>" << "Читай внимательно" << "Читай внимательно";
        QTest::newRow("nothing") << false << "" << "" << "старое";
    }
    void pastes()
    {
        QFETCH(bool, byMenu);
        QFETCH(QString, html);
        QFETCH(QString, text);
        open();
        openChat();
        clipboard().setContent({.text = text, .html = html});
        driver().click(u"composerInput"_s);
        driver().type(u"старое"_s);
        driver().press(Qt::Key_A, Qt::ControlModifier);     // is replaced
        if (byMenu) {
            driver().click(u"composerInput"_s, Qt::RightButton);
            driver().item(u"pasteItem"_s);
            m_home->stage.window->grabWindow();
            driver().click(u"pasteItem"_s);
        } else {
            driver().press(Qt::Key_V, Qt::ControlModifier);
        }
        QFETCH(QString, result);
        QVERIFY(waitUntil([&] { return composer().text() == result; }));
    }

    void aPastedPictureTakesTheTextAlong()
    {
        open();
        openChat();
        QByteArray png;
        QBuffer buffer(&png);
        buffer.open(QIODevice::WriteOnly);
        photo(3, {900, 1200}).save(&buffer, "PNG");
        clipboard().setContent({.text = u"not this"_s, .image = png});
        driver().click(u"composerInput"_s);
        driver().type(u"Смотри"_s);
        driver().press(Qt::Key_V, Qt::ControlModifier);
        driver().item(u"previewedPicture"_s);
        QCOMPARE(composer().text(), "");
        driver().press(Qt::Key_Escape);
        QVERIFY(waitUntil([&] { return composer().text() == u"Смотри"; }));

        QVERIFY(waitUntil([&] { return !driver().find(u"previewedPicture"_s); }));
        driver().press(Qt::Key_V, Qt::ControlModifier);
        driver().item(u"previewedPicture"_s);
        driver().press(Qt::Key_Return);
        QVERIFY(waitUntil([&] { return arrived().size() == 1; }));
        QVERIFY2(QRegularExpression(u"^image clipboard_\\d+\\.png Смотри$"_s).match(arrived()[0]).hasMatch(), qPrintable(arrived()[0]));
        QCOMPARE(composer().text(), "");
    }

    void saysOnceForAllFilesThatTheStorageIsFull()
    {
        open();
        openChat();
        m_service->setFreeStorage(m_anna, 10);
        dialogs().answers = {{newPhoto(), newPhoto()}};
        driver().click(u"attachButton"_s);
        driver().click(u"sendPreviewButton"_s);
        const auto areRefused = [this](int count) {
            const auto isRefused = [](const MessagePtr &message) { return message->status == MessageStatus::failed; };
            const auto all = messages();
            return std::count_if(all.begin(), all.end(), isRefused) == count;
        };
        QVERIFY(waitUntil([&] { return areRefused(2); }));
        driver().item(u"storageFullDialog"_s);
        driver().press(Qt::Key_Return);
        pass(400);
        QVERIFY(!driver().find(u"storageFullDialog"_s));

        dialogs().answers = {{newPhoto()}};
        driver().click(u"attachButton"_s);
        driver().click(u"sendPreviewButton"_s);
        driver().item(u"storageFullDialog"_s);
    }

    void looks_data()
    {
        WindowLook::addRows({1300, 800});
    }
    void looks()
    {
        open(WindowLook::ofRow());
        openChat();
        const auto picture = [this](const char *name) {
            pass(400);
            driver().picture(u"attach-%1-%2"_s.arg(QLatin1String(QTest::currentDataTag()), QLatin1String(name)));
        };
        hold(u"attachButton"_s);
        picture("ways");
        const QString document = newFile("mp3", 4'700'000);
        const QString longName = m_folder.filePath(u"Протокол общего собрания жильцов дома номер семь с приложениями и подписями.mp3"_s);
        QFile::rename(document, longName);
        dialogs().answers = {{longName}};
        driver().click(u"attachDocument"_s);
        driver().item(u"confirmButton"_s);
        picture("document");
        driver().press(Qt::Key_Escape);

        auto &media = m_service->on("POST", "/chats/*/media").hold();
        dialogs().answers = {{newPhoto()}, {newPhoto(), newPhoto({800, 1200}), newPhoto()}, {newFile("pdf", 300'000)}};
        for (int i = 0; i < 3; ++i) {
            driver().click(u"attachButton"_s);
            driver().item(u"sendPreviewButton"_s);
            picture(i == 0 ? "photo" : i == 1 ? "photos" : "file");
            driver().click(u"sendPreviewButton"_s);
            QVERIFY(waitUntil([&] { return !driver().find(u"sendPreviewButton"_s); }));
        }
        picture("under-way");
        media.remove();
        media.release();
        QVERIFY(m_home->account.areSent(m_chat, 6));
        m_service->setFreeStorage(m_anna, 10);
        dialogs().answers = {{newPhoto()}};
        driver().click(u"attachButton"_s);
        driver().click(u"sendPreviewButton"_s);
        driver().item(u"storageFullDialog"_s);
        picture("full");
    }
};

QTEST_MAIN(AttachingTest)
#include "attaching_test.moc"

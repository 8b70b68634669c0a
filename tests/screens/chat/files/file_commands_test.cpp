#include "providers/chat/messages/message_store.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/media/file_transfer.h"
#include "screens/chat/chat_of_two.h"
#include "service/samples/picture.h"

using namespace Qt::StringLiterals;

// The files of messages in an open chat: opened, saved, copied and shared.
class FileCommandsTest : public QObject, ChatOfTwo
{
    Q_OBJECT

    ScriptedMachine &machine() { return m_home->account.machine; }
    void open(const WindowLook &look = {})
    {
        AnnasWindow::open(m_chat, look);
    }
    standin::Id send(const QString &name, const QByteArray &content, const QJsonObject &more = {})
    {
        return m_service->sendFile(m_boris, m_chat, name, content, more);
    }
    QString documentOf(standin::Id message)                 // its card
    {
        const auto stored = m_service->call(m_anna, u"GET"_s, u"/chats/%1/messages"_s.arg(m_chat)).array();
        for (const QJsonValue record : stored) {
            if (record["id"].toInteger() == message)
                return u"document%1"_s.arg(record["attachments"][0]["id"].toInteger());
        }
        return {};
    }
    void settle()
    {
        pass(350);                                          // what moves comes to rest
        m_home->stage.window->grabWindow();
    }
    void choose(standin::Id message, const QString &item)
    {
        settle();
        driver().click(u"bubble%1"_s.arg(message), Qt::RightButton);
        driver().item(item);
        settle();
        driver().click(item);
    }
    QString revealed()
    {
        const QVariantMap *shown = m_home->stage.look.toast.revealed()->last();
        return shown ? shown->value("message").toString() : QString();
    }

private slots:
    void init() { begin(); }
    void cleanup() { end(); }

    void looks_data()
    {
        WindowLook::addRows({900, 640}, {380, 560});
    }
    void looks()
    {
        const auto picture = [&](const QString &name) {
            settle();
            driver().picture(u"files-%1-%2"_s.arg(name, QLatin1StringView(QTest::currentDataTag())));
        };
        const standin::Id letter = send(
            u"Договор аренды квартиры на Лесной улице, подписанный обеими сторонами.pdf"_s, QByteArray(3 << 20, 'x'));
        const standin::Id photos = send(u"photo.png"_s, standin::picture(0, 300, 200), {{"media_group_id", "77"}});
        for (const int i : {1, 2})
            send(u"photo.png"_s, standin::picture(i, 300, 200), {{"media_group_id", "77"}});
        open(WindowLook::ofRow());
        driver().item(documentOf(letter));
        picture(u"cards"_s);
        driver().click(documentOf(letter));
        driver().click(u"rememberBox"_s);
        picture(u"format"_s);
        driver().press(Qt::Key_Return);
        driver().item(u"openFileButton"_s);
        picture(u"choice"_s);
        auto &rule = m_service->on(u"GET"_s, u"/media/**"_s).pace(1 << 17, 50);
        driver().click(u"openFileButton"_s);
        driver().item(u"transfer"_s);
        picture(u"progress"_s);
        rule.remove();
        QTRY_COMPARE(machine().opener.opened.size(), 1);

        machine().dialogs.answers = {{m_home->account.home.filePath(u"letter.pdf"_s)}};
        choose(letter, u"saveItem"_s);
        QTRY_VERIFY(!revealed().isEmpty());
        pass(700);
        picture(u"saved"_s);
        choose(photos, u"copyItem"_s);
        driver().item(u"copyPhotosButton"_s);
        settle();
        driver().click(u"photo2"_s);
        picture(u"copying"_s);
        driver().press(Qt::Key_Escape);
    }

    void asksBeforeAFormatIsTrusted()
    {
        const standin::Id report = send(u"report.pdf"_s, "content"), program = send(u"Setup.EXE"_s, "MZ");
        open();
        driver().click(documentOf(program));
        QTRY_COMPARE(toast(), u"Этот тип файлов нельзя открыть из соображений безопасности"_s);
        const auto start = [&] {
            m_home->stage.look.toast.dismiss();             // it may lie over the card
            settle();
            driver().click(documentOf(report));
        };
        start();
        driver().click(u"cancelButton"_s);
        QTRY_VERIFY(!driver().find(u"fileFormat"_s));
        start();
        settle();
        driver().click(u"confirmButton"_s);
        settle();
        driver().click(u"leaveFileButton"_s);
        start();
        settle();
        driver().click(u"rememberBox"_s);
        driver().click(u"confirmButton"_s);
        settle();
        driver().click(u"openFileButton"_s);
        QTRY_COMPARE(machine().opener.opened.size(), 1);
        start();
        settle();
        QVERIFY(!driver().find(u"fileFormat"_s));
        driver().click(u"keepFileButton"_s);
        QTRY_COMPARE(toast(), u"Файл сохранён: "_s + m_home->account.folders.downloads + "/report.pdf"_L1);
        QVERIFY(m_service->requests(u"GET"_s, u"/media/files/**"_s).size() == 1);
    }

    void saysWhatWentWrong_data()
    {
        QTest::addColumn<QString>("fault");
        QTest::addColumn<QString>("text");
        QTest::newRow("refused") << "refused" << u"Ошибка: Exception: Сервер вернул ошибку 404"_s;
        QTest::newRow("broken line") << "line" << u"Ошибка: Связь прервалась"_s;
        QTest::newRow("empty") << "empty" << u"Не удалось скачать файл"_s;
        QTest::newRow("no program") << "program" << u"На этом компьютере нечем открыть файл"_s;
    }
    void saysWhatWentWrong()
    {
        QFETCH(QString, fault);
        const standin::Id report = send(u"report.pdf"_s, QByteArray(100'000, 'x'));
        open();
        m_home->account.preferences.setStringList(u"trusted_file_formats"_s, {u"pdf"_s});
        if (fault == "program"_L1)
            machine().opener.failure = u"no program for it"_s;
        else if (fault == "refused"_L1)
            m_service->on(u"GET"_s, u"/media/**"_s).answer(404);
        else if (fault == "line"_L1)
            m_service->on(u"GET"_s, u"/media/**"_s).breakAfter(50'000);
        else
            m_service->on(u"GET"_s, u"/media/**"_s).answer(200, QByteArray(), "application/pdf");
        settle();
        driver().click(documentOf(report));
        settle();
        driver().click(u"openFileButton"_s);
        QTRY_VERIFY(!toast().isEmpty());
        QTEST(toast(), "text");
        QVERIFY(!driver().find(u"transfer"_s));

        if (fault == "program"_L1)
            return;
        machine().dialogs.answers = {{m_home->account.home.filePath(u"saved.pdf"_s)}};
        choose(report, u"saveItem"_s);
        QTRY_COMPARE(revealed(), u"Не удалось сохранить файл"_s);
        pass(800);
        driver().picture(u"files-not-saved"_s);
        QVERIFY(!QFile::exists(m_home->account.home.filePath(u"saved.pdf"_s)));
    }

    void saysWhatBecameOfAFileWhoseChatWasLeft()
    {
        const standin::Id report = send(u"report.pdf"_s, QByteArray(100'000, 'x'));
        open();
        auto &file = m_service->on(u"GET"_s, u"/media/**"_s).hold().answer(404);
        choose(report, u"saveItem"_s);
        QTRY_COMPARE(file.waiting(), 1);
        m_home->openChat(m_home->list().selfChat()->id);
        file.release();
        QTRY_COMPARE(revealed(), u"Не удалось сохранить файл"_s);
    }

    void copiesAndSharesPictures()
    {
        const standin::Id one = send(u"photo.png"_s, standin::picture(1, 300, 200));
        open();
        choose(one, u"copyItem"_s);
        QTRY_COMPARE(toast(), u"Фото скопировано"_s);
        QCOMPARE(machine().clipboard.content().image, standin::picture(1, 300, 200));
        choose(one, u"shareItem"_s);
        QTRY_COMPARE(machine().share.shared.size(), 1);
    }

    void takesAllOfAnAlbum()
    {
        const standin::Id first = send(u"one.png"_s, standin::picture(1, 300, 200), {{"media_group_id", "77"}});
        send(u"two.png"_s, standin::picture(2, 300, 200), {{"media_group_id", "77"}});
        open();
        choose(first, u"shareItem"_s);
        QTRY_COMPARE(machine().share.shared.size(), 2);
        const QString one = m_home->account.home.filePath(u"1.png"_s), two = m_home->account.home.filePath(u"2.png"_s);
        machine().dialogs.answers = {{one}, {two}};
        choose(first, u"saveItem"_s);
        QTRY_VERIFY(QFile::exists(one) && QFile::exists(two));

        machine().dialogs.asked.clear();
        choose(first, u"saveItem"_s);                       // and cancels
        QTRY_VERIFY(!machine().dialogs.asked.isEmpty());
        settle();
        QCOMPARE(machine().dialogs.asked.count(u"Сохранить"_s), 1);
    }

    void takesAnEmptyFile()
    {
        const standin::Id empty = send(u"empty.txt"_s, {});
        open();
        m_home->account.preferences.setStringList(u"trusted_file_formats"_s, {u"txt"_s});
        driver().click(documentOf(empty));
        settle();
        driver().click(u"openFileButton"_s);
        QTRY_COMPARE(machine().opener.opened.size(), 1);
        const QString saved = m_home->account.home.filePath(u"saved.txt"_s);
        machine().dialogs.answers = {{saved}};
        choose(empty, u"saveItem"_s);
        QTRY_VERIFY(QFile::exists(saved));
    }

    void isFreeOnceItIsSentThoughItWasBeingOpened()
    {
        m_service->write(m_boris, m_chat, u"Hello"_s);
        open();
        QFile report(m_home->account.home.filePath(u"report.pdf"_s));
        QVERIFY(report.open(QIODevice::WriteOnly) && report.write(QByteArray(5000, 'x')) == 5000);
        report.close();
        auto &uploading = m_service->on(u"POST"_s, u"/chats/*/media"_s).hold();
        m_home->account.chats().uploads().sendMediaInBubble({.chatId = m_chat, .filePath = report.fileName(), .attachmentType = u"file"_s,
            .fileSize = 5000, .fileName = u"report.pdf"_s, .sendAsFile = true});
        driver().item(u"uploadBar"_s);
        const MessagePtr message = m_home->account.chats().messages().getMessages(m_chat).last();
        QQuickItem *card = driver().item(u"document%1"_s.arg(message->attachments.first().id)).parentItem();
        card->setProperty("transfer", QVariant::fromValue(FileTransfer{true, 0, {}}));
        driver().item(u"transfer"_s);
        QTRY_VERIFY((uploading.release(), !driver().find(u"transfer"_s)));
    }

    void showsHowSendingGoes()
    {
        m_service->write(m_boris, m_chat, u"Hello"_s);
        open();
        QFile picture(m_home->account.home.filePath(u"plan.png"_s)), report(m_home->account.home.filePath(u"report.pdf"_s));
        auto &uploading = m_service->on(u"POST"_s, u"/chats/*/media"_s).answer(403).hold();
        for (QFile *file : {&picture, &report}) {
            QVERIFY(file->open(QIODevice::WriteOnly));
            file->write(file == &picture ? standin::picture(1, 300, 200) : QByteArray(5000, 'x'));
            file->close();
            m_home->account.chats().uploads().sendMediaInBubble({.chatId = m_chat, .filePath = file->fileName(),
                .attachmentType = u"file"_s, .fileSize = file->size(), .fileName = QFileInfo(*file).fileName(), .sendAsFile = true});
        }
        driver().item(u"uploadBar"_s);
        settle();
        driver().picture(u"files-sending"_s);
        QTRY_VERIFY((uploading.release(), !driver().find(u"uploadBar"_s)));         // they go one after the other
        settle();
        driver().picture(u"files-refused"_s);
    }
};

QTEST_MAIN(FileCommandsTest)
#include "file_commands_test.moc"

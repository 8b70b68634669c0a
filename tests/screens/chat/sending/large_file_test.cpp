#include "kit/waiting.h"
#include "kit/window/program_window.h"
#include "models/upload_task.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/session_providers.h"
#include "service/service.h"

#include <QApplication>
#include <QProcess>
#include <QSocketNotifier>

using namespace Qt::StringLiterals;

static constexpr qint64 megabyte = 1024 * 1024;

// Large files leave the program. The service has a process of its own: what it reads doesn't count.
class LargeFileTest : public QObject
{
    Q_OBJECT

    QProcess m_service;
    QString m_origin;
    qint64 m_chat = 0;
    QTemporaryDir m_folder;
    std::unique_ptr<ProgramWindow> m_kolta;

    WindowDriver &driver() { return m_kolta->driver; }
    ChatProvider &chats() { return engineObject<SessionProviders>(qmlEngine(&driver().item(u"sidebar"_s)))->chat; }
    MessageList messages() { return chats().messages().getMessages(m_chat); }
    UploadTask *upload()                                    // the last
    {
        const QList<UploadTask *> tasks = chats().uploads().tasks();
        return tasks.isEmpty() ? nullptr : tasks.last();
    }
    bool isHalfSent()
    {
        return upload() && upload()->phase() == UploadTask::Uploading && upload()->uploadedBytes.value_or(0) > 30 * megabyte;
    }

    void restart()
    {
        m_kolta = std::make_unique<ProgramWindow>(m_origin, ProgramWindow::close(std::move(m_kolta)));
    }
    static qint64 mostMemory()                              // since forgetMemory()
    {
        QFile status(u"/proc/self/status"_s);
        (void)status.open(QIODevice::ReadOnly);
        return QString::fromUtf8(status.readAll()).section(u"VmHWM:"_s, 1).simplified().section(' ', 0, 0).toLongLong() * 1024;
    }
    static void forgetMemory()
    {
        QFile marks(u"/proc/self/clear_refs"_s);
        (void)marks.open(QIODevice::WriteOnly);
        marks.write("5");
    }

private slots:
    void initTestCase()
    {
        m_service.start(QCoreApplication::applicationFilePath(), {u"--service"_s});
        QVERIFY(waitUntil([this] { return m_service.canReadLine(); }));
        const QStringList words = QString::fromUtf8(m_service.readLine()).simplified().split(' ');
        m_origin = words[0];
        m_chat = words[1].toLongLong();
    }
    void cleanupTestCase()
    {
        m_kolta.reset();
        m_service.kill();
        m_service.waitForFinished();
    }

    void outlivesTheProgramAndArrivesOnce()
    {
        QFile file(m_folder.filePath(u"Запись собрания.bin"_s));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.resize(150 * megabyte));
        m_kolta = std::make_unique<ProgramWindow>(m_origin);
        driver().item(u"loginField"_s);
        driver().type(u"anna@example.org"_s);
        driver().press(Qt::Key_Return);
        driver().type(u"password"_s);
        driver().press(Qt::Key_Return);
        driver().click(u"chat%1"_s.arg(m_chat));
        driver().item(u"attachButton"_s);

        m_kolta->machine.dialogs.answers = {{file.fileName()}};
        driver().click(u"attachButton"_s);
        driver().click(u"sendPreviewButton"_s);
        QVERIFY(waitUntil([&] { return isHalfSent(); }, 2 * patienceMs));
        restart();
        driver().item(u"sidebar"_s);
        forgetMemory();
        const qint64 before = mostMemory();
        QVERIFY(waitUntil([&] { return upload() && upload()->phase() == UploadTask::Completed; }, 2 * patienceMs));
        const qint64 grown = mostMemory() - before;
        QVERIFY2(grown < 60 * megabyte, qPrintable(u"%1 MB more"_s.arg(grown / megabyte)));

        resultOf(chats().loader().loadMessages(m_chat));
        QCOMPARE(messages().size(), 2);
        QCOMPARE(messages()[1]->attachments[0].size, 150 * megabyte);
    }

    void leavesNothingBehindWhenItIsStopped()
    {
        QFile file(m_folder.filePath(u"Другая запись.bin"_s));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write("another") > 0 && file.resize(150 * megabyte));
        driver().click(u"chat%1"_s.arg(m_chat));
        driver().item(u"attachButton"_s);
        m_kolta->machine.dialogs.answers = {{file.fileName()}};
        driver().click(u"attachButton"_s);
        driver().click(u"sendPreviewButton"_s);
        QVERIFY(waitUntil([&] { return isHalfSent(); }, 2 * patienceMs));
        driver().picture(u"large-file-under-way"_s);

        driver().click(u"bubble%1"_s.arg(upload()->tempMessageId), Qt::RightButton);
        driver().item(u"deleteItem"_s);
        driver().picture(u"large-file-menu"_s);             // its rows have their places once they were drawn
        driver().click(u"deleteItem"_s);
        driver().item(u"deleteForMeButton"_s);
        driver().picture(u"large-file-deletion"_s);
        driver().click(u"deleteForMeButton"_s);
        QVERIFY(waitUntil([&] { return messages().size() == 2; }));
        QVERIFY(!isHalfSent());
        resultOf(chats().loader().loadMessages(m_chat));
        QCOMPARE(messages().size(), 2);
    }
};

static int serve(int count, char **arguments)
{
    QCoreApplication application(count, arguments);
    standin::Service service;
    const QString origin = service.start();
    const standin::Id anna = service.addUser(u"Анна"_s, u"anna@example.org"_s), boris = service.addUser(u"Борис"_s);
    const standin::Id chat = service.personalChat(anna, boris);
    service.write(boris, chat, u"Жду запись"_s);
    QTextStream(stdout) << origin << ' ' << chat << Qt::endl;
    QSocketNotifier end(0, QSocketNotifier::Read);          // the test is over, however it ended
    QObject::connect(&end, &QSocketNotifier::activated, &application, &QCoreApplication::quit);
    return application.exec();
}

int main(int count, char **arguments)
{
    if (count > 1 && QByteArray(arguments[1]) == "--service")
        return serve(count, arguments);
    QApplication application(count, arguments);
    LargeFileTest test;
    return QTest::qExec(&test, count, arguments);
}

#include "large_file_test.moc"

#include "kit/waiting.h"
#include "kit/window/program_window.h"
#include "models/upload_task.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/session_providers.h"
#include "service/service.h"
#include "service/world/world.h"

using namespace Qt::StringLiterals;

// A file of 300 MB leaves the program, which holds no more of it than it sends.
class LargeFileTest : public QObject
{
    Q_OBJECT

    static constexpr qint64 megabyte = 1024 * 1024;

    standin::Service m_service;
    standin::Id m_chat = 0;
    QTemporaryDir m_folder;
    std::unique_ptr<ProgramWindow> m_kolta;

    ChatProvider &chats() { return engineObject<SessionProviders>(qmlEngine(&driver().item(u"sidebar"_s)))->chat; }
    WindowDriver &driver() { return m_kolta->driver; }
    UploadTask *upload() { return chats().uploads().tasks().value(0); }
    void restart()
    {
        ScriptedMachine machine;
        machine.home.swap(m_kolta->machine.home);
        machine.machine.folders = Folders::below(machine.home.path(), machine.home.path() + "/cache");
        machine.secrets = m_kolta->machine.secrets;
        m_kolta.reset();
        m_kolta = std::make_unique<ProgramWindow>(m_service.origin(), std::move(machine));
    }
    void send(const QString &path)
    {
        m_kolta->machine.dialogs.answers = {{path}};
        driver().click(u"attachButton"_s);
        driver().click(u"sendPreviewButton"_s);
        QVERIFY(waitUntil([&] { return upload() && upload()->uploadedBytes.value_or(0) > 0; }, 30000));
    }
    static qint64 mostMemory()                              // since forgetMemory()
    {
        QFile status(u"/proc/self/status"_s);
        status.open(QIODevice::ReadOnly);
        const QString line = QString::fromUtf8(status.readAll()).section(u"VmHWM:"_s, 1).section('\n', 0, 0);
        return line.simplified().section(' ', 0, 0).toLongLong() * 1024;
    }
    static void forgetMemory()
    {
        QFile marks(u"/proc/self/clear_refs"_s);
        marks.open(QIODevice::WriteOnly);
        marks.write("5");
    }

private slots:
    void isStoppedOutlivesTheProgramAndArrivesOnce()
    {
        m_service.start();
        const standin::Id anna = m_service.addUser(u"Анна"_s, u"anna@example.org"_s), boris = m_service.addUser(u"Борис"_s);
        m_chat = m_service.personalChat(anna, boris);
        m_service.write(boris, m_chat, u"Жду запись"_s);
        QFile file(m_folder.filePath(u"Запись собрания.bin"_s));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.resize(300 * megabyte));

        m_kolta = std::make_unique<ProgramWindow>(m_service.origin());
        driver().item(u"loginField"_s);
        driver().type(u"anna@example.org"_s);
        driver().press(Qt::Key_Return);
        driver().type(u"password"_s);
        driver().press(Qt::Key_Return);
        driver().click(u"chat%1"_s.arg(m_chat));

        auto &stalled = m_service.on("POST", "/chats/*/media").stopReadingAfter(30 * megabyte);
        forgetMemory();
        const qint64 before = mostMemory();
        send(file.fileName());
        QVERIFY(waitUntil([&] { return upload()->progress() > 0.09; }));
        const qint64 grown = mostMemory() - before;         // with what the service has read
        QVERIFY2(grown < 100 * megabyte, qPrintable(u"%1 MB more"_s.arg(grown / megabyte)));
        driver().picture(u"large-file"_s);

        chats().uploads().cancelUpload(upload()->tempMessageId);
        QVERIFY(!upload());
        QCOMPARE(chats().messages().getMessages(m_chat).size(), 1);

        send(file.fileName());
        restart();
        stalled.remove();
        driver().click(u"chat%1"_s.arg(m_chat));
        const auto last = [&] { return chats().messages().getMessages(m_chat).value(1); };
        QVERIFY(waitUntil([&] { return last() && last()->id > 0; }, 60000));
        QCOMPARE(chats().messages().getMessages(m_chat).size(), 2);
        QCOMPARE(m_service.with([&](standin::World &world) { return world.chat(m_chat).messages.size(); }), 2u);
        QCOMPARE(last()->attachments[0].size, 300 * megabyte);
        m_kolta.reset();
    }
};

QTEST_MAIN(LargeFileTest)
#include "large_file_test.moc"

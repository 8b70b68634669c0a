#include "config/api_config.h"
#include "database/account_database.h"
#include "kit/scripted_machine.h"
#include "kit/waiting.h"
#include "platform/exit_request.h"
#include "platform/ffmpeg.h"
#include "platform/process_end.h"
#include "platform/single_instance.h"
#include "providers/media/attachment_files.h"
#include "providers/session_providers.h"
#include "screens/root/program.h"
#include "screens/root/root_screen.h"
#include "services/transport/api_service.h"
#include "theme/fonts.h"
#include "utils/background.h"
#include "utils/worker.h"
#include "widgets/engine/engine_object.h"

#include <SQLiteCpp/SQLiteCpp.h>

#include <QElapsedTimer>

#include <dlfcn.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr auto slowness = 4s;               // of the disk: longer than the program may take for its end otherwise

// Takes its time as well, for what the user gives it. It may ask for its own password first.
class SlowKeyring : public MemorySecureStore
{
public:
    SlowKeyring(const QString &path, bool asks) : m_path(path), m_asks(asks) {}

    QCoro::Task<> write(QString, QString value) override
    {
        const Deferred<> password;
        if (m_asks)
            co_await password;
        if (value != "written")
            co_return;
        co_await sleepFor(slowness);
        QFile file(m_path);
        if (file.open(QIODevice::WriteOnly))
            file.write(value.toUtf8());
    }

private:
    const QString m_path;
    const bool m_asks;
};

// As a picture that somebody has made for it.
void readForEver()
{
    for (;;)
        pause();
}

void keepReadersBusy(QObject &screens)
{
    QThreadPool &pictures = *QThreadPool::globalInstance();
    for (int i = 0; i < pictures.maxThreadCount() + 1; ++i)
        pictures.start(readForEver);
    const auto reader = new Worker;
    reader->setParent(&screens);            // which go before all that keeps something
    inBackground(reader->run(readForEver));
}

QCoro::Task<> writeSlowly(AccountDatabase &database, SessionProviders &providers, QString film)
{
    auto message = database.write([](SQLite::Database &db) {
        std::this_thread::sleep_for(slowness);
        db.exec("CREATE TABLE written (id INTEGER)");
    });
    co_await message;
    providers.preferences.setBool("written", true);
    const Attachment file{.localFilePath = film};
    co_await providers.attachmentFiles.keep(file);
}

// The program as main() runs it, in the home that the test gives it.
int runProgram(int count, char **arguments, const QString &home)
{
    QProcessEnvironment nowhere;
    nowhere.insert("KOLTA_SERVICE", "http://127.0.0.1:9");
    ApiConfig::setCurrent(ApiConfig::fromEnvironment(nowhere));
    QApplication application(count, arguments);
    loadFonts();
    const QByteArray breach = qgetenv("KOLTA_BREACH");
    const bool asks = breach == "asks";
    ScriptedMachine scripted;
    scripted.machine.folders = Folders::below(home, home + "/cache");
    scripted.machine.folders.prepare();
    scripted.machine.secrets = std::make_unique<SlowKeyring>(home + "/secret", asks);
    SingleInstance instance(home);
    instance.begin();
    AccountDatabase database(home + "/messages.db");
    Ffmpeg ffmpeg;
    Program program(std::move(scripted.machine));
    program.onQuit = [&] { instance.leave(); };
    const bool hangsLater = breach == "hangs on its way";
    const auto end = [&] {
        program.quit();
        if (hangsLater)
            readForEver();
    };
    const ExitRequest exitRequest(end, hangsLater ? 1 : 30);
    program.openWindow();
    waitUntil([&] { return asks || engineObject<RootScreen>(&program.qml())->isReady(); });

    keepReadersBusy(program.qml());
    SessionProviders &providers = *engineObject<SessionProviders>(&program.qml());
    inBackground(writeSlowly(database, providers, home + "/film.mp4"));
    inBackground(providers.api.setToken("written"));
    const auto run = ffmpeg.start({}, "sleep", {"1000"}, 1h);
    QTimer::singleShot(0, [breach, sleeper = run.process->processId()] {
        printf("%lld\n", sleeper);          // from now on the test tells it to end: a hanging one must not have heard that before
        fflush(stdout);
        static Worker reader;               // exit() destroys it before the rest
        inBackground(reader.run(readForEver));
        if (breach == "hangs")
            readForEver();
        else if (breach.endsWith("exit"))   // as Qt calls it
            reinterpret_cast<void (*)(int)>(dlsym(RTLD_DEFAULT, breach))(EXIT_FAILURE);
    });
    return runToTheEnd([&] { instance.leave(); });
}

bool isRunning(qint64 process)
{
    QFile state(QString("/proc/%1/stat").arg(process));
    return state.open(QIODevice::ReadOnly) && !state.readAll().contains(") Z ");
}

} // namespace

class EndingTest : public QObject
{
    Q_OBJECT

private slots:
    void allIsWrittenAndNothingElseIsWaitedFor_data()
    {
        QTest::addColumn<int>("signalsSent");
        QTest::addColumn<QString>("breach");
        QTest::newRow("it is told to end") << 1 << QString();
        QTest::newRow("its terminal closes") << 2 << QString();
        QTest::newRow("its keyring asks at the start") << 1 << "asks";
        QTest::newRow("it hangs") << 1 << "hangs";
        QTest::newRow("it hangs on its way to the end") << 1 << "hangs on its way";
        QTest::newRow("its X server is gone") << 0 << "exit";
        QTest::newRow("its Wayland compositor is gone") << 0 << "_exit";
    }
    void allIsWrittenAndNothingElseIsWaitedFor()
    {
        QFETCH(int, signalsSent);
        QFETCH(QString, breach);
        QTemporaryDir home;
        QFile film(home.filePath("film.mp4"));
        QVERIFY(film.open(QIODevice::WriteOnly) && film.write("film") == 4);
        film.close();
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("KOLTA_ENDING_HOME", home.path());
        environment.insert("KOLTA_BREACH", breach);
        QProcess program;
        program.setProcessEnvironment(environment);
        program.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        program.start(QCoreApplication::applicationFilePath(), QStringList());
        QVERIFY(program.waitForReadyRead(patienceMs));
        const qint64 ffmpeg = program.readLine().trimmed().toLongLong();
        QVERIFY(isRunning(ffmpeg));
        QElapsedTimer time;
        time.start();
        for (int i = 0; i < signalsSent; ++i) {
            program.terminate();
            QThread::msleep(100);
        }
        QTRY_COMPARE(QFileInfo(home.filePath("kolta_messenger.lock")).size(), 0);       // the next start waits for it
        const bool hasEnded = program.waitForFinished(patienceMs);
        const qint64 tidying = time.elapsed() - milliseconds(slowness).count();
        if (!hasEnded)
            program.kill();
        QVERIFY(hasEnded);
        QCOMPARE(program.exitStatus(), QProcess::NormalExit);
        const bool isInOrder = breach.isEmpty() || breach == "asks";
        QCOMPARE(program.exitCode(), int(!isInOrder));
        QVERIFY2(tidying < 3000, qPrintable(QString("%1 ms").arg(tidying)));
        QTRY_VERIFY(!isRunning(ffmpeg));

        QVERIFY(SQLite::Database(home.filePath("messages.db").toStdString()).tableExists("written"));
        if (!isInOrder)                     // then nothing follows from it any more
            return;
        QVERIFY(Preferences(home.filePath("kolta/preferences.json")).getBool("written").value_or(false));
        QCOMPARE(QFile::exists(home.filePath("secret")), breach.isEmpty());
        QCOMPARE(QDir(home.filePath("downloads")).entryList(QDir::Files).size(), 1);
    }
};

int main(int count, char **arguments)
{
    if (const QString home = qEnvironmentVariable("KOLTA_ENDING_HOME"); !home.isEmpty())
        return runProgram(count, arguments, home);
    QApplication application(count, arguments);
    EndingTest test;
    return QTest::qExec(&test, count, arguments);
}

#include "ending_test.moc"

#include "calling_window.h"
#include "kit/local_server.h"
#include "kit/window/signed_in_machine.h"
#include "service/domains/calls.h"
#include "service/room/media_server.h"
#include "theme/motion.h"
#include "utils/background.h"

#include <QApplication>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QSocketNotifier>
#include <QStandardPaths>

#include <complex>
#include <csignal>

// Two programs really call each other, through the media core and the sample service's media server. As the core has one
// microphone and one speaker a process, Boris's program is a second run of this file.

namespace {

constexpr int annasTone = 440, borisTone = 1000;

// A machine's sound: a tone goes into its microphone, and what comes out of its speaker is measured.
class SoundCard
{
public:
    explicit SoundCard(int hertz) : m_hertz(hertz) { start(); }
    ~SoundCard() { end(); }

    void start()
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        for (const char *place : {"HOME", "XDG_RUNTIME_DIR", "XDG_CONFIG_HOME"})
            environment.insert(place, m_home.path());
        QDir(m_home.path()).mkdir("pulse", QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        QFile::remove(m_home.filePath("pulse/native"));
        m_server.setProcessEnvironment(environment);
        m_server.start("pulseaudio", {"-n", "--daemonize=no", "--exit-idle-time=60", "--use-pid-file=no", "--disable-shm",
                                      "-L", "module-null-sink sink_name=speaker rate=48000",
                                      "-L", QString("module-sine-source source_name=microphone rate=48000 frequency=%1").arg(m_hertz),
                                      "-L", "module-native-protocol-unix auth-anonymous=1 socket=" + m_home.filePath("pulse/native")});
        waitForServer(m_home.filePath("pulse/native"));
        m_ear.start("parec", {"--server", address(), "--device=speaker.monitor", "--format=s16le", "--channels=1",
                              QString("--rate=%1").arg(rate), "--latency-msec=20"});
    }
    void end()
    {
        for (QProcess *process : {&m_ear, &m_server}) {
            process->kill();
            process->waitForFinished();
        }
    }

    QString address() const { return "unix:" + m_home.filePath("pulse/native"); }
    QString runtimeFolder() const { return m_home.path(); }     // where programs find it by themselves

    // The strongest tone of the next half second, to 20 Hz; 0 for silence.
    int heard()
    {
        m_ear.readAll();
        waitUntil([this] { return m_ear.bytesAvailable() >= rate; });
        const QByteArray bytes = m_ear.read(rate);
        const auto *samples = reinterpret_cast<const qint16 *>(bytes.constData());
        constexpr int piece = rate / 20;
        int strongest = 0;
        double most = 20.0 * bytes.size() / 4;              // less than an amplitude of 20 is silence
        for (int hertz = 100; hertz <= 2000; hertz += 20) {
            double strength = 0;
            for (int start = 0; start + piece <= bytes.size() / 2; start += piece) {
                std::complex<double> sum;
                for (int i = 0; i < piece; ++i)
                    sum += std::polar(1.0, 2 * M_PI * hertz * i / rate) * double(samples[start + i]);
                strength += std::abs(sum);
            }
            if (strength > most)
                std::tie(most, strongest) = std::pair(strength, hertz);
        }
        return strongest;
    }
    bool isRecorded() const { return ask({"list", "short", "source-outputs"}).count('\n') > 1; }        // one is the test's own ear
    QByteArray ask(const QStringList &order) const
    {
        QProcess server;
        server.start("pactl", QStringList{"--server", address()} + order);
        server.waitForFinished();
        return server.readAll();
    }

private:
    static constexpr int rate = 8000;
    const int m_hertz;
    QTemporaryDir m_home;
    QProcess m_server;
    QProcess m_ear;
};

// Whether the window shows the camera's stripes, in their order and at that camera's brightness.
bool showsStripes(const QImage &window, int brightness)
{
    if (window.isNull())
        return false;
    const double width = window.height() * 16.0 / 9, left = (window.width() - width) / 2;      // it is cut at the sides
    for (int stripe = 2; stripe < 14; ++stripe) {
        const QColor seen = window.pixelColor(int(left + (stripe + 0.5) * width / 16), int(0.35 * window.height()));
        const QColor sent = QColor::fromHsv(360 * stripe / 16, 120, brightness);
        if (std::max({abs(seen.red() - sent.red()), abs(seen.green() - sent.green()), abs(seen.blue() - sent.blue())}) > 12)
            return false;
    }
    return true;
}

// Boris's program. Each line of its input is a deed or a question, and is answered by a line that begins with "=".
int runAsBoris(const QString &origin, const QString &token, const QByteArray &record)
{
    ScriptedMachine machine;
    machine.secrets.write(AccountScope(0).tokenKey(), token);
    {
        Preferences preferences(machine.machine.folders.support + "/preferences.json");
        AccountPrefs(preferences, AccountScope(0)).setString("cached_user_json", record);
    }
    CallingWindow boris(origin, std::move(machine), ScriptedCameras::back());
    QFile input;
    input.open(stdin, QIODevice::ReadOnly | QIODevice::Unbuffered);
    QSocketNotifier lines(0, QSocketNotifier::Read);
    QObject::connect(&lines, &QSocketNotifier::activated, [&] {
        const QStringList words = QString(input.readLine()).simplified().split(' ');
        if (words.size() != 2)
            return QCoreApplication::exit();
        bool answer = true;
        const auto click = [&](const QString &name) {
            QQuickItem *item = boris.driver.find(name);
            return item && item->isEnabled() && QMetaObject::invokeMethod(item, "clicked");
        };
        if (words[0] == "shows") {
            answer = boris.driver.find(words[1]) != nullptr;
        } else if (words[0] == "click") {
            answer = click(words[1]);
        } else if (words[0] == "accepts") {
            answer = boris.call().activeCallId() == words[1].toLongLong() && click("acceptCallButton");
        } else if (words[0] == "sees") {
            const QImage picture = boris.program.window().grabWindow();
            keepPicture(picture, "call-real-boris");
            answer = showsStripes(picture, words[1].toInt());
        }
        std::printf("=%d\n", answer);
        std::fflush(stdout);
    });
    return QCoreApplication::exec();
}

} // namespace

class RealCallTest : public QObject
{
    Q_OBJECT

    standin::Service m_service;
    standin::MediaServer m_media;
    standin::Id m_annaId = 0, m_borisId = 0;
    std::optional<SoundCard> m_annasSound, m_borisSound;
    std::unique_ptr<CallingWindow> m_anna;
    QProcess m_boris;

    bool boris(const QByteArray &line)
    {
        m_boris.write(line + '\n');
        waitUntil([this] { return m_boris.canReadLine(); });
        return m_boris.readLine() == "=1\n";
    }
    bool borisAccepts()
    {
        return waitUntil([this] { return boris("accepts " + QByteArray::number(m_anna->call().activeCallId().value_or(0))); });
    }
    bool annaSees(int brightness)
    {
        const QImage picture = m_anna->program.window().grabWindow();
        keepPicture(picture, "call-real-anna");
        return showsStripes(picture, brightness);
    }
    bool annaHas(const QString &name) { return m_anna->driver.find(name) != nullptr; }
    void annaPresses(const QString &name) { QMetaObject::invokeMethod(&m_anna->driver.item(name), "clicked"); }
    void serverTells(standin::Id user, const QByteArray &message)
    {
        QNetworkAccessManager network;
        QNetworkRequest request(QUrl(m_media.address().replace("ws:", "http:") + '/' + QString::number(user)));
        request.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
        const QNetworkReply *reply = network.post(request, message);
        waitUntil([reply] { return reply->isFinished(); });
    }
    static QStringList children(const QStringList &which)
    {
        QProcess list;
        list.start("pgrep", QStringList{"--parent", QString::number(QCoreApplication::applicationPid())} + which);
        list.waitForFinished();
        return QString(list.readAll()).split('\n', Qt::SkipEmptyParts);
    }
    void useSecret(const QByteArray &secret)
    {
        m_service.with([&](standin::World &world) { world.calls->useMediaServer(m_media.address(), secret); });
    }

private slots:
    void initTestCase()
    {
        if (QStandardPaths::findExecutable("pulseaudio").isEmpty())
            QSKIP("PulseAudio is not installed");
        m_annasSound.emplace(annasTone);
        m_borisSound.emplace(borisTone);
        qputenv("PULSE_SERVER", m_annasSound->address().toUtf8());
        QString failure;
        m_media.onFailure = [&failure](const QString &why) { failure = why; };
        m_media.start();
        waitUntil([&] { return !m_media.address().isEmpty() || !failure.isEmpty(); });
        m_media.onFailure = [](const QString &why) { QFAIL(qUtf8Printable(why)); };
        QVERIFY2(!m_media.address().isEmpty(), qUtf8Printable(failure));

        const QString origin = m_service.start();
        m_annaId = m_service.addUser("Анна");
        m_borisId = m_service.addUser("Борис");
        m_service.makeContacts(m_annaId, m_borisId);
        const QJsonObject record = m_service.with([this](standin::World &world) { return standin::userRecord(world, world.user(m_borisId), m_borisId); });
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.remove("PULSE_SERVER");
        environment.insert("XDG_RUNTIME_DIR", m_borisSound->runtimeFolder());
        m_boris.setProcessEnvironment(environment);
        m_boris.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_boris.start(QCoreApplication::applicationFilePath(), {"--boris", origin, m_service.issueToken(m_borisId), json::compact(record)});
        m_anna = std::make_unique<CallingWindow>(origin, signedInMachine(m_service, {m_annaId}), ScriptedCameras::front());
        for (const standin::Id user : {m_annaId, m_borisId})
            QTRY_VERIFY(!m_service.channels(user).filter("user").isEmpty());
    }
    void cleanup()
    {
        resultOf(m_anna->call().endCall());
        QVERIFY(waitUntil([] { return children({"kolta-room"}).isEmpty(); }));
    }
    void cleanupTestCase()
    {
        m_anna.reset();
        m_boris.closeWriteChannel();
        QTRY_COMPARE(m_boris.state(), QProcess::NotRunning);
        QCOMPARE(m_boris.exitStatus(), QProcess::NormalExit);
    }

    void bothHearAndSeeEachOther()
    {
        useSecret(m_media.secret());
        inBackground(m_anna->call().initiateCall(m_borisId, "video"));
        QTRY_VERIFY(m_anna->call().ringbackPlaying());
        QVERIFY(borisAccepts());
        QVERIFY(waitUntil([&] { return m_annasSound->heard() == borisTone; }));
        QVERIFY(waitUntil([&] { return m_borisSound->heard() == annasTone; }));
        QVERIFY(waitUntil([&] { return boris("sees 210"); }));
        QVERIFY(waitUntil([&] { return annaSees(130); }));
        const auto *view = m_anna->driver.item("peerVideo").property("videoSink").value<QVideoSink *>();
        QTRY_VERIFY(view->videoSize().width() > 320);       // the server has heard that the window is large

        annaPresses("callMicrophoneButton");
        annaPresses("callCameraButton");
        QVERIFY(waitUntil([&] { return boris("shows microphoneOffHint") && boris("shows cameraOffHint"); }));
        QVERIFY(waitUntil([&] { return m_borisSound->heard() == 0 && !m_annasSound->isRecorded(); }));
        annaPresses("callMicrophoneButton");
        annaPresses("callCameraButton");
        QVERIFY(waitUntil([&] { return m_borisSound->heard() == annasTone; }));
        QVERIFY(waitUntil([&] { return boris("sees 210"); }));

        QVERIFY(boris("click callCameraButton"));
        QTRY_VERIFY(annaHas("cameraOffHint"));
        serverTells(m_annaId, QString(R"({"connectionQuality": {"updates": [{"participantSid": "PA_%1", "quality": "POOR"}]}})").arg(m_borisId).toUtf8());
        QTRY_VERIFY(annaHas("weakConnectionHint"));

        QVERIFY(boris("click callCameraButton"));           // it keeps the buttons from hiding
        QVERIFY(boris("click endCallButton"));
        QTRY_VERIFY(!annaHas("callScreen"));
        QVERIFY(waitUntil([&] { return !m_annasSound->isRecorded() && !m_borisSound->isRecorded(); }));
    }

    // A call that is given up while its room is being joined comes first: the next one must not suffer from it.
    void aNewConnectionKeepsTheCallAndTheSilence()
    {
        useSecret(m_media.secret());
        QVERIFY(resultOf(m_anna->call().initiateCall(m_borisId, "video")));
        resultOf(m_anna->call().endCall());
        QVERIFY(resultOf(m_anna->call().initiateCall(m_borisId, "audio")));
        m_anna->call().toggleMic();
        QVERIFY(borisAccepts());
        QVERIFY(waitUntil([&] { return m_annasSound->heard() == borisTone; }));
        QCOMPARE(m_borisSound->heard(), 0);
        m_anna->call().toggleMic();
        QVERIFY(waitUntil([&] { return m_borisSound->heard() == annasTone; }));
        m_anna->call().toggleMic();
        QVERIFY(waitUntil([&] { return m_borisSound->heard() == 0; }));

        QList<MediaRoom::Connection> connections;
        const QObject watcher;
        connect(&m_anna->call(), &CallProvider::changed, &watcher, [&] { connections << m_anna->call().media().roomState().connection; });
        serverTells(m_annaId, R"({"leave": {"action": "RECONNECT"}})");
        QTRY_VERIFY(connections.contains(MediaRoom::Connection::reconnecting) && connections.last() == MediaRoom::Connection::connected);
        QVERIFY(waitUntil([&] { return m_annasSound->heard() == borisTone; }));
        QCOMPARE(m_borisSound->heard(), 0);
        QVERIFY(!m_annasSound->isRecorded());
        m_anna->call().toggleMic();
        QVERIFY(waitUntil([&] { return m_borisSound->heard() == annasTone; }));
        resultOf(m_anna->call().endCall());
        QVERIFY(waitUntil([&] { return !m_annasSound->isRecorded(); }));
    }

    void theCallOutlivesWhatCarriesItOnce_data()
    {
        QTest::addColumn<QString>("signal");
        QTest::newRow("it dies") << "-KILL";
        QTest::newRow("it hangs") << "-STOP";
    }
    void theCallOutlivesWhatCarriesItOnce()
    {
        QFETCH(QString, signal);
        const auto strike = [&] { return QProcess::execute("pkill", {signal, "--parent", children({"kolta-room"}).join(','), "kolta-room"}); };
        const auto isReconnecting = [&] { return m_anna->call().media().roomState().connection == MediaRoom::Connection::reconnecting; };
        useSecret(m_media.secret());
        QVERIFY(resultOf(m_anna->call().initiateCall(m_borisId, "audio")));
        QVERIFY(borisAccepts());
        QVERIFY(waitUntil([&] { return m_anna->call().media().roomState().others.size() == 1; }));
        QCOMPARE(strike(), 0);
        QVERIFY(waitUntil(isReconnecting));
        QVERIFY(waitUntil([&] { return m_annasSound->heard() == borisTone && m_borisSound->heard() == annasTone; }));
        QCOMPARE(strike(), 0);
        QVERIFY(waitUntil([&] { return m_anna->call().state() != CallState::active; }));
        QVERIFY(waitUntil([&] { return !m_annasSound->isRecorded(); }));
    }

    void theCallOutlivesItsSoundServer()
    {
        useSecret(m_media.secret());
        QVERIFY(resultOf(m_anna->call().initiateCall(m_borisId, "audio")));
        QVERIFY(borisAccepts());
        QVERIFY(waitUntil([&] { return m_annasSound->heard() == borisTone && m_borisSound->heard() == annasTone; }));
        m_annasSound->end();
        m_annasSound->start();
        QVERIFY(waitUntil([&] { return m_annasSound->heard() == borisTone && m_borisSound->heard() == annasTone; }));
    }

    void nobodyJoinsAgainWhoHasHungUp()
    {
        useSecret(m_media.secret());
        QVERIFY(resultOf(m_anna->call().initiateCall(m_borisId, "audio")));
        QVERIFY(borisAccepts());
        QVERIFY(waitUntil([&] { return m_anna->call().media().roomState().others.size() == 1; }));
        const QString room = children({"kolta-room"}).value(0);
        QVERIFY(room.toInt() > 0);
        const qsizetype before = children({}).size();
        inBackground(m_anna->call().endCall());
        ::kill(room.toInt(), SIGKILL);
        QVERIFY(waitUntil([&] { return !QFile::exists("/proc/" + room); }));
        QCOMPARE(children({}).size(), before - 1);
    }

    void aRefusedTokenEndsTheCall()
    {
        useSecret("another");
        QVERIFY(resultOf(m_anna->call().initiateCall(m_borisId, "audio")));
        QVERIFY(waitUntil([&] { return m_anna->call().state() == CallState::ended; }));
        QVERIFY(!m_annasSound->isRecorded());
    }

    // There a desktop offers to record what the machine plays.
    void aMachineWithoutMicrophoneKeepsItsSounds()
    {
        m_annasSound->ask({"unload-module", "module-sine-source"});
        m_annasSound->ask({"load-module", "module-sine", "sink=speaker"});
        useSecret(m_media.secret());
        QVERIFY(resultOf(m_anna->call().initiateCall(m_borisId, "audio")));
        QVERIFY(borisAccepts());
        QVERIFY(waitUntil([&] { return m_anna->call().media().roomState().others.size() == 1; }));
        QVERIFY(m_anna->call().media().roomState().lacksMicrophone);
        QVERIFY(waitUntil([&] { return m_borisSound->isRecorded(); }));
        QCOMPARE(m_borisSound->heard(), 0);
        QVERIFY(!m_annasSound->isRecorded());

        const auto plugIn = [&] { return m_annasSound->ask({"load-module", "module-sine-source", QString("frequency=%1").arg(annasTone)}).trimmed(); };
        const QByteArray microphone = plugIn();
        QVERIFY(waitUntil([&] { return m_borisSound->heard() == annasTone; }));
        QVERIFY(waitUntil([] { return children({"kolta-room"}).size() == 1; }));
        const QStringList room = children({"kolta-room"});
        m_annasSound->ask({"unload-module", microphone});
        QVERIFY(waitUntil([&] { return m_anna->call().media().roomState().lacksMicrophone; }));
        m_anna->call().media().toggleMic();
        m_anna->call().media().toggleMic();
        QVERIFY(waitUntil([&] { return m_borisSound->heard() == 0 && !m_annasSound->isRecorded(); }));
        plugIn();
        QVERIFY(waitUntil([&] { return m_borisSound->heard() == annasTone; }));
        QTRY_VERIFY(!m_anna->call().media().roomState().lacksMicrophone);       // it may be heard before that is told
        QCOMPARE(children({"kolta-room"}), room);           // the others would see us leave
    }
};

int main(int count, char **arguments)
{
    QApplication application(count, arguments);
    Motion::setSlowness(0);
    if (const QStringList words = application.arguments(); words.value(1) == "--boris")
        return runAsBoris(words[2], words[3], words[4].toUtf8());
    RealCallTest test;
    return QTest::qExec(&test, count, arguments);
}

#include "real_call_test.moc"

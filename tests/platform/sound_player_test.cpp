#include "kit/local_server.h"
#include "platform/player/film_player.h"
#include "platform/sound_player.h"
#include "platform/sound_server.h"

#include <QElapsedTimer>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <csignal>

using namespace std::chrono_literals;

// The program's own sounds, as they come out of a machine's speaker.
class SoundPlayerTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    QProcess m_server;
    QProcess m_ear;

    void startServer()
    {
        const QString socket = m_folder.filePath("sound");
        QFile::remove(socket);
        m_server.start("pulseaudio", {"-n", "--exit-idle-time=-1", "--use-pid-file=no", "--disable-shm", "--load=module-null-sink sink_name=speaker",
                                      "--load=module-native-protocol-unix auth-anonymous=1 socket=" + socket});
        QVERIFY(waitForServer(socket));
        m_ear.start("parec", {"--device=speaker.monitor", "--format=s16le", "--channels=1", "--rate=8000", "--latency-msec=20"});
    }
    void endServer()
    {
        for (QProcess *process : {&m_ear, &m_server}) {
            process->kill();
            process->waitForFinished();
        }
        m_ear.readAll();
    }

    // Whether the speaker says anything (or nothing at all) during the next quarter of a second.
    bool isLoud()
    {
        constexpr int bytes = 8000 * 2 / 4;
        waitUntil([&] { return m_ear.bytesAvailable() >= bytes; });
        const QByteArray heard = m_ear.read(bytes);
        const auto *samples = reinterpret_cast<const qint16 *>(heard.constData());
        return std::any_of(samples, samples + bytes / 2, [](qint16 sample) { return std::abs(sample) > 300; });
    }

private slots:
    void initTestCase()
    {
        if (QStandardPaths::findExecutable("pulseaudio").isEmpty())
            QSKIP("PulseAudio is not installed");
        qputenv("PULSE_SERVER", "unix:" + m_folder.filePath("sound").toUtf8());
        qputenv("XDG_RUNTIME_DIR", m_folder.path().toUtf8());
        waitForNoSoundServer();
        startServer();
    }
    void cleanupTestCase() { endServer(); }

    void isHeardAgainAfterManyAtOnce()
    {
        DesktopSounds sounds;
        for (const int pause : {397, 213, 106, 0, 0, 362, 190, 423, 360}) {        // less than the sound lasts
            sounds.play("msg");
            QTest::qWait(pause);
        }
        m_ear.readAll();
        QVERIFY(waitUntil([this] { return !isLoud(); }));
        sounds.play("msg");
        QVERIFY(waitUntil([this] { return isLoud(); }, 10'000));
    }

    void playsWhatTheProgramMade()
    {
        const QString sound = m_folder.filePath("made.wav");
        QVERIFY(QFile::copy(":/sounds/msg.wav", sound));
        FilmPlayers players;
        const auto player = players.forOwnSounds().create(MediaPlayers::Sound);
        for (int round = 0; round < 2; ++round) {
            m_ear.readAll();
            QVERIFY(waitUntil([this] { return !isLoud(); }));
            player->open(sound);
            player->play();
            QVERIFY(waitUntil([this] { return isLoud(); }, 10'000));
        }
    }

    void endsASoundWhoseServerDies_data()
    {
        QTest::addColumn<bool>("pauses");
        QTest::newRow("while it plays") << false;
        QTest::newRow("while it pauses") << true;
    }
    void endsASoundWhoseServerDies()
    {
        QFETCH(bool, pauses);
        const QString sound = m_folder.filePath(QTest::currentDataTag());
        QVERIFY(QFile::copy(":/sounds/msg.wav", sound));
        FilmPlayers players;
        const auto player = players.create(MediaPlayers::Sound);
        player->open(sound);
        QVERIFY(waitUntil([&] { return player->state().isReady; }));
        player->play();
        QVERIFY(waitUntil([&] { return player->state().position > 0ms; }));         // all of it is on its way to the speaker
        if (pauses) {
            player->pause();
            QVERIFY(waitUntil([&] { return !player->state().isPlaying; }));
        }
        m_server.kill();
        endServer();
        if (pauses) {
            QTest::qWait(300);
            player->play();
        }
        const bool hasEnded = waitUntil([&] { return player->state().hasEnded; }, 10'000);
        startServer();
        QVERIFY(hasEnded);
    }

    void playsOnWhenTheServerHasStartedAnew()
    {
        const QString song = m_folder.filePath("song.m4a");
        QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "sine=duration=60", song});
        FilmPlayers players;
        const auto player = players.create(MediaPlayers::Sound);
        m_ear.readAll();
        QVERIFY(waitUntil([this] { return !isLoud(); }));
        player->open(song);
        player->play();
        QVERIFY(waitUntil([this] { return isLoud(); }, 10'000));
        for (const bool pauses : {false, true}) {
            if (pauses)
                player->pause();
            endServer();
            startServer();
            player->play();
            QVERIFY(waitUntil([this] { return isLoud(); }, 10'000));
        }
    }

    // Its engine forgets to, every other time, for the next twentieth of a second.
    void goesOnWhereItPausedAsItBeganAnew()
    {
        const QString film = m_folder.filePath("film.mp4");
        QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "testsrc=size=320x200:rate=25:duration=0.4", "-f", "lavfi", "-i",
                                     "sine=duration=0.4", "-pix_fmt", "yuv420p", film});
        FilmPlayers players;
        const auto player = players.create(MediaPlayers::Film);
        player->setLooping(true);
        player->open(film);
        player->play();
        for (int round = 0; round < 15; ++round) {
            QVERIFY(waitUntil([&] { return player->state().position > 150ms && !player->state().isBuffering; }));
            QVERIFY(waitUntil([&] { return player->state().isBuffering; }));
            QTest::qWait(3 * round);
            player->pause();
            QVERIFY(waitUntil([&] { return !player->state().isPlaying; }));
            player->play();
        }
    }

    void waitsForNoServerThatHangs()
    {
        const qint64 server = m_server.processId();
        kill(pid_t(server), SIGSTOP);
        QProcess rescue;
        rescue.start("sh", {"-c", QString("sleep 10; kill -CONT %1").arg(server)});
        QElapsedTimer time;
        time.start();
        DesktopSounds sounds;
        sounds.play("msg");
        QTest::qWait(500);
        const qint64 waited = time.elapsed();
        rescue.kill();
        rescue.waitForFinished();
        kill(pid_t(server), SIGCONT);
        QVERIFY2(waited < 8000, "nothing else went on meanwhile");
    }

    void isHeardWhenTheServerHasStartedAnew()
    {
        DesktopSounds sounds;
        endServer();
        sounds.play("msg");
        QTest::qWait(100);
        startServer();
        QVERIFY(waitUntil([this] { return !isLoud(); }));
        sounds.play("msg");
        QVERIFY(waitUntil([this] { return isLoud(); }, 10'000));
    }

    void ringsOnWhenTheServerHasStartedAnew()
    {
        DesktopSounds sounds;
        sounds.repeat("ringtone");
        QVERIFY(waitUntil([this] { return isLoud(); }));
        endServer();
        startServer();
        QVERIFY(waitUntil([this] { return isLoud(); }));
    }
};

QTEST_GUILESS_MAIN(SoundPlayerTest)
#include "sound_player_test.moc"

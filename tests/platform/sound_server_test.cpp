#include "platform/sound_server.h"

#include "kit/local_server.h"
#include "platform/camera/desktop_camera.h"
#include "platform/microphone/desktop_audio_input.h"

#include <QLocalServer>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>

class SoundServerTest : public QObject
{
    Q_OBJECT

private slots:
    void nobodyWaitsForItWhoOpensACamera()
    {
        const QTemporaryDir folder;
        QLocalServer hanging;
        QVERIFY(hanging.listen(folder.filePath("sound")));
        qputenv("PULSE_SERVER", "unix:" + folder.filePath("sound").toUtf8());
        waitForNoSoundServer();
        DesktopAudioInput microphone;
        DesktopCameras cameras(folder.path(), microphone);
        resultOf(cameras.list());
        const auto camera = cameras.create({}, {});
        QVERIFY(!hanging.waitForNewConnection(0));
    }

    // The desktop turns its microphone on for whoever calls, and off again when that one pauses.
    void callsWhereAHeadsetHasTheOnlyMicrophone_data()
    {
        QTest::addColumn<QString>("speaker");
        QTest::addColumn<bool>("isHeadset");
        QTest::newRow("a headset") << "bluez_output.headset" << true;
        QTest::newRow("a speaker") << "alsa_output.speaker" << false;
    }
    void callsWhereAHeadsetHasTheOnlyMicrophone()
    {
        QFETCH(QString, speaker);
        QFETCH(bool, isHeadset);
        if (QStandardPaths::findExecutable("pulseaudio").isEmpty())
            QSKIP("PulseAudio is not installed");
        const QTemporaryDir folder;
        const QString socket = folder.filePath("sound");
        qputenv("PULSE_SERVER", "unix:" + socket.toUtf8());
        qputenv("XDG_RUNTIME_DIR", folder.path().toUtf8());
        QProcess server;
        server.start("pulseaudio", {"-n", "--exit-idle-time=-1", "--use-pid-file=no", "--load=module-null-sink sink_name=" + speaker,
                                    "--load=module-native-protocol-unix auth-anonymous=1 socket=" + socket});
        QVERIFY(waitForServer(socket));
        const auto recordings = [] {
            QProcess list;
            list.start("pactl", {"list", "source-outputs"});
            list.waitForFinished();
            return list.readAll();
        };

        std::optional<bool> hasMicrophone;
        std::optional<SoundWatch> watch([&](const DesktopSound &sound) { hasMicrophone = sound.hasMicrophone; });
        QVERIFY(waitUntil([&] { return hasMicrophone == false; }));
        QCOMPARE(recordings().contains("media.role = \"phone\""), isHeadset);
        QCOMPARE(recordings().contains("Corked: no"), isHeadset);
        if (isHeadset) {
            QProcess::execute("pactl", {"load-module", "module-sine-source", "source_name=bluez_input.headset"});
            QVERIFY(waitUntil([&] { return hasMicrophone == true; }));
            watch.reset();
            QVERIFY(waitUntil([&] { return recordings().isEmpty(); }));
        }
        server.kill();
        server.waitForFinished();
    }
};

QTEST_GUILESS_MAIN(SoundServerTest)
#include "sound_server_test.moc"

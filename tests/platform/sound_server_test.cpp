#include "platform/sound_server.h"

#include "kit/waiting.h"
#include "platform/camera/desktop_camera.h"
#include "platform/microphone/desktop_audio_input.h"

#include <QLocalServer>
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
};

QTEST_GUILESS_MAIN(SoundServerTest)
#include "sound_server_test.moc"

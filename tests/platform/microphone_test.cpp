#include "kit/local_server.h"
#include "platform/microphone/desktop_audio_input.h"
#include "utils/new_file.h"

#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>

// The machine's own microphone. Where there is a sound server to start, it hears a tone; elsewhere there is none.
class MicrophoneTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    QProcess m_server;

    bool startServer()
    {
        const QString server = QStandardPaths::findExecutable("pulseaudio"), socket = m_folder.filePath("sound");
        if (server.isEmpty())
            return false;
        m_server.start(server, {"-n", "--exit-idle-time=-1", "--use-pid-file=no", "--load=module-native-protocol-unix auth-anonymous=1 socket=" + socket,
                                "--load=module-sine-source frequency=441"});
        return waitForServer(socket);
    }
    void stopServer()
    {
        m_server.terminate();
        m_server.waitForFinished();
        QFile::remove(m_folder.filePath("sound"));
    }

private slots:
    void initTestCase()
    {
        qputenv("PULSE_SERVER", "unix:" + m_folder.filePath("sound").toUtf8());
        qputenv("XDG_RUNTIME_DIR", m_folder.path().toUtf8());
    }
    void cleanupTestCase() { stopServer(); }

    // Also after the sound server was away for a while.
    void hearsWhatThereIs()
    {
        DesktopAudioInput microphone;
        for (const bool isServerWanted : {true, false, true}) {
            const bool hasServer = isServerWanted && startServer();
            const QString path = newFile(m_folder.path(), "voice_", ".wav");
            const auto recording = microphone.record(path);
            bool isRunning = false;
            try {
                resultOf(recording->start());
                isRunning = true;
            } catch (const std::exception &failure) {
                qInfo("%s", failure.what());
            }
            QCOMPARE(isRunning, hasServer);
            if (hasServer) {
                QTRY_VERIFY(QFileInfo(path).size() > 20000);
                QTRY_VERIFY(recording->level() > -20);
            }
            resultOf(recording->stop());
            QCOMPARE(QFileInfo(path).size() > 20000, hasServer);
            stopServer();
        }
    }
};

QTEST_GUILESS_MAIN(MicrophoneTest)
#include "microphone_test.moc"

#include "confined/sound_gate.h"

#include "kit/waiting.h"

#include <QLocalServer>
#include <QLocalSocket>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <pulse/pulseaudio.h>

// A real sound server, and somebody who has taken over what plays a sound.
class SoundGateTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    QProcess m_server;

    // Whether the server does it for a client whose connection was made behind the gate.
    static bool does(void (*order)(pa_context *, bool *))
    {
        bool isDone = false;
        pa_mainloop *loop = pa_mainloop_new();
        pa_context *context = pa_context_new(pa_mainloop_get_api(loop), "test");
        const auto is = [context](pa_context_state_t state) { return pa_context_get_state(context) == state; };
        openSoundGate();
        pa_context_connect(context, nullptr, PA_CONTEXT_NOFLAGS, nullptr);
        while (!is(PA_CONTEXT_READY) && !is(PA_CONTEXT_FAILED))
            pa_mainloop_iterate(loop, 1, nullptr);
        closeSoundGate();
        if (is(PA_CONTEXT_READY))
            order(context, &isDone);
        while (!isDone && is(PA_CONTEXT_READY))
            pa_mainloop_iterate(loop, 1, nullptr);
        pa_context_disconnect(context);
        pa_context_unref(context);
        pa_mainloop_free(loop);
        return isDone;
    }
    static pa_stream *stream(pa_context *context, bool *isDone)
    {
        const pa_sample_spec kind{PA_SAMPLE_S16LE, 8000, 1};
        pa_stream *stream = pa_stream_new(context, "test", &kind, nullptr);
        pa_stream_set_state_callback(stream, [](pa_stream *stream, void *isDone) {
            *static_cast<bool *>(isDone) |= pa_stream_get_state(stream) == PA_STREAM_READY;
        }, isDone);
        return stream;
    }

private slots:
    void initTestCase()
    {
        const QString server = QStandardPaths::findExecutable("pulseaudio"), socket = m_folder.filePath("sound");
        if (server.isEmpty())
            QSKIP("PulseAudio is not installed");
        qputenv("PULSE_SERVER", "unix:" + socket.toUtf8());
        qputenv("XDG_RUNTIME_DIR", m_folder.path().toUtf8());
        m_server.start(server, {"-n", "--exit-idle-time=-1", "--use-pid-file=no", "--load=module-null-sink",
                                "--load=module-native-protocol-unix auth-anonymous=1 socket=" + socket});
        QVERIFY(waitUntil([&] { return QFile::exists(socket); }));
    }
    void cleanupTestCase()
    {
        m_server.kill();
        m_server.waitForFinished();
    }

    void letsThroughWhatPlayingTakes()
    {
        QVERIFY(does([](pa_context *context, bool *isDone) {
            pa_stream_connect_playback(stream(context, isDone), nullptr, nullptr, PA_STREAM_NOFLAGS, nullptr, nullptr);
        }));
        QVERIFY(!does([](pa_context *context, bool *isDone) {
            pa_stream_connect_record(stream(context, isDone), nullptr, nullptr, PA_STREAM_NOFLAGS);
        }));
        QVERIFY(!does([](pa_context *context, bool *isDone) {
            pa_context_load_module(context, "module-null-sink", "", [](pa_context *, uint32_t module, void *isDone) {
                *static_cast<bool *>(isDone) |= module != PA_INVALID_INDEX;
            }, isDone);
        }));
    }

    // The desktop's bus starts programs for whoever reaches it.
    void letsNobodyElseBeReached()
    {
        QLocalServer bus;
        QVERIFY(bus.listen(m_folder.filePath("bus")));
        openSoundGate();
        QLocalSocket player;
        player.connectToServer(bus.fullServerName());
        closeSoundGate();
        player.write(QByteArray(1, 0) + "AUTH EXTERNAL 30\r\nBEGIN\r\n");
        QVERIFY(player.waitForDisconnected());
        QVERIFY(bus.waitForNewConnection(1000));
        QLocalSocket *heard = bus.nextPendingConnection();
        heard->waitForReadyRead(1000);
        QCOMPARE(heard->readAll(), "");
    }
};

QTEST_GUILESS_MAIN(SoundGateTest)
#include "sound_gate_test.moc"

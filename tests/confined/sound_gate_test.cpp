#include "confined/sound_gate.h"

#include "kit/local_server.h"

#include <QLocalServer>
#include <QLocalSocket>
#include <QProcess>
#include <QStandardPaths>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>

#include <pulse/pulseaudio.h>

namespace {

// Somebody who has taken over what plays a sound or is in a call. The connection was made before.
class Client
{
public:
    explicit Client(bool mayRecord)
    {
        openSoundGate();
        for (pa_context *connection : {m_context, m_other}) {
            pa_context_connect(connection, nullptr, PA_CONTEXT_NOFLAGS, nullptr);
            waitFor([connection] { return pa_context_get_state(connection) == PA_CONTEXT_READY; });
        }
        closeSoundGate(mayRecord);
    }
    ~Client()
    {
        for (pa_context *connection : {m_context, m_other}) {
            pa_context_disconnect(connection);
            pa_context_unref(connection);
        }
        pa_mainloop_free(m_loop);
    }

    pa_context *context() const { return m_context; }
    pa_context *otherContext() const { return m_other; }
    void waitFor(const std::function<bool()> &condition) const
    {
        while (!condition() && PA_CONTEXT_IS_GOOD(pa_context_get_state(m_context)) && pa_mainloop_iterate(m_loop, 1, nullptr) >= 0) {}
    }

    // The device that the server connects it with, or "" when it refuses.
    QByteArray connectStream(const std::function<int(pa_stream *)> &connect, const char *property = nullptr, const char *value = nullptr) const
    {
        const pa_sample_spec kind{PA_SAMPLE_S16LE, 8000, 1};
        pa_proplist *properties = pa_proplist_new();
        if (property)
            pa_proplist_sets(properties, property, value);
        pa_stream *stream = pa_stream_new_with_proplist(m_context, "test", &kind, nullptr, properties);
        pa_proplist_free(properties);
        connect(stream);
        waitFor([stream] { return pa_stream_get_state(stream) == PA_STREAM_READY || pa_stream_get_state(stream) == PA_STREAM_FAILED; });
        const QByteArray device = pa_stream_get_state(stream) == PA_STREAM_READY ? pa_stream_get_device_name(stream) : "";
        pa_stream_unref(stream);
        return device;
    }

private:
    pa_mainloop *const m_loop = pa_mainloop_new();
    pa_context *const m_context = pa_context_new(pa_mainloop_get_api(m_loop), "test");
    pa_context *const m_other = pa_context_new(pa_mainloop_get_api(m_loop), "test");
};

int play(pa_stream *stream)
{
    return pa_stream_connect_playback(stream, nullptr, nullptr, PA_STREAM_NOFLAGS, nullptr, nullptr);
}

int record(pa_stream *stream)
{
    return pa_stream_connect_record(stream, nullptr, nullptr, PA_STREAM_NOFLAGS);
}

} // namespace

// With a real sound server.
class SoundGateTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    QProcess m_server;

    static QByteArray listOf(const QString &what)
    {
        QProcess list;
        list.start("pactl", {"list", what});
        list.waitForFinished();
        return list.readAll();
    }

private slots:
    void initTestCase()
    {
        const QString server = QStandardPaths::findExecutable("pulseaudio"), socket = m_folder.filePath("pulse-server");
        if (server.isEmpty())
            QSKIP("PulseAudio is not installed");
        qputenv("PULSE_SERVER", "unix:" + socket.toUtf8());
        qputenv("XDG_RUNTIME_DIR", m_folder.path().toUtf8());
        m_server.start(server, {"-n", "--exit-idle-time=-1", "--use-pid-file=no", "--load=module-null-sink sink_name=speaker",
                                "--load=module-sine-source source_name=microphone",
                                "--load=module-native-protocol-unix auth-anonymous=1 socket=" + socket});
        QVERIFY(waitForServer(socket));
    }
    void cleanupTestCase()
    {
        m_server.kill();
        m_server.waitForFinished();
    }

    void aPlayerIsHeard()
    {
        const Client player(false);
        QCOMPARE(player.connectStream(play), "speaker");
        QCOMPARE(player.connectStream(record), "");
        QCOMPARE(player.connectStream(play), "speaker");            // what was refused harms nobody
    }

    void aCallHearsTheMicrophoneAlone()
    {
        const Client call(true);
        QCOMPARE(call.connectStream(play), "speaker");
        QCOMPARE(call.connectStream(record), "microphone");
        QCOMPARE(call.connectStream([](pa_stream *stream) {
            return pa_stream_connect_record(stream, "speaker.monitor", nullptr, PA_STREAM_NOFLAGS);
        }), "microphone");
        QCOMPARE(call.connectStream([](pa_stream *stream) {         // somebody's stream
            pa_stream_set_monitor_stream(stream, 0);
            return record(stream);
        }), "microphone");
    }

    void noLibraryIsLoaded()
    {
        const Client call(true);
        std::optional<uint32_t> loaded;
        pa_context_load_module(call.context(), "module-null-sink", "", [](pa_context *, uint32_t module, void *loaded) {
            *static_cast<std::optional<uint32_t> *>(loaded) = module;
        }, &loaded);
        call.waitFor([&] { return loaded.has_value(); });
        QCOMPARE(*loaded, PA_INVALID_INDEX);
        QCOMPARE(call.connectStream(play, "filter.apply", "ladspa-sink"), "speaker");        // the server would load what another one names
        QVERIFY(listOf("sink-inputs").contains("media.name"));
        QVERIFY(!listOf("sink-inputs").contains("filter.apply"));
    }

    // A server has 256 for all programs.
    void fewStreamsAtATime()
    {
        const Client player(false);
        std::vector<pa_stream *> streams;
        const auto canPlay = [&](pa_context *connection) {
            const pa_sample_spec kind{PA_SAMPLE_S16LE, 8000, 1};
            pa_stream *const stream = streams.emplace_back(pa_stream_new(connection, "test", &kind, nullptr));
            play(stream);
            player.waitFor([stream] { return pa_stream_get_state(stream) != PA_STREAM_CREATING; });
            return pa_stream_get_state(stream) == PA_STREAM_READY;
        };
        const auto count = [&] {
            int count = 0;
            while (count < 20 && canPlay(count % 2 ? player.context() : player.otherContext()))
                ++count;
            for (pa_stream *stream : std::exchange(streams, {})) {
                pa_stream_disconnect(stream);
                player.waitFor([stream] { return pa_stream_get_state(stream) >= PA_STREAM_FAILED; });
                pa_stream_unref(stream);
            }
            return count;
        };
        QCOMPARE(count(), 8);
        QCOMPARE(count(), 8);
        while (canPlay(player.otherContext())) {}
        QVERIFY(!canPlay(player.context()));
        pa_context_disconnect(player.otherContext());               // its streams end with it
        QVERIFY(waitUntil([&] { return canPlay(player.context()); }));
    }

    // The desktop's bus starts programs for whoever reaches it. PipeWire's own protocol has more rights than this one.
    void letsNobodyElseBeReached_data()
    {
        QTest::addColumn<QString>("name");
        QTest::newRow("the bus") << "bus";
        QTest::newRow("PipeWire") << "pipewire-0";
    }
    void letsNobodyElseBeReached()
    {
        QFETCH(QString, name);
        QLocalServer other;
        QVERIFY(other.listen(m_folder.filePath(name)));
        openSoundGate();
        QLocalSocket server, player;
        server.connectToServer(m_folder.filePath("pulse-server"));
        player.connectToServer(other.fullServerName());
        closeSoundGate();
        player.write(QByteArray(1, 0) + "AUTH EXTERNAL 30\r\nBEGIN\r\n");
        QVERIFY(player.waitForDisconnected());
        QVERIFY(other.waitForNewConnection(1000));
        QLocalSocket *heard = other.nextPendingConnection();
        heard->waitForReadyRead(1000);
        QCOMPARE(heard->readAll(), "");
    }

    // Its library would wait on, and have a connection that goes around.
    void aServerThatComesTooLateIsNone()
    {
        QTcpServer busy;
        busy.setListenBacklogSize(0);
        QVERIFY(busy.listen(QHostAddress::LocalHost));
        QTcpSocket others[2], player;
        for (QTcpSocket &other : others)
            other.connectToHost(QHostAddress::LocalHost, busy.serverPort());
        openSoundGate();
        player.connectToHost(QHostAddress::LocalHost, busy.serverPort());
        closeSoundGate();
        QCOMPARE(player.state(), QAbstractSocket::UnconnectedState);
    }
};

QTEST_GUILESS_MAIN(SoundGateTest)
#include "sound_gate_test.moc"

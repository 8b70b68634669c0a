#include "desktop_audio_input.h"

#include "utils/deferred.h"
#include "wav_file.h"

#include <QCoreApplication>

#include <pulse/pulseaudio.h>

#include <atomic>
#include <functional>

namespace {

// What it tells is heard on the program's thread.
class Answer
{
public:
    QCoro::Task<> task() const { return m_result.task(); }
    void give(const QString &error = {}) const
    {
        QMetaObject::invokeMethod(qApp, [result = m_result, error]() mutable {
            if (error.isNull())
                result.resolve();
            else
                result.fail(std::make_exception_ptr(std::runtime_error(error.toStdString())));
        }, Qt::QueuedConnection);
    }

private:
    Deferred<> m_result;
};

// Each recording has a connection of its own to the sound server, which may have gone and come back since the last one.
class Microphone : public QObject
{
public:
    explicit Microphone(const QString &path) : m_file(path) {}
    ~Microphone() override { stop(); }

    void start()
    {
        m_loop = pa_threaded_mainloop_new();
        m_context = pa_context_new(pa_threaded_mainloop_get_api(m_loop), "Kolta");
        pa_context_set_state_callback(m_context, [](pa_context *, void *self) { static_cast<Microphone *>(self)->followServer(); }, this);
        if (pa_context_connect(m_context, nullptr, PA_CONTEXT_NOFLAGS, nullptr) < 0)
            giveUp();
        else
            pa_threaded_mainloop_start(m_loop);
    }

    void stop()
    {
        if (std::exchange(m_isStopped, true))
            return;
        if (m_loop)
            pa_threaded_mainloop_stop(m_loop);              // from now on nothing is heard
        if (m_stream) {
            pa_stream_disconnect(m_stream);
            pa_stream_unref(m_stream);
        }
        if (m_context) {
            pa_context_disconnect(m_context);
            pa_context_unref(m_context);
        }
        if (m_loop)
            pa_threaded_mainloop_free(m_loop);
        hears.give(QStringLiteral("stopped"));              // unless it does already
        try {
            m_file.finish();
            isWhole.give();
        } catch (const std::exception &failure) {
            isWhole.give(QString::fromUtf8(failure.what()));
        }
    }

    double level() const { return m_file.level(); }
    bool isLost() const { return m_isLost || m_file.isCutOff(); }

    const Answer hears, isWhole;

private:
    // The rest runs on the connection's thread.

    void followServer()
    {
        const pa_context_state_t state = pa_context_get_state(m_context);
        if (state == PA_CONTEXT_READY)
            listen();
        else if (!PA_CONTEXT_IS_GOOD(state))
            giveUp();
    }

    void listen()
    {
        const pa_sample_spec sound{PA_SAMPLE_S16LE, WavFile::rate, 1};
        const pa_buffer_attr pieces{.maxlength = uint32_t(-1), .fragsize = WavFile::rate / 50 * sizeof(qint16)};        // 20 ms each
        m_stream = pa_stream_new(m_context, "microphone", &sound, nullptr);
        pa_stream_set_state_callback(m_stream, [](pa_stream *stream, void *self) {
            if (!PA_STREAM_IS_GOOD(pa_stream_get_state(stream)))
                static_cast<Microphone *>(self)->giveUp();
        }, this);
        pa_stream_set_read_callback(m_stream, [](pa_stream *, size_t, void *self) { static_cast<Microphone *>(self)->hear(); }, this);
        if (pa_stream_connect_record(m_stream, nullptr, &pieces, PA_STREAM_ADJUST_LATENCY) < 0)
            giveUp();
    }

    void hear()
    {
        const void *samples = nullptr;
        size_t size = 0;
        while (pa_stream_peek(m_stream, &samples, &size) >= 0 && size > 0) {
            if (samples)                                    // else some are missing
                m_file.add({static_cast<const qint16 *>(samples), size / sizeof(qint16)});
            pa_stream_drop(m_stream);
            if (!std::exchange(m_hasHeard, true))
                hears.give();
        }
    }

    void giveUp()
    {
        m_isLost = true;
        hears.give(QStringLiteral("the microphone can't be used: %1").arg(QString::fromUtf8(pa_strerror(pa_context_errno(m_context)))));
    }

    WavFile m_file;
    pa_threaded_mainloop *m_loop = nullptr;
    pa_context *m_context = nullptr;
    pa_stream *m_stream = nullptr;
    std::atomic<bool> m_isLost = false;
    bool m_hasHeard = false;
    bool m_isStopped = false;
};

class DesktopRecording : public AudioRecording
{
public:
    DesktopRecording(const QString &path, QThread &thread) : m_microphone(new Microphone(path))
    {
        m_microphone->moveToThread(&thread);
    }
    ~DesktopRecording() override { m_microphone->deleteLater(); }

    QCoro::Task<> start() override { return run(&Microphone::start, m_microphone->hears); }
    QCoro::Task<> stop() override { return run(&Microphone::stop, m_microphone->isWhole); }
    double level() const override { return m_microphone->level(); }
    bool isLost() const override { return m_microphone->isLost(); }

private:
    QCoro::Task<> run(void (Microphone::*work)(), const Answer &answer)
    {
        QMetaObject::invokeMethod(m_microphone, std::bind(work, m_microphone), Qt::QueuedConnection);
        return answer.task();
    }

    Microphone *const m_microphone;
};

} // namespace

DesktopAudioInput::~DesktopAudioInput()
{
    m_thread.quit();
    m_thread.wait();
}

std::unique_ptr<AudioRecording> DesktopAudioInput::record(const QString &path)
{
    if (!m_thread.isRunning())
        m_thread.start();
    return std::make_unique<DesktopRecording>(path, m_thread);
}

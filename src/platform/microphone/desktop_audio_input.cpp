#include "desktop_audio_input.h"

#include "utils/deferred.h"
#include "wav_file.h"

#include <QAudioSource>
#include <QMediaDevices>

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

// Lives on the sound's thread; the device writes into it.
class Microphone : public QIODevice
{
public:
    explicit Microphone(const QString &path) : m_file(path) {}
    ~Microphone() override { stop(); }

    void start()
    {
        const QAudioDevice device = QMediaDevices::defaultAudioInput();
        if (device.isNull()) {
            hears.give(QStringLiteral("there is no microphone"));
            return;
        }
        QAudioFormat format;
        format.setSampleRate(WavFile::rate);
        format.setChannelCount(1);
        format.setSampleFormat(QAudioFormat::Int16);
        m_source = std::make_unique<QAudioSource>(device, format);
        connect(m_source.get(), &QAudioSource::stateChanged, this, [this] { checkSource(); });
        open(WriteOnly | Unbuffered);
        m_source->start(this);
        checkSource();
    }

    void stop()
    {
        if (std::exchange(m_isStopped, true))
            return;
        if (m_source)
            m_source->stop();
        hears.give(QStringLiteral("stopped"));              // unless it does already
        try {
            m_file.finish();
            isWhole.give();
        } catch (const std::exception &failure) {
            isWhole.give(QString::fromUtf8(failure.what()));
        }
    }

    double level() const { return m_file.level(); }

    const Answer hears, isWhole;

protected:
    qint64 writeData(const char *data, qint64 size) override
    {
        m_file.add({reinterpret_cast<const qint16 *>(data), size_t(size) / sizeof(qint16)});
        if (!std::exchange(m_hasHeard, true))
            hears.give();
        return size;
    }
    qint64 readData(char *, qint64) override { return -1; }

private:
    void checkSource() const
    {
        if (m_source->error() != QAudio::NoError)
            hears.give(QStringLiteral("the microphone can't be used: %1").arg(m_source->error()));
    }

    WavFile m_file;
    std::unique_ptr<QAudioSource> m_source;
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

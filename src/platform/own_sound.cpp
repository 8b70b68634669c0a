#include "own_sound.h"

#include "utils/background.h"
#include "utils/deferred.h"

#include <QAudioDevice>
#include <QCoreApplication>
#include <QFile>
#include <QMediaDevices>
#include <QSoundEffect>
#include <QUrl>
#include <QtEndian>

#include <pulse/simple.h>
#include <pulse/timeval.h>

#include <thread>

using namespace std::chrono;

namespace {

constexpr int mostAtOnce = 8;               // a server that hangs gets no more of them
constexpr seconds longestWait{3};           // what comes later would tell of something long past
constexpr qsizetype headSize = 44;

// Through the desktop's sound server. False: there is none.
bool play(const QString &path, qreal volume, bool isEndless, const std::atomic<bool> &isOver)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || file.size() <= headSize)
        return true;
    const QByteArray head = file.read(headSize), content = file.readAll();
    std::vector<qint16> samples(size_t(content.size()) / sizeof(qint16));
    qFromLittleEndian<qint16>(content.constData(), qsizetype(samples.size()), samples.data());
    for (qint16 &sample : samples)
        sample = qint16(sample * volume);

    const auto asked = steady_clock::now();
    const pa_sample_spec kind{PA_SAMPLE_S16NE, qFromLittleEndian<quint32>(head.constData() + 24), quint8(head[22])};
    const size_t piece = pa_usec_to_bytes(20 * PA_USEC_PER_MSEC, &kind) / sizeof(qint16);
    const pa_buffer_attr buffer{.maxlength = ~0U, .tlength = quint32(5 * piece * sizeof(qint16)), .prebuf = ~0U, .minreq = ~0U, .fragsize = ~0U};
    const std::unique_ptr<pa_simple, decltype(&pa_simple_free)> server(
        pa_simple_new(nullptr, "Kolta", PA_STREAM_PLAYBACK, nullptr, "Kolta", &kind, nullptr, &buffer, nullptr), pa_simple_free);
    if (!server)
        return false;
    if (!isEndless && steady_clock::now() - asked > longestWait)
        return true;
    do {
        for (size_t at = 0; at < samples.size() && !isOver; at += piece) {
            if (pa_simple_write(server.get(), &samples[at], std::min(piece, samples.size() - at) * sizeof(qint16), nullptr) < 0)
                return true;
        }
    } while (isEndless && !isOver);
    if (isOver)
        pa_simple_flush(server.get(), nullptr);
    else
        pa_simple_drain(server.get(), nullptr);
    return true;
}

} // namespace

OwnSound::OwnSound(const QString &path, qreal volume, bool isEndless)
{
    inBackground(begin(path, volume, isEndless));
}

OwnSound::~OwnSound()
{
    *m_isOver = true;
}

// Whoever waits for a sound server that hangs would hang, too: that is a thread of its own.
QCoro::Task<> OwnSound::begin(QString path, qreal volume, bool isEndless)
{
    static std::atomic<int> s_count = 0;
    if (s_count >= mostAtOnce)
        co_return;
    ++s_count;
    const Turn life = m_life.current();
    const Deferred<bool> played;
    std::thread([=, isOver = m_isOver] {
        const bool hasServer = play(path, volume, isEndless, *isOver);
        --s_count;
        QMetaObject::invokeMethod(qApp, [=] { Deferred<bool>(played).resolve(hasServer); }, Qt::QueuedConnection);
    }).detach();
    const bool hasServer = co_await played;
    if (hasServer || !life.isCurrent())
        co_return;
    m_effect = std::make_unique<QSoundEffect>(QMediaDevices::defaultAudioOutput());
    m_effect->setSource(path.startsWith(u':') ? QUrl("qrc" + path) : QUrl::fromLocalFile(path));
    m_effect->setLoopCount(isEndless ? QSoundEffect::Infinite : 1);
    m_effect->setVolume(float(volume));
    m_effect->play();
}

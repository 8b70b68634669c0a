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
constexpr milliseconds pause{500};          // until another server is looked for
constexpr qsizetype headSize = 44;

using Samples = std::vector<qint16>;

// Until it has ended, or the server has.
void playOn(pa_simple *server, Samples &samples, size_t piece, bool isEndless, const std::atomic<bool> &isOver)
{
    do {
        for (size_t at = 0; at < samples.size() && !isOver; at += piece) {
            if (pa_simple_write(server, &samples[at], std::min(piece, samples.size() - at) * sizeof(qint16), nullptr) < 0)
                return;
        }
    } while (isEndless && !isOver);
    if (isOver)
        pa_simple_flush(server, nullptr);
    else
        pa_simple_drain(server, nullptr);
}

// Through the desktop's sound server. What repeats goes on when another one has started.
void play(const QString &path, qreal volume, bool isEndless, const std::atomic<bool> &isOver, const std::function<void()> &missServer)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || file.size() <= headSize)
        return;
    const QByteArray head = file.read(headSize), content = file.readAll();
    Samples samples(size_t(content.size()) / sizeof(qint16));
    qFromLittleEndian<qint16>(content.constData(), qsizetype(samples.size()), samples.data());
    for (qint16 &sample : samples)
        sample = qint16(sample * volume);

    const auto asked = steady_clock::now();
    const pa_sample_spec kind{PA_SAMPLE_S16NE, qFromLittleEndian<quint32>(head.constData() + 24), quint8(head[22])};
    const size_t piece = pa_usec_to_bytes(20 * PA_USEC_PER_MSEC, &kind) / sizeof(qint16);
    const pa_buffer_attr buffer{.maxlength = ~0U, .tlength = quint32(5 * piece * sizeof(qint16)), .prebuf = ~0U, .minreq = ~0U, .fragsize = ~0U};
    for (bool hadServer = false; !isOver; std::this_thread::sleep_for(pause)) {
        const std::unique_ptr<pa_simple, decltype(&pa_simple_free)> server(
            pa_simple_new(nullptr, "Kolta", PA_STREAM_PLAYBACK, nullptr, "Kolta", &kind, nullptr, &buffer, nullptr), pa_simple_free);
        const bool isLate = !isEndless && steady_clock::now() - asked > longestWait;
        if (server && !isLate)
            playOn(server.get(), samples, piece, isEndless, isOver);
        else if (!isLate)
            missServer();
        hadServer = hadServer || server;
        if (!isEndless || (!hadServer && steady_clock::now() - asked > longestWait))
            return;
    }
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
        const auto answer = [played](bool hasServer) {
            QMetaObject::invokeMethod(qApp, [=] { Deferred<bool>(played).resolve(hasServer); }, Qt::QueuedConnection);
        };
        play(path, volume, isEndless, *isOver, [&] { answer(false); });
        --s_count;
        answer(true);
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

#include "picture_decoders.h"

#include <QCoreApplication>

using namespace std::chrono_literals;

static constexpr milliseconds s_rest = 30s;

PictureDecoders &PictureDecoders::current()
{
    static auto *const s_decoders = new PictureDecoders;        // threads may still read while the program ends
    return *s_decoders;
}

void PictureDecoders::begin()
{
    take();
}

std::shared_ptr<DecoderProcess> PictureDecoders::take()
{
    std::unique_ptr<DecoderProcess> process;
    {
        const QMutexLocker lock(&m_mutex);
        if (!m_idle.empty()) {
            process = std::move(m_idle.back());
            m_idle.pop_back();
        }
    }
    if (!process || process->hasEnded())
        process = std::make_unique<DecoderProcess>();
    return {process.release(), [this](DecoderProcess *process) { putBack(std::unique_ptr<DecoderProcess>(process)); }};
}

void PictureDecoders::putBack(std::unique_ptr<DecoderProcess> process)
{
    if (process->hasEnded())
        return;
    const QMutexLocker lock(&m_mutex);
    m_idle.push_back(std::move(process));
    m_lastUse = Clock::current().elapsed();
    planRest();
}

std::shared_ptr<DecoderProcess> PictureDecoders::forMoving()
{
    {
        const QMutexLocker lock(&m_mutex);
        if (auto moving = m_moving.lock(); moving && !moving->hasEnded())
            return moving;
    }
    auto moving = take();
    const QMutexLocker lock(&m_mutex);
    m_moving = moving;
    return moving;
}

void PictureDecoders::planRest()
{
    if (m_idle.size() < 2 || std::exchange(m_isRestPlanned, true))
        return;
    QMetaObject::invokeMethod(qApp, [this] { Clock::current().callAfter(s_rest, [this] { rest(); }); }, Qt::QueuedConnection);
}

void PictureDecoders::rest()
{
    std::vector<std::unique_ptr<DecoderProcess>> ended;         // without the lock, as that takes its time
    const QMutexLocker lock(&m_mutex);
    m_isRestPlanned = false;
    if (m_idle.size() > 1 && Clock::current().elapsed() - m_lastUse >= s_rest) {
        std::move(m_idle.begin(), m_idle.end() - 1, std::back_inserter(ended));
        m_idle.erase(m_idle.begin(), m_idle.end() - 1);
    }
    planRest();
}

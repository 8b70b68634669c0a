#include "picture_decoders.h"

static constexpr std::size_t s_mostIdle = 4;        // they take hardly any memory, and time to start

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
    const QMutexLocker lock(&m_mutex);
    if (m_idle.size() < s_mostIdle && !process->hasEnded())
        m_idle.push_back(std::move(process));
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

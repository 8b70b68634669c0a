#include "decoder_trial.h"

#include "utils/unreadable_pictures.h"

static constexpr int s_mostFailures = 3;

bool DecoderTrial::isWorthOne() const
{
    return !DecoderProcess::isRefused() && m_failures < s_mostFailures && !UnreadablePictures::has(m_name);
}

bool DecoderTrial::isAlone() const
{
    return m_blames > 0 || m_failures == s_mostFailures - 1;
}

void DecoderTrial::fail(const DecoderProcess &process, quint32 file)
{
    ++m_failures;
    const auto blame = process.blameOf(file);
    if (blame == DecoderProcess::None)
        return;
    ++m_blames;
    if ((blame == DecoderProcess::Surely && !process.hadOthers()) || m_blames == s_mostFailures)
        UnreadablePictures::add(m_name);
}

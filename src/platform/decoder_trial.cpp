#include "decoder_trial.h"

#include "utils/unreadable_pictures.h"

static constexpr int s_mostFailures = 3;

bool DecoderTrial::isWorthOne() const
{
    return !DecoderProcess::isRefused() && m_failures < s_mostFailures && !UnreadablePictures::has(m_name);
}

void DecoderTrial::fail(const DecoderProcess &process, quint32 file)
{
    ++m_failures;
    const auto blame = process.blameOf(file);
    if (blame == DecoderProcess::None)
        return;
    const bool wasAlone = !process.holdsOthers();   // else one of them may have taken the memory
    m_isAlone = true;
    if ((blame == DecoderProcess::Surely && wasAlone) || m_failures == s_mostFailures)
        UnreadablePictures::add(m_name);
}

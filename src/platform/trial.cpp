#include "trial.h"

#include "apart/small_program.h"
#include "decoder_process.h"
#include "utils/unreadable_pictures.h"

#include <csignal>

static constexpr int s_mostFailures = 3;

Trial::Blame Trial::blameFor(int code, int status)
{
    if (code == 0 || (code == CLD_EXITED && status == SmallProgram::cannotBeConfined))
        return None;
    return code == CLD_KILLED && status == SIGKILL ? Perhaps : Surely;
}

bool Trial::isWorthOne() const
{
    return !DecoderProcess::isRefused() && m_failures < s_mostFailures && !UnreadablePictures::has(m_name);
}

bool Trial::isAlone() const
{
    return m_blames > 0 || m_failures == s_mostFailures - 1;
}

void Trial::fail(Blame blame, bool hadOthers)
{
    ++m_failures;
    if (blame == None)
        return;
    ++m_blames;
    if ((blame == Surely && !hadOthers) || m_blames == s_mostFailures)
        UnreadablePictures::add(m_name);
}

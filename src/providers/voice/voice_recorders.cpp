/*
 * Hands out one shared recorder per user and chat, and keeps it while somebody holds it or it is
 * open.
 */
#include "voice_recorders.h"

#include "providers/chat/chat_session.h"

qint64 VoiceRecorders::userId() const
{
    return m_session.currentUserId.value_or(0);
}

std::shared_ptr<VoiceRecorder> VoiceRecorders::of(qint64 chatId)
{
    // A count of 1 means that only this map holds it; closed as well, it has nothing to lose.
    std::erase_if(m_all, [](const auto &one) { return one.second.use_count() == 1 && !one.second->isOpen(); });
    std::shared_ptr<VoiceRecorder> &recorder = m_all[{userId(), chatId}];
    if (!recorder)
        recorder = std::make_shared<VoiceRecorder>(m_ports);
    return recorder;
}

void VoiceRecorders::rest()
{
    for (const auto &[place, recorder] : m_all)
        recorder->rest();
}

void VoiceRecorders::endAccount()
{
    for (const auto &[place, recorder] : m_all) {
        if (place.first == userId())
            recorder->cancel();
    }
}

#pragma once

#include "services/account/account_part.h"
#include "voice_recorder.h"

#include <map>

struct ChatSession;

// The microphone of each chat. What was recorded there stays with the chat, like what was written, until it is sent or
// thrown away.
class VoiceRecorders : public AccountPart
{
public:
    VoiceRecorders(const ChatSession &session, const VoiceRecorder::Ports &ports) : m_session(session), m_ports(ports) {}

    std::shared_ptr<VoiceRecorder> of(qint64 chatId);
    void rest();                                            // nobody sees them: they neither hear nor sound
    void forgetAccount() override { rest(); }               // what it has recorded waits for its return
    void endAccount() override;

private:
    qint64 userId() const;

    const ChatSession &m_session;
    const VoiceRecorder::Ports m_ports;
    std::map<std::pair<qint64, qint64>, std::shared_ptr<VoiceRecorder>> m_all;      // by user and chat
};

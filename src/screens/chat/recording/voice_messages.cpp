#include "voice_messages.h"

#include "l10n/texts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "providers/voice/voice_recorders.h"
#include "widgets/toast/app_toast.h"

VoiceMessages::VoiceMessages(SessionProviders &providers, AppToast &toast, const Texts &texts, const ChatPtr &opened, QObject *parent)
    : QObject(parent), m_providers(providers), m_toast(toast), m_opened(opened), m_recorder(providers.voiceRecorders.of(opened->id))
{
    connect(&providers.chat, &ChatProvider::changed, this, &VoiceMessages::changed);
    connect(recorder(), &VoiceRecorder::failed, this, [&] { toast.show(texts.get<"noMicrophone">(), {.isError = true}); });
    connect(recorder(), &VoiceRecorder::cutOff, this, [&] { toast.show(fixedText<"diskFull">(), {.isError = true}); });
    connect(recorder(), &VoiceRecorder::recorded, this, &VoiceMessages::recorded);
}

void VoiceMessages::close()
{
    disconnect(recorder(), nullptr, this, nullptr);
    m_recorder->rest();
}

bool VoiceMessages::isAllowed() const
{
    const ChatList &chats = m_providers.chat.list();
    const ChatPtr known = chats.getChat(m_opened->id);
    return (known ? known : m_opened)->voiceAllowed && chats.isVoiceAllowed(m_opened->id);
}

void VoiceMessages::showHint()
{
    if (isAllowed())
        m_toast.show(fixedText<"holdToRecord">());
    else
        refuse();
}

void VoiceMessages::refuse()
{
    m_toast.show(fixedText<"voiceMessagesRefused">(), {.isError = true});
}

void VoiceMessages::beginHold()
{
    if (m_recorder->isOpen())
        return;
    if (!isAllowed()) {
        refuse();
        return;
    }
    emit beginning();
    m_recorder->begin();
}

#include "voice_messages.h"

#include "l10n/texts.h"
#include "platform/folders.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/media/audio_provider.h"
#include "providers/session_providers.h"
#include "screens/chat/sending/file_sending.h"
#include "utils/background.h"
#include "widgets/toast/app_toast.h"

using namespace Qt::StringLiterals;

VoiceMessages::VoiceMessages(SessionProviders &providers, AppToast &toast, const Texts &texts, FileSending &files, const ChatPtr &opened,
                             QObject *parent)
    : QObject(parent), m_providers(providers), m_toast(toast), m_opened(opened),
      m_recorder(providers.microphone, providers.players, providers.folders.temporary)
{
    connect(&providers.chat, &ChatProvider::changed, this, &VoiceMessages::changed);
    connect(&m_recorder, &VoiceRecorder::failed, this, [&] { toast.show(texts.get<"noMicrophone">(), {.isError = true}); });
    connect(&m_recorder, &VoiceRecorder::recorded, this, [&](const QString &path) {
        inBackground(files.uploadFile({.path = path, .type = u"voice"_s}));
    });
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
    if (m_recorder.isOpen())
        return;
    if (!isAllowed()) {
        refuse();
        return;
    }
    if (m_providers.audio.isPlaying())      // it would be recorded, too
        m_providers.audio.toggle();
    emit beginning();
    m_recorder.begin();
}

#include "call_notice.h"

#include "l10n/texts.h"
#include "platform/desktop_window.h"
#include "providers/account/auth_provider.h"
#include "providers/calls/call_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "screens/calls/call_peer.h"
#include "services/shell/notification_service.h"
#include "utils/background.h"

static constexpr milliseconds longestComing{400};           // the window comes up from the tray, and may get the focus

CallNotice::CallNotice(SessionProviders &providers, const Texts &texts, DesktopWindow &window)
    : m_providers(providers), m_texts(texts), m_window(window)
{
    const CallProvider *calls = &providers.calls.current;
    connect(calls, &CallProvider::ringing, this, [this, calls] {
        takeAway();                                         // another call may have taken the first one's place
        m_coming.start(longestComing, [this, calls] {
            const bool isInFront = m_window.isFocused() && !m_window.isBehindLock();
            if (calls->state() == CallState::incomingRinging && !isInFront)
                tellOf(*calls->currentCall());
        });
    });
    connect(calls, &CallProvider::changed, this, [this, calls] {
        if (calls->state() != CallState::incomingRinging)
            takeAway();
    });
    connect(&window, &DesktopWindow::focused, this, &CallNotice::takeAway);
}

void CallNotice::tellOf(const Call &call)
{
    const ChatList &list = m_providers.chat.list();
    const ChatPtr chat = list.getChatByUserId(call.caller.id);
    if (chat && chat->isMuted)
        return;
    const CallPeer::Acquaintance known{m_providers.auth.user() ? m_providers.auth.user()->id : 0, list.chats(),
                                       std::bind_front(&NicknameProvider::displayName, &m_providers.nicknames)};
    const CallPeer caller = CallPeer::of(call, known);
    DesktopNotification notification;
    notification.title = caller.name;
    notification.body = call.isVideo() ? m_texts.get<"incomingVideoCall">() : m_texts.get<"incomingAudioCall">();
    m_isTold = true;
    inBackground(m_providers.notifications.showCall(notification, chat ? std::optional(chat->id) : std::nullopt, caller.avatarUrl));
}

void CallNotice::takeAway()
{
    m_coming.stop();
    if (std::exchange(m_isTold, false))
        inBackground(m_providers.notifications.cancelCall());
}

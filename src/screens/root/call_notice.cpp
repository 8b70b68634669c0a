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

namespace {

constexpr milliseconds longestComing{400};                  // the window comes up from the tray, and may get the focus
constexpr milliseconds longestAnswer{1000};                 // of the desktop, whether it tells of the call

} // namespace

CallNotice::CallNotice(SessionProviders &providers, const Texts &texts, DesktopWindow &window)
    : m_providers(providers), m_texts(texts), m_window(window)
{
    const CallProvider *calls = &providers.calls.current;
    connect(calls, &CallProvider::ringing, this, &CallNotice::announce);
    connect(calls, &CallProvider::changed, this, [this, calls] {
        if (calls->state() != CallState::incomingRinging)
            takeAway();
    });
    connect(&window, &DesktopWindow::focused, this, &CallNotice::takeAway);
}

void CallNotice::announce()
{
    takeAway();                                             // another call may have taken the first one's place
    if (m_window.isVisible() && (m_window.isMinimized() || !m_window.isFocused())) {
        m_waiting.start(longestAnswer, [this] {
            m_calls.next();                                 // whatever the answer is
            emit windowWanted();
        });
        inBackground(tellOrShow());
        return;
    }
    emit windowWanted();
    m_waiting.start(longestComing, [this] {
        if (!m_window.isFocused() || m_window.isBehindLock())
            inBackground(tell());
    });
}

QCoro::Task<> CallNotice::tellOrShow()
{
    const Turn call = m_calls.current();
    const bool isTold = co_await tell();
    if (!call.isCurrent())
        co_return;
    m_waiting.stop();
    if (isTold)
        m_window.callForALook();
    else
        emit windowWanted();
}

QCoro::Task<bool> CallNotice::tell()
{
    const Call &call = *m_providers.calls.current.currentCall();
    const ChatList &list = m_providers.chat.list();
    const ChatPtr chat = list.getChatByUserId(call.caller.id);          // it rings also where that is muted
    const CallPeer::Acquaintance known{m_providers.auth.user() ? m_providers.auth.user()->id : 0, list.chats(),
                                       std::bind_front(&NicknameProvider::displayName, &m_providers.nicknames)};
    const CallPeer caller = CallPeer::of(call, known);
    DesktopNotification notification;
    notification.title = caller.name;
    notification.body = call.isVideo() ? m_texts.get<"incomingVideoCall">() : m_texts.get<"incomingAudioCall">();
    m_isTold = true;
    const std::optional<qint64> chatId = chat ? std::optional(chat->id) : std::nullopt;
    co_return co_await m_providers.notifications.showCall(notification, chatId, caller.avatarUrl);
}

void CallNotice::takeAway()
{
    m_calls.next();
    m_waiting.stop();
    if (std::exchange(m_isTold, false))
        inBackground(m_providers.notifications.cancelCall());
}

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
#include "widgets/toast/app_toast.h"

namespace {

constexpr milliseconds longestComing{400};                  // the window comes up from the tray, and may get the focus
constexpr milliseconds longestAnswer{1000};                 // of the desktop, whether it tells of the call
constexpr milliseconds mentionTime = std::chrono::hours(1);  // it goes with its calls
constexpr qreal mentionInset = 130;                         // it hides no button of another call that comes meanwhile

} // namespace

CallNotice::CallNotice(SessionProviders &providers, const Texts &texts, AppToast &toast, DesktopWindow &window)
    : m_providers(providers), m_call(providers.calls.current), m_texts(texts), m_toast(toast), m_window(window)
{
    connect(&m_call, &CallProvider::ringing, this, &CallNotice::announce);
    connect(&m_call, &CallProvider::changed, this, [this] {
        if (m_call.state() == CallState::incomingRinging || m_isOfQuiet)
            return;
        takeAway();
        tellOfQuiet();
    });
    connect(&m_call.quietCalls(), &QuietCalls::told, this, &CallNotice::mention);
    const StagedList *toasts = m_toast.toasts();
    connect(toasts, &StagedList::changed, this, [this, toasts] {
        if (toasts->indexOf(m_mention) >= 0 && !toasts->isStaying(m_mention))
            m_quiet.reset();
    });
    connect(toasts, &StagedList::changed, this, [this, toasts] {
        if (m_quiet && toasts->lastKey() == 0)              // another one had taken its place
            showMention();
    }, Qt::QueuedConnection);
    connect(&m_call.quietCalls(), &QuietCalls::over, this, [this] {
        m_quiet.reset();
        if (m_toast.toasts()->lastKey() == m_mention)
            m_toast.dismiss();
        if (m_isOfQuiet)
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
            inBackground(tell(*m_call.currentCall()));
    });
}

void CallNotice::mention(const Call &call)
{
    m_quiet = call;
    showMention();
    tellOfQuiet();
}

void CallNotice::showMention()
{
    const int shown = m_toast.toasts()->lastKey();
    if (shown != std::exchange(m_mention, 0) && shown != 0)
        return;                                             // who may still undo something can; it comes after that
    m_toast.show(m_texts.get<"callsAgain">().arg(callerOf(*m_quiet).name),
                 {.action = m_texts.get<"open">(), .onAction = [this] { openQuiet(); }, .duration = mentionTime,
                  .bottomInset = mentionInset});
    m_mention = m_toast.toasts()->lastKey();
}

void CallNotice::tellOfQuiet()
{
    const bool isOtherTold = m_call.state() == CallState::incomingRinging;
    if (!m_quiet || isOtherTold || (m_window.isFocused() && m_toast.isSeen()))
        return;
    m_isOfQuiet = true;
    inBackground(tell(*m_quiet));
}

void CallNotice::open()
{
    if (m_isOfQuiet)
        openQuiet();
}

void CallNotice::openQuiet()
{
    if (!m_call.ringAloud())
        m_toast.show(m_texts.get<"callEnded">());
}

QCoro::Task<> CallNotice::tellOrShow()
{
    const Turn call = m_calls.current();
    const bool isTold = co_await tell(*m_call.currentCall());
    if (!call.isCurrent())
        co_return;
    m_waiting.stop();
    if (isTold)
        m_window.callForALook();
    else
        emit windowWanted();
}

CallPeer CallNotice::callerOf(const Call &call) const
{
    const CallPeer::Acquaintance known{m_providers.auth.user() ? m_providers.auth.user()->id : 0, m_providers.chat.list().chats(),
                                       std::bind_front(&NicknameProvider::displayName, &m_providers.nicknames)};
    return CallPeer::of(call, known);
}

QCoro::Task<bool> CallNotice::tell(Call call)
{
    const ChatPtr chat = m_providers.chat.list().getChatByUserId(call.caller.id);       // it rings also where that is muted
    const CallPeer caller = callerOf(call);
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
    m_isOfQuiet = false;
    if (std::exchange(m_isTold, false))
        inBackground(m_providers.notifications.cancelCall());
}

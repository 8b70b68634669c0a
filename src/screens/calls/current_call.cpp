#include "current_call.h"

#include "call_duration.h"
#include "l10n/texts.h"
#include "providers/account/auth_provider.h"
#include "providers/calls/calls.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

CurrentCall::CurrentCall(QQmlEngine &engine)
    : m_engine(engine), m_providers(*engineObject<SessionProviders>(&engine)), m_call(m_providers.calls.current)
{
    connect(&m_call, &CallProvider::changed, this, &CurrentCall::refresh);
    connect(&m_call, &CallProvider::troubled, this, &CurrentCall::tell);
    connect(&m_providers.nicknames, &NicknameProvider::changed, this, &CurrentCall::refresh);
    connect(engineObject<Texts>(&engine), &Texts::changed, this, &CurrentCall::changed);
    refresh();
}

void CurrentCall::start(qint64 userId, const QString &type) { inBackground(m_call.initiateCall(userId, type)); }
void CurrentCall::accept() { inBackground(m_call.acceptCall()); }
void CurrentCall::decline() { inBackground(m_call.declineCall()); }
void CurrentCall::end() { inBackground(m_call.endCall()); }

QString CurrentCall::label() const
{
    const Texts &texts = *engineObject<Texts>(&m_engine);
    switch (m_call.state()) {
    case CallState::idle: break;
    case CallState::outgoingRinging: return ringsThere() ? texts.get<"callCalling">() : texts.get<"callConnecting">();
    case CallState::incomingRinging: return texts.get<"callIncoming">();
    case CallState::connecting: return texts.get<"callConnecting">();
    case CallState::active: return formatCallDuration(m_call.callDuration());
    case CallState::ended: return texts.get<"callEnded">();
    }
    return {};
}

void CurrentCall::refresh()
{
    const MediaRoom::State room = isActive() ? m_call.media().roomState() : MediaRoom::State();
    m_other = room.others.isEmpty() ? std::nullopt : std::optional(room.others.first());
    m_isConnectionWeak = room.isConnectionWeak || room.connection == MediaRoom::Connection::reconnecting
        || (m_other && m_other->isConnectionWeak);
    m_peer = findPeer();
    emit changed();
}

CallPeer CurrentCall::findPeer() const
{
    if (!isThere())
        return {};
    const CallPeer::Acquaintance known{m_providers.auth.user() ? m_providers.auth.user()->id : 0, m_providers.chat.list().chats(),
                                       std::bind_front(&NicknameProvider::displayName, &m_providers.nicknames)};
    return m_call.currentCall() ? CallPeer::of(*m_call.currentCall(), known) : CallPeer::forUser(*m_call.peerUserId(), known);
}

void CurrentCall::tell(CallProvider::Trouble trouble, const QString &why)
{
    using enum CallProvider::Trouble;
    const Texts &texts = *engineObject<Texts>(&m_engine);
    const bool hasButtons = isThere() && m_call.state() != CallState::ended;        // the notice outlasts a call that has ended
    const auto warn = [&](const QString &text) {
        engineObject<AppToast>(&m_engine)->show(text, {.isError = true, .duration = std::chrono::seconds(5), .bottomInset = hasButtons ? 130.0 : 0.0});
    };
    switch (trouble) {
    case callsBlocked: return engineObject<Navigator>(&m_engine)->showPopup(QStringLiteral("CallsBlockedDialog"));
    case notInstalled: return warn(texts.get<"callsNotInstalled">());
    case notConfined: return warn(texts.get<"callsNotConfined">());
    case notPlaced: return warn(texts.get<"callNotPlaced">().arg(why));
    case notAccepted: return warn(texts.get<"callNotAccepted">().arg(why));
    case notConnected: return warn(texts.get<"callNotConnected">());
    case noCamera: return warn(texts.get<"callNoCamera">());
    case noMicrophone: return warn(texts.get<"callNoMicrophone">());
    }
}

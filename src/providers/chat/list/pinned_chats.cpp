#include "pinned_chats.h"

#include "chat_changes.h"
#include "chat_list.h"
#include "chat_loader.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/sending/text_sender.h"
#include "services/account/account_prefs.h"
#include "services/chat/chat_service.h"
#include "services/transport/api_service.h"
#include "stored_chat_ids.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/errors.h"

using namespace Qt::Literals::StringLiterals;

static const auto pinnedKey = u"pinned_chat_ids"_s;
static const auto untoldKey = u"pinned_chats_untold"_s;
static constexpr int untold = std::numeric_limits<int>::max();              // newer than any list

static AccountPrefs preferences(const ChatParts &parts)
{
    return AccountPrefs(parts.services.preferences, parts.services.accounts.scope());
}

QCoro::Task<> PinnedChats::togglePinChat(qint64 chatId)
{
    QList<qint64> pins = m_pinned;
    if (!pins.removeOne(chatId))
        pins.prepend(chatId);
    setPins(pins);
    noteChange(untold);
    m_parts.notify();
    inBackground(sendPins());
    co_return;
}

void PinnedChats::tellPins()
{
    if (m_changed == untold)
        inBackground(sendPins());
}

// Until the service has heard of them, its lists have the old ones.
QCoro::Task<> PinnedChats::sendPins()
{
    const Turn latest = m_calls.next();
    const Turnstile::Pass place = co_await m_line.enter();
    if (!latest.isCurrent())
        co_return;
    std::exception_ptr failure;
    try {
        co_await m_parts.services.chats.setPinnedChats(m_pinned);
    } catch (...) {
        failure = std::current_exception();
        DebugLogService::chat("pin sync failed: "_L1 + errorText(failure));
        if (latest.isCurrent() && TextSender::isTransientSendError(failure))
            co_return m_parts.services.api.askLater(latest, [this] { inBackground(sendPins()); });
    }
    if (!latest.isCurrent())
        co_return;
    noteChange(m_parts.changes.now());
    if (failure)
        inBackground(m_parts.chatLoader.loadChats());         // it keeps its own
}

void PinnedChats::noteChange(int asked)
{
    const bool wasUntold = std::exchange(m_changed, asked) == untold;
    if (wasUntold != (asked == untold))
        preferences(m_parts).setBool(untoldKey, asked == untold);
}

void PinnedChats::takeTold(const QList<qint64> &chatIds)
{
    if (m_changed == untold)
        return;                             // the user's own are newer
    m_changed = m_parts.changes.now();
    setPins(chatIds);
}

void PinnedChats::takeListed(const QList<qint64> &chatIds, int asked)
{
    if (m_changed < asked)
        setPins(chatIds);
}

void PinnedChats::setPins(const QList<qint64> &chatIds)
{
    if (chatIds == m_pinned)
        return;
    m_pinned = chatIds;
    stored_chat_ids::write(preferences(m_parts), pinnedKey, m_pinned);
    m_parts.list.showPins(m_pinned);
}

void PinnedChats::loadPinnedChats()
{
    if (preferences(m_parts).getBool(untoldKey).value_or(false))
        m_changed = untold;
    const auto before = std::exchange(m_pinned, stored_chat_ids::read(preferences(m_parts), pinnedKey));
    if (before == m_pinned)
        return;
    m_parts.list.showPins(m_pinned);
    m_parts.notify();
}

void PinnedChats::reset()
{
    m_pinned.clear();
    m_changed = 0;
    m_calls.next();
}

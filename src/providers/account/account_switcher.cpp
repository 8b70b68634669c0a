#include "account_switcher.h"

#include "account_unread_watcher.h"
#include "auth_provider.h"
#include "database/database_service.h"
#include "logout_service.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/session_providers.h"
#include "security_provider.h"
#include "services/chat/chat_service.h"
#include "services/sync/event_sync.h"
#include "services/transport/api_service.h"
#include "services/transport/web_socket_service.h"
#include "services/voice/transcript_service.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/errors.h"
#include "utils/step_runner.h"

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

static constexpr milliseconds goodbyeLimit = 2s;

namespace {

// For steps whose failure keeps nobody from leaving or coming.
StepRunner quietly()
{
    return StepRunner([](const QString &step, const QString &error) {
        DebugLogService::auth(u"account switch: step skipped (%1: %2)"_s.arg(step, error));
    });
}

} // namespace

std::optional<AccountSwitchOutcome> AccountSwitcher::blocker(bool interruptSends) const
{
    if (m_isSwitching || m_all.logout.isRunning() || m_all.logout.isDeleting() || m_all.auth.isSigningIn())
        return AccountSwitchOutcome::busy;
    const AccountHold hold = m_all.accountHold();
    if (hold == AccountHold::inCall)
        return AccountSwitchOutcome::inCall;
    if (!interruptSends && (hold == AccountHold::sending || m_all.chat.sender().hasActiveSends()))
        return AccountSwitchOutcome::sending;
    return std::nullopt;
}

QCoro::Task<AccountSwitchOutcome> AccountSwitcher::switchTo(int slot, bool interruptSends)
{
    const QList<AccountEntry> accounts = m_all.accounts.accounts();
    if (std::none_of(accounts.begin(), accounts.end(), [slot](const AccountEntry &account) { return account.slot == slot; }))
        co_return AccountSwitchOutcome::unavailable;
    if (slot == m_all.accounts.activeSlot() && !m_isSwitching)
        co_return AccountSwitchOutcome::done;
    if (const auto obstacle = blocker(interruptSends))
        co_return AccountSwitchOutcome(*obstacle);
    m_returnSlot.reset();
    co_await move(slot);
    co_return AccountSwitchOutcome::done;
}

QCoro::Task<AccountSwitchOutcome> AccountSwitcher::beginAddAccount()
{
    const auto slot = m_all.accounts.freeSlot();
    if (!m_all.accounts.active() || !slot)
        co_return AccountSwitchOutcome::unavailable;
    if (const auto obstacle = blocker())
        co_return AccountSwitchOutcome(*obstacle);
    m_returnSlot = m_all.accounts.activeSlot();             // the sign-in screen names it as soon as it shows
    co_await move(*slot);
    co_return AccountSwitchOutcome::done;
}

// The active slot may have a remembered account whose token is gone: then there is a way back from its sign-in, too.
std::optional<AccountEntry> AccountSwitcher::returnAccount() const
{
    const QList<AccountEntry> others = m_all.accounts.others();
    if (m_all.auth.state() == AuthState::authenticated || others.isEmpty())
        return std::nullopt;
    const auto origin = std::find_if(others.begin(), others.end(),
                                     [this](const AccountEntry &account) { return account.slot == m_returnSlot; });
    return origin == others.end() ? others.first() : *origin;
}

QCoro::Task<> AccountSwitcher::cancelAddAccount()
{
    const auto account = returnAccount();
    if (!account || blocker(true))
        co_return;
    m_returnSlot.reset();
    co_await move(account->slot);
}

QCoro::Task<> AccountSwitcher::move(int slot)
{
    m_all.auth.beginAccountTransition();
    DebugLogService::auth(u"account switch: slot %1 → %2"_s.arg(m_all.accounts.activeSlot()).arg(slot));
    return guarded([this, slot] { return exchange(slot); });
}

// Whatever happens, the program can be used afterwards.
QCoro::Task<> AccountSwitcher::guarded(std::function<QCoro::Task<>()> change)
{
    const Turn life = m_life.current();
    m_isSwitching = true;
    std::exception_ptr failure;
    try {
        co_await change();
    } catch (...) {
        failure = std::current_exception();
        DebugLogService::error(u"account switch failed: "_s + errorText(failure));
    }
    if (!life.isCurrent())
        co_return;
    m_isSwitching = false;
    m_all.socket.releaseAccountChangeHold();
    m_all.auth.endAccountTransition();
    if (failure)
        std::rethrow_exception(failure);
}

QCoro::Task<> AccountSwitcher::exchange(int slot)
{
    const Turn life = m_life.current();
    co_await suspend();
    if (life.isCurrent())
        co_await activate(slot);
}

// Says goodbye with the old account's token, then empties what is held of it in memory. What is stored stays.
QCoro::Task<> AccountSwitcher::suspend()
{
    SessionProviders &all = m_all;
    return quietly().run(std::vector<Step>{
        {"goodbye", [this] { return sayGoodbye(); }},
        {"socket", [&all] { return all.socket.disconnectForAccountChange(); }},
        {"contacts", [&all] { all.contacts.reset(); }},
        {"pins", [&all] { all.pinnedMessages.resetForAccount(); }},
        {"nicknames", [&all] { all.nicknames.clear(); }},
        {"volatile", [&all] { all.forgetAccount(); }},
        {"chat", [&all] { return all.chat.reset(false); }},
        {"v2 capabilities", [&all] { all.engine.sync.capabilities.reset(); }},
        {"sync", [this] { return pauseSync(); }},
    }, m_life.current());
}

QCoro::Task<> AccountSwitcher::sayGoodbye()
{
    SessionProviders &all = m_all;
    return quietly().runTogether(std::vector<Step>{
        {"unfocus", [&all] { return all.chatService.unfocus(all.socket.socketId()); }, goodbyeLimit},
        {"session", [&all] { return all.engine.sync.sessions.disconnect(); }, goodbyeLimit},
        {"offline", [&all] { return all.api.notifyOffline(); }, goodbyeLimit},
    });
}

QCoro::Task<> AccountSwitcher::pauseSync()
{
    m_all.engine.sync.worker.stop();
    return m_all.engine.sync.applier.pause();
}

QCoro::Task<> AccountSwitcher::activate(int slot)
{
    const Turn life = m_life.current();
    EventSync &sync = m_all.engine.sync;
    m_all.accounts.setActive(slot);
    m_all.api.accountChanged();
    m_all.engine.database.activate(m_all.accounts.scope());
    co_await sync.stack.rebind();
    if (!life.isCurrent())
        co_return;
    sync.applier.start();
    sync.worker.start();
    m_all.socket.releaseAccountChangeHold();
    inBackground(m_all.transcripts.reloadFromDb());
    m_all.unread.reset();

    const QString token = co_await m_all.api.token();
    if (!life.isCurrent())
        co_return;
    if (token.isEmpty()) {                      // a PIN would lock the sign-in, and may be lost like the token
        m_all.security.forgetAccount();
    } else {
        const Step security("security", [this] { return m_all.security.reloadForAccount(); });
        co_await quietly().run(security);
    }
    if (life.isCurrent())
        co_await m_all.auth.adoptActiveAccount();
}

QCoro::Task<> AccountSwitcher::afterSessionEnded()
{
    m_returnSlot.reset();
    if (!m_all.accounts.others().isEmpty())
        return guarded([this] { return continueElsewhere(); });
    m_all.accounts.forget(m_all.accounts.activeSlot());
    return done();
}

// What still runs must not take the next slot for its own: it ends before the registry moves on.
QCoro::Task<> AccountSwitcher::continueElsewhere()
{
    const Turn life = m_life.current();
    SessionProviders &all = m_all;
    const int ended = all.accounts.activeSlot();
    const Step socket("socket", [&all] { return all.socket.disconnectForAccountChange(); });
    co_await quietly().run(socket);
    co_await pauseSync();
    if (!life.isCurrent())
        co_return;
    const int next = all.accounts.forget(ended);
    DebugLogService::auth(u"account ended: slot %1 → continue on %2"_s.arg(ended).arg(next));
    co_await activate(next);
}

#include "logout_service.h"

#include "account_switcher.h"
#include "auth_provider.h"
#include "database/media_dims_cache.h"
#include "providers/chat/chat_engine.h"
#include "providers/session_providers.h"
#include "security_provider.h"
#include "utils/debug_log_service.h"
#include "utils/step_runner.h"

namespace {

void logFailure(const QString &step, const QString &error)
{
    DebugLogService::error(QStringLiteral("logout step \"%1\" failed: %2").arg(step, error));
}

} // namespace

QCoro::Task<> LogoutService::performFullLogout()
{
    return endSession(userRequested);
}

QCoro::Task<> LogoutService::endExpiredSession()
{
    return endSession(sessionExpired);
}

QCoro::Task<> LogoutService::deleteAccountAndEndSession()
{
    const Turn life = m_life.current();
    co_await m_all.auth.deleteAccountOnServer();
    if (life.isCurrent())
        co_await endSession(accountDeleted);
}

QCoro::Task<> LogoutService::endSession(Reason reason)
{
    if (m_isRunning || m_all.switcher.isSwitching())        // then its account is being left, or gone already
        co_return;
    const Turn life = m_life.current();
    m_isRunning = true;
    static constexpr const char *names[] = {"userRequested", "sessionExpired", "accountDeleted"};
    DebugLogService::auth(QStringLiteral("endSession: ") + QLatin1String(names[reason]));
    SessionProviders &all = m_all;
    if (!all.accounts.others().isEmpty())
        all.auth.beginAccountTransition();
    const std::vector<Step> steps{
        {"contacts", [&all] { all.contacts.reset(); }},
        {"pins", [&all] { all.pinnedMessages.clear(); }},
        {"nicknames", [&all] { all.nicknames.clear(); }},
        {"security", [&all] { return all.security.clearAll(); }},
        {"media dims", [&all] { all.mediaDims.clearAll(); }},
        {"volatile", [&all] { all.endAccount(); }},
        {"chat", [&all] { return all.chat.reset(); }},
        {"socket", [&all] { return all.socket.disconnectForAccountChange(); }},      // or it brings back what is wiped
        {"v2 capabilities", [&all] { all.engine.sync.capabilities.reset(); }},
        {"auth", [&all, reason] {
             if (reason == userRequested)
                 return all.auth.logout();
             all.auth.forceUnauthenticated();
             return done();
         }},
        {"signed out", [&all] { all.api.setSignedOut(); }},
        {"prefs", [&all] {
             const auto removed = sweepAccountPrefs(all.preferences, all.accounts.scope());
             DebugLogService::auth(QStringLiteral("endSession: swept %1 prefs key(s)").arg(removed.size()));
         }},
        {"accounts", [&all] { return all.switcher.afterSessionEnded(); }},
    };
    co_await StepRunner(logFailure).run(steps, life);
    if (!life.isCurrent())
        co_return;
    m_isRunning = false;
    all.socket.releaseAccountChangeHold();
    all.auth.endAccountTransition();
}

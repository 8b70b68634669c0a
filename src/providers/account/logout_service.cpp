#include "logout_service.h"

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

QCoro::Task<> LogoutService::endExpiredSession()
{
    DebugLogService::auth("endSession: sessionExpired");
    SessionProviders &all = m_providers;
    return StepRunner(logFailure).run(std::vector<Step>{
        {"contacts", [&all] { all.contacts.reset(); }},
        {"pins", [&all] { all.pinnedMessages.clear(); }},
        {"nicknames", [&all] { all.nicknames.clear(); }},
        {"security", [&all] { return all.security.clearAll(); }},
        {"media dims", [&all] { all.mediaDims.clearAll(); }},
        {"volatile", [&all] { return all.resetVolatile(); }},
        {"chat", [&all] { return all.chat.reset(); }},
        {"v2 capabilities", [&all] { all.engine.sync.capabilities.reset(); }},
        {"auth", [&all] { all.auth.forceUnauthenticated(); }},
        {"signed out", [&all] { all.api.setSignedOut(); }},
        {"prefs", [&all] {
             const auto removed = sweepAccountPrefs(all.preferences, all.accounts.scope());
             DebugLogService::auth(QStringLiteral("endSession: swept %1 prefs key(s)").arg(removed.size()));
         }},
        {"accounts", [&all] { all.accounts.forget(all.accounts.activeSlot()); }},
    });
}

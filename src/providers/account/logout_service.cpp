#include "logout_service.h"

#include "account_switcher.h"
#include "auth_provider.h"
#include "database/media_dims_cache.h"
#include "providers/chat/chat_engine.h"
#include "providers/chat/messages/pinned_messages_provider.h"
#include "providers/chat/people/contact_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/sending/message_actions.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/media/attachment_files.h"
#include "providers/session_providers.h"
#include "providers/shell/cache_settings_provider.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_upload_provider.h"
#include "security_provider.h"
#include "services/account/account_prefs.h"
#include "services/sync/event_sync.h"
#include "services/sync/v2_stack.h"
#include "services/transport/api_service.h"
#include "services/transport/arriving_films.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/step_runner.h"

namespace {

constexpr milliseconds longestLook{1000};                   // the user waits
const auto forgetAllKey = QStringLiteral("session_forgets_all");

void logFailure(const QString &step, const QString &error)
{
    DebugLogService::error(QStringLiteral("logout step \"%1\" failed: %2").arg(step, error));
}

} // namespace

QCoro::Task<> LogoutService::finished() const
{
    return m_running ? m_running->task() : done();
}

// What the user has done just now gets its chance first, and so do deletions that could still be undone.
QCoro::Task<bool> LogoutService::losesSomething()
{
    const Turn life = m_life.current();
    m_all.chat.actions().leave();
    const auto sent = inBackground(withLimit(m_all.engine.sendLast(), longestLook));
    co_await sent;
    if (!life.isCurrent())
        co_return false;
    if (m_all.accountHold() == AccountHold::sending || m_all.chat.sender().hasActiveSends() || m_all.engine.sync.worker.isSendingText()
        || m_all.stories.uploads.currentInFlight()) {
        co_return true;
    }
    try {
        co_return co_await withLimit(m_all.stack.outbox().hasUnsent(), longestLook);
    } catch (const std::exception &error) {
        logFailure(QStringLiteral("unsent"), QString::fromUtf8(error.what()));
    }
    co_return true;                                         // nobody knows: who leaves all the same says so
}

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
    if (m_isDeleting)
        co_return;
    const Turn life = m_life.current();
    m_isDeleting = true;
    std::exception_ptr refusal;
    try {
        co_await m_all.auth.deleteAccountOnServer();
    } catch (...) {
        refusal = std::current_exception();
    }
    if (life.isCurrent())
        m_isDeleting = false;
    if (refusal)
        std::rethrow_exception(refusal);
    if (life.isCurrent())
        co_await endSession(accountDeleted);
}

QCoro::Task<> LogoutService::finishInterrupted()
{
    return m_all.accounts.isEnding() ? endSession(interrupted) : done();
}

QCoro::Task<> LogoutService::endSession(Reason reason)
{
    if (isRunning() || m_all.switcher.isSwitching())        // then its account is being left, or gone already
        co_return;
    const Turn life = m_life.current();
    Deferred<> end;
    m_running = end;
    static constexpr const char *names[] = {"userRequested", "sessionExpired", "accountDeleted", "interrupted"};
    DebugLogService::auth(QStringLiteral("endSession: ") + QLatin1String(names[reason]));
    SessionProviders &all = m_all;
    // Also for the next start. A deleted account's token may be refused before the deletion is answered.
    if (reason == userRequested || reason == accountDeleted || m_isDeleting)
        AccountPrefs(all.preferences, all.accounts.scope()).setBool(forgetAllKey, true);
    all.accounts.beginEnding();
    all.preferences.flush();                                // whatever happens now, the next start finishes it
    if (!all.accounts.others().isEmpty())
        all.auth.beginAccountTransition();
    co_await clear(reason);
    if (!life.isCurrent())
        co_return;
    const std::vector<Step> steps{
        {"prefs", [&all] {
             const auto removed = sweepAccountPrefs(all.preferences, all.accounts.scope());
             DebugLogService::auth(QStringLiteral("endSession: swept %1 prefs key(s)").arg(removed.size()));
         }},
        {"accounts", [&all] { return all.switcher.afterSessionEnded(); }},
    };
    co_await StepRunner(logFailure).run(steps, life);
    if (!life.isCurrent())
        co_return;
    m_running.reset();
    all.socket.releaseAccountChangeHold();
    all.auth.endAccountTransition();
    end.resolve();
}

// What is in memory goes within this call, and the sign-in shows. Until then the session can still say goodbye.
QCoro::Task<> LogoutService::clear(Reason reason)
{
    SessionProviders &all = m_all;
    const bool isLast = all.accounts.others().isEmpty();    // the files are everybody's
    // Whoever didn't want to leave finds what was still to be sent when they sign in again.
    const bool forgetsAll = AccountPrefs(all.preferences, all.accounts.scope()).getBool(forgetAllKey).value_or(false);
    return StepRunner(logFailure).runTogether(std::vector<Step>{
        {"contacts", [&all] { all.contacts.reset(); }},
        {"pins", [&all] { all.pinnedMessages.clear(); }},
        {"nicknames", [&all] { all.nicknames.clear(); }},
        {"security", [&all] { return all.security.clearAll(); }},
        {"media dims", [&all] { all.mediaDims.clearAll(); }},
        {"volatile", [&all, forgetsAll] { forgetsAll ? all.endAccount() : all.forgetAccount(); }},
        {"chat", [&all, forgetsAll] { return forgetsAll ? all.chat.reset() : all.chat.resetButUnsent(); }},
        {"socket", [&all] { return all.socket.disconnectForAccountChange(); }},      // or it brings back what is wiped
        {"v2 capabilities", [&all] { all.engine.sync.capabilities.reset(); }},
        {"auth", [&all, reason] { return reason == userRequested ? all.auth.logout() : all.auth.forceUnauthenticated(); }},
        {"signed out", [&all] { all.api.setSignedOut(); }},
        {"films", [&all, isLast] {
             if (isLast)
                 all.arrivingFilms.endAll();
         }},
        {"pictures", [&all, isLast] { return isLast ? all.cacheSettings.clearCache() : done(); }},
        {"opened files", [&all, isLast] {
             if (isLast)
                 all.attachmentFiles.removeCopies();
         }},
    });
}

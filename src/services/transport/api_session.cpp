/*
 * Caches one token together with its slot, reads it from the secure store when needed, and checks
 * a 401 before giving the session up. Two counters guard what runs across a co_await: a step of
 * m_account makes the callers of a session stale, a step of m_tokens only outdates readings of the
 * store. A refusal goes from refused() through confirm() to forgetToken() and onEnded.
 */
#include "api_session.h"

#include "config/api_config.h"
#include "utils/debug_log_service.h"

using namespace std::chrono_literals;

ApiSession::ApiSession(SecureStore &secrets, const AccountRegistry &accounts, DeviceIdentity &device, HttpClient &http)
    : m_secrets(secrets), m_accounts(accounts), m_device(device), m_http(http)
{
}

QCoro::Task<ApiSession::Caller> ApiSession::caller()
{
    // Taken before the token is awaited: taken afterwards, the turn could belong to a newer
    // session than the token.
    const Turn account = m_account.current();
    const QString token = co_await this->token();
    if (!account.isCurrent())
        throw AccountSwitchedException();
    co_return Caller{account, token};
}

void ApiSession::accountChanged()
{
    endSession();
    m_tokens.next();
    m_token.reset();
    m_isSignedOut = false;
}

// Whoever comes next gets no answer to what was asked before.
void ApiSession::endSession()
{
    m_account.next();
    m_confirmedAt.reset();
    // A confirm() under way finds its turn over and returns without touching the flag, so it has
    // to be cleared here.
    m_isConfirming = false;
    m_http.renew();
}

QCoro::Task<QString> ApiSession::token()
{
    try {
        co_return co_await tokenOf(m_accounts.scope());
    } catch (const SecureStoreError &error) {
        DebugLogService::error(QStringLiteral("token: ") + error.what());
    }
    co_return QString();
}

QCoro::Task<QString> ApiSession::tokenOf(AccountScope scope)
{
    // An empty token is cached too, so a signed-out slot is not read from the store again.
    if (m_token && m_token->slot == scope.slot())
        co_return QString(m_token->token);          // a copy: co_return would empty the member
    const Turn turn = m_tokens.current();
    const std::optional<QString> stored = co_await m_secrets.read(scope.tokenKey());
    const QString token = stored.value_or(QString());
    // Only the active account is cached, and only if no setToken() or switch came in between. The
    // caller gets what was read in either case.
    if (turn.isCurrent() && scope == m_accounts.scope())
        m_token = {scope.slot(), token};
    co_return token;
}

QCoro::Task<> ApiSession::setToken(QString token)
{
    const AccountScope scope = m_accounts.scope();
    // Replacing "a" by "b" or by nothing ends the session; setting "a" again, or a first token
    // while none is cached, does not.
    if (const QString known = cachedToken(); !known.isEmpty() && known != token)
        endSession();
    m_tokens.next();                                // a reading under way is out of date
    // Cached before the store is touched, so cachedToken() already gives the new token while the
    // writing runs, and also if it fails.
    m_token = {scope.slot(), token};
    if (token.isEmpty())
        co_await m_secrets.remove(scope.tokenKey());
    else
        co_await m_secrets.write(scope.tokenKey(), token);
}

QString ApiSession::cachedToken() const
{
    return m_token && m_token->slot == m_accounts.activeSlot() ? m_token->token : QString();
}

QCoro::Task<Headers> ApiSession::deviceHeader()
{
    Headers headers;
    try {
        const QString id = co_await m_device.get();
        headers = {{"X-Kolta-Device-Id", id.toUtf8()}};
    } catch (const SecureStoreError &error) {
        DebugLogService::error(QStringLiteral("[deviceIdHeader] failed: %1 — sending without device id").arg(error.what()));
    }
    co_return headers;
}

QCoro::Task<Headers> ApiSession::headersOf(AccountScope scope)
{
    // Decided before the wait, during which another account may become the active one.
    const bool isActive = scope == m_accounts.scope();
    const Turn stay = m_accounts.stay(scope.slot());
    const QString token = co_await tokenOf(scope);
    if (!stay.isCurrent())
        throw AccountSwitchedException();
    if (token.isEmpty())
        throw ApiException("Not signed in", 401);
    Headers headers = bearer(token);
    if (!isActive)
        headers.emplaceBack("X-Kolta-Background", "1");
    co_return headers;
}

QCoro::Task<Headers> ApiSession::deviceHeaderOf(AccountScope scope)
{
    // Unlike in deviceHeader(), a failure to get the id goes through to the caller.
    const QString id = co_await m_device.getFor(scope);
    co_return Headers{{"X-Kolta-Device-Id", id.toUtf8()}};
}

Headers ApiSession::bearer(const QString &token)
{
    if (token.isEmpty())
        return {};
    return {{"Authorization", "Bearer " + token.toUtf8()}};
}

void ApiSession::signedIn()
{
    m_isSignedOut = false;
    m_signedInAt = Clock::current().elapsed();
    m_confirmedAt.reset();
}

void ApiSession::refused(const QString &token)
{
    // A refusal of another token, or of none, says nothing about this session.
    const bool isOurs = !token.isEmpty() && token == cachedToken();
    // With a sign-in at 100 s, a 401 at 103 s is passed over and one at 105 s is checked. After
    // `/me` has succeeded, refusals are passed over for 15 s.
    if (isOurs && !m_isSignedOut && !m_isConfirming && isDue(m_signedInAt, 5s) && isDue(m_confirmedAt, 15s))
        confirm(token);
}

bool ApiSession::isDue(const std::optional<milliseconds> &since, milliseconds pause) const
{
    return !since || Clock::current().elapsed() - *since >= pause;
}

QCoro::Task<> ApiSession::confirm(QString token)
{
    // Set before the first co_await, so that refusals arriving meanwhile start no second check.
    m_isConfirming = true;
    const Turn account = m_account.current();
    std::optional<HttpAnswer> answer;
    try {
        const Headers json{{"Accept", "application/json"}, {"Content-Type", "application/json"}};
        const HttpRequest request{"GET", QUrl(ApiConfig::current().baseUrl + "/me"), json + bearer(token), nullptr};
        answer = co_await m_http.send(request);
    } catch (const TransportException &failure) {
        DebugLogService::auth(QStringLiteral("401 not confirmed: ") + failure.what());
    }
    // The flag may by now belong to a check of the next session, so it is left alone.
    if (!account.isCurrent())
        co_return;
    m_isConfirming = false;
    if (answer && answer->isSuccess())
        m_confirmedAt = Clock::current().elapsed();
    // Only a 401 from `/me` itself ends the session. No answer, or a 500, leaves the token in
    // place, and a later refusal may check again.
    if (!answer || answer->status != 401 || m_isSignedOut || token != cachedToken())
        co_return;

    DebugLogService::auth(QStringLiteral("401 confirmed: the session is over"));
    m_isSignedOut = true;
    // Not awaited: the task runs at once up to its first suspension, so the cached token is
    // already gone when onEnded runs.
    forgetToken();
    if (onEnded)
        onEnded();
}

QCoro::Task<> ApiSession::forgetToken()
{
    // Nobody awaits this task, so a store failure is caught and logged here. The cached token is
    // empty even then.
    try {
        co_await setToken(QString());
    } catch (const SecureStoreError &error) {
        DebugLogService::error(QStringLiteral("token not deleted: ") + error.what());
    }
}

QCoro::Task<HttpAnswer> answerFor(Turn account, QCoro::Task<HttpAnswer> exchange)
{
    HttpAnswer answer;
    try {
        answer = co_await exchange;
    } catch (const TransportException &) {
        // A transport failure after a switch is reported as the switch below, not as a failed
        // exchange.
        if (account.isCurrent())
            throw;
    }
    if (!account.isCurrent())
        throw AccountSwitchedException();
    co_return answer;
}

#include "auth_provider.h"

#include "database/database_service.h"
#include "database/media_dims_cache.h"
#include "services/chat/chat_service.h"
#include "services/chat/contact_events.h"
#include "services/transport/api_service.h"
#include "services/transport/web_socket_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/json.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;

namespace {

const auto cachedUserKey = QStringLiteral("cached_user_json");
const auto sessionIsOver = QStringLiteral("Unauthenticated.");      // as the service puts it
constexpr milliseconds refreshPause = 120s;
constexpr milliseconds refusalPause = 800ms;        // before a refused token is tried once more

QList<AccountScope> freeScopes(const AccountRegistry &accounts)
{
    QList<AccountScope> free;
    for (int slot = 0; slot < AccountScope::slotCount; ++slot)
        free.append(AccountScope(slot));
    for (const AccountEntry &account : accounts.accounts())
        free.removeOne(account.scope());
    return free;
}

void logUser(const char *when, const User &user)
{
    qInfo().noquote() << QStringLiteral("[Auth] %1: user=%2").arg(QLatin1String(when)).arg(user.id);
}

} // namespace

AuthProvider::AuthProvider(AuthServices services, QObject *parent)
    : QObject(parent), m_services(std::move(services)), m_service(m_services.api, m_services.device)
{
    connect(&m_services.contacts, &ContactEvents::userPatched, this, &AuthProvider::applyPatch);
}

QCoro::Task<> AuthProvider::checkAuth(bool offline)
{
    const Turn life = m_life.current();
    const Turn run = begin();
    const Turn session = m_sessions.current();
    bool isSettled = false;
    if (!offline)
        isSettled = co_await checkOnline(session);
    if (!life.isCurrent())
        co_return;
    if (!isSettled)
        co_await checkOffline(session);
    if (!life.isCurrent())
        co_return;
    if (session.isCurrent() && m_state == AuthState::authenticated && m_user) {
        inBackground(m_services.database.setOwner(m_user->id));
        rememberAccount();
    }
    end(run);
}

QCoro::Task<bool> AuthProvider::checkOnline(Turn session)
{
    try {
        const std::optional<User> user = co_await m_service.getCurrentUser();
        if (session.isCurrent()) {
            settle(user);
            if (user) {
                logUser("checkAuth", *user);
                DebugLogService::general(QStringLiteral("me: /me on start id=%1").arg(user->id));
            }
        }
        co_return true;
    } catch (const ApiException &refusal) {
        if (refusal.status != 401)
            co_return false;
    } catch (const std::exception &failure) {
        DebugLogService::auth(QStringLiteral("/me not reached: ") + failure.what());
        co_return false;
    }

    qInfo("[Auth] checkAuth: 401 — retrying once before logout");
    co_await sleepFor(refusalPause);
    if (!session.isCurrent())
        co_return true;
    std::optional<User> user;
    try {
        user = co_await m_service.getCurrentUser();
        if (user)
            qInfo("[Auth] checkAuth retry: OK");
    } catch (const std::exception &failure) {
        qInfo("[Auth] checkAuth retry failed: %s — logging out", failure.what());
    }
    if (session.isCurrent())
        settle(user);
    co_return true;
}

QCoro::Task<> AuthProvider::checkOffline(Turn session)
{
    const QString token = co_await m_services.api.token();
    if (!session.isCurrent())
        co_return;
    if (!token.isEmpty())
        m_user = cachedUser();
    m_state = !token.isEmpty() && m_user ? AuthState::authenticated : AuthState::unauthenticated;
}

void AuthProvider::settle(const std::optional<User> &user)
{
    m_user = user;
    m_state = user ? AuthState::authenticated : AuthState::unauthenticated;
    if (!user)
        return;
    m_lastUserRefresh = Clock::current().elapsed();
    cacheUser();
    emit animationsWanted();
}

QCoro::Task<bool> AuthProvider::login(QString login, QString password)
{
    return signIn([=, this] { return m_service.login(login, password); });
}

QCoro::Task<bool> AuthProvider::loginWithSession(QString token, User user)
{
    return signIn([=, this] { return takeOver(token, user); });
}

QCoro::Task<User> AuthProvider::takeOver(QString token, User user)
{
    co_await m_services.api.setToken(token);
    co_return User(user);
}

QCoro::Task<bool> AuthProvider::signIn(SessionOpener openSession)
{
    const Turn life = m_life.current();
    ++m_signIns;
    const bool isIn = co_await trySignIn(openSession);
    if (life.isCurrent())
        --m_signIns;
    co_return bool(isIn);
}

QCoro::Task<bool> AuthProvider::trySignIn(SessionOpener openSession)
{
    m_error.clear();
    const Turn life = m_life.current();
    const Turn run = begin();
    const Turn session = m_sessions.next();     // a check that still runs knows of the token before
    QString error;
    try {
        // What somebody else left here must be gone before the next one's chats arrive. Only what is still to be sent
        // waits for the same person.
        co_await m_services.neighbours.slotIsFree();
        if (!life.isCurrent())
            co_return false;
        co_await m_services.database.clearAll(true);
        if (!life.isCurrent())
            co_return false;
        preferences().remove(cachedUserKey);        // or the next start might take the new token for theirs
        m_services.preferences.flush();
        emit emptied();
        m_services.mediaDims.clearAll();
        const User user = co_await openSession();
        if (!life.isCurrent())
            co_return false;
        co_return co_await adopt(user, run);
    } catch (...) {
        error = failureText(std::current_exception());
    }
    if (!life.isCurrent())
        co_return false;
    end(run, session.isCurrent() ? error : QString());
    co_return false;
}

QCoro::Task<bool> AuthProvider::adopt(User user, Turn run)
{
    const Turn life = m_life.current();
    const auto known = m_services.accounts.entryForUser(user.id);
    QString obstacle;
    if (known && known->slot != m_services.accounts.activeSlot()) {
        obstacle = fixedText<"accountIsAlreadyHere">();
    } else {
        try {
            co_await m_services.database.fetchUnsent(user.id, freeScopes(m_services.accounts));
            if (!life.isCurrent())
                co_return false;
            co_await m_services.database.setOwner(user.id);         // or they would send what somebody else has written
        } catch (...) {
            obstacle = failureText(std::current_exception());
        }
    }
    if (!life.isCurrent())
        co_return false;
    if (!obstacle.isNull()) {
        inBackground(m_service.logout(m_services.api.cachedToken()));
        const auto forgotten = inBackground(m_services.api.setToken(QString()));
        co_await forgotten;
        if (life.isCurrent())
            end(run, obstacle);
        co_return false;
    }
    co_await m_services.neighbours.forgetLostPin();
    if (!life.isCurrent())
        co_return false;

    m_sessions.next();
    m_user = user;
    logUser("login", user);
    DebugLogService::general(QStringLiteral("me: login id=%1").arg(user.id));
    m_state = AuthState::authenticated;
    ++m_loginCounter;
    cacheUser();
    m_services.api.resetLogoutFlag();
    emit pushesWanted();
    emit animationsWanted();
    end(run);
    co_return true;
}

QCoro::Task<std::optional<Registration>> AuthProvider::registerAccount(QString name, QString email, QString password,
                                                                       QString birthDate)
{
    m_error.clear();
    const Turn life = m_life.current();
    const Turn run = begin();
    std::optional<Registration> registration;
    QString error;
    try {
        registration = co_await m_service.registerAccount(name, email, password, birthDate);
    } catch (...) {
        error = failureText(std::current_exception());
    }
    if (life.isCurrent())
        end(run, error);
    co_return std::optional(registration);
}

void AuthProvider::clearError()
{
    if (m_error.isNull())
        return;
    m_error = QString();
    emit changed();
}

void AuthProvider::noteExpiry()
{
    m_error = sessionIsOver;
    emit changed();
}

QCoro::Task<> AuthProvider::logout()
{
    auto unfocused = m_services.chats.unfocus(m_services.socket.socketId());
    m_services.socket.disconnect();
    const Deferred<> farewell;
    m_farewell = farewell;
    detail::forward(sayFarewell(std::move(unfocused), m_services.api.cachedToken()), farewell);
    return forceUnauthenticated();
}

QCoro::Task<> AuthProvider::forceUnauthenticated()
{
    auto forgotten = m_services.api.setToken(QString());
    becomeSignedOut();
    return forgotten;
}

// The last one ends the token. The service may be out of reach: nobody waits for it.
QCoro::Task<> AuthProvider::sayFarewell(QCoro::Task<> unfocused, QString session)
{
    if (session.isEmpty())
        co_return;
    const Turn life = m_life.current();
    const auto unregistered = m_services.neighbours.unregisterPushToken(session);      // soon another slot is the active one
    co_await unfocused;
    co_await unregistered;
    if (!life.isCurrent())
        co_return;
    const auto told = inBackground(m_service.logout(session));
    co_await told;
}

QCoro::Task<> AuthProvider::farewell() const
{
    return m_farewell ? m_farewell->task() : done();
}

QCoro::Task<> AuthProvider::deleteAccountOnServer()
{
    const Turn life = m_life.current();
    const Turn session = m_sessions.current();
    const auto unregistered = inBackground(m_services.neighbours.unregisterPushToken(m_services.api.cachedToken()));
    co_await unregistered;
    if (!session.isCurrent())                   // or whoever is signed in by now would be deleted
        throw AccountSwitchedException();
    std::exception_ptr refusal;
    try {
        co_await m_service.deleteAccount();
    } catch (...) {
        refusal = std::current_exception();
    }
    if (refusal) {
        if (life.isCurrent())
            emit pushesWanted();
        std::rethrow_exception(refusal);
    }
    if (life.isCurrent())
        m_services.socket.disconnect();     // not before: it would forget the chats it listens to
}

QCoro::Task<> AuthProvider::adoptActiveAccount()
{
    const Turn session = m_sessions.next();
    ++m_loginCounter;
    m_error = QString();
    m_user.reset();
    m_storageQuota.reset();
    m_state = AuthState::unauthenticated;       // told only once it is known who is signed in here

    const QString token = co_await m_services.api.token();
    if (!session.isCurrent())
        co_return;
    if (!token.isEmpty())
        m_user = cachedUser();
    if (m_user) {
        m_state = AuthState::authenticated;
        inBackground(m_services.database.setOwner(m_user->id));
        rememberAccount();
    } else if (!token.isEmpty()) {
        co_await checkAuth();
    }
    if (!session.isCurrent())
        co_return;
    m_inAccountTransition = false;
    // Whoever is remembered here has never signed out. The session may have ended while another account was in the window.
    const bool isOver = m_services.api.cachedToken().isEmpty() && m_services.accounts.active();
    end(m_runs.next(), isOver ? sessionIsOver : QString());
    if (m_state != AuthState::authenticated)
        co_return;
    refreshUser();
    emit pushesWanted();
}

void AuthProvider::beginAccountTransition()
{
    m_sessions.next();                          // what is still asked for the old account comes too late
    setAccountTransition(true);
}

void AuthProvider::setAccountTransition(bool isOn)
{
    if (std::exchange(m_inAccountTransition, isOn) != isOn)
        emit changed();
}

QCoro::Task<> AuthProvider::refreshUser()
{
    const Turn session = m_sessions.current();
    const Turn record = m_records.current();
    std::optional<User> user;
    try {
        user = co_await m_service.getCurrentUser();
    } catch (const std::exception &failure) {
        DebugLogService::auth(QStringLiteral("user not refreshed: ") + failure.what());
    }
    if (!user || !session.isCurrent())
        co_return;
    if (!record.isCurrent()) {                  // the answer may not know of what has changed meanwhile
        co_await refreshUser();
        co_return;
    }
    m_lastUserRefresh = Clock::current().elapsed();
    if (m_user && m_user->name != user->name)
        DebugLogService::general(QStringLiteral("me: /me has another name"));
    updateUser(*user);
}

QCoro::Task<> AuthProvider::refreshUserIfStale()
{
    const bool isFresh = m_lastUserRefresh && Clock::current().elapsed() - *m_lastUserRefresh < refreshPause;
    if (m_state == AuthState::authenticated && !isFresh)
        co_await refreshUser();
}

void AuthProvider::updateUser(const User &user)
{
    if (m_inAccountTransition)                  // it would be stored as the next account
        return;
    m_records.next();
    m_user = user;
    cacheUser();
    emit changed();
}

void AuthProvider::applyPatch(const UserPatch &patch)
{
    if (!m_user || m_user->id != patch.userId)
        return;
    DebugLogService::general(QStringLiteral("me: patched via WS"));
    updateUser(patch.apply(*m_user));
}

QCoro::Task<> AuthProvider::fetchStorageQuota()
{
    const Turn session = m_sessions.current();
    try {
        const QJsonObject answer = co_await m_services.api.getStorageQuota();
        const StorageQuota quota = StorageQuota::fromJson(answer);
        if (!session.isCurrent())
            co_return;
        m_storageQuota = quota;
        emit changed();
    } catch (const std::exception &failure) {
        qWarning("Failed to fetch storage quota: %s", failure.what());
    }
}

// The latest run decides when the loading is over.
Turn AuthProvider::begin()
{
    m_isLoading = true;
    const Turn run = m_runs.next();
    emit changed();
    return run;
}

void AuthProvider::end(const Turn &run, const QString &error)
{
    if (run.isCurrent())
        m_isLoading = false;
    if (!error.isNull())
        m_error = error;
    emit changed();
}

AccountPrefs AuthProvider::preferences() const
{
    return {m_services.preferences, m_services.accounts.scope()};
}

std::optional<User> AuthProvider::cachedUser() const
{
    return json::readable<User>(json::parseObject(preferences().getString(cachedUserKey).value_or(QString()).toUtf8()));
}

void AuthProvider::cacheUser()
{
    // Whoever lost their token here has never signed out.
    if (const auto before = m_services.accounts.active(); before && before->userId != m_user->id)
        sweepAccountPrefs(m_services.preferences, m_services.accounts.scope());
    rememberAccount();
    preferences().setString(cachedUserKey, json::compact(m_user->toJson()));
}

void AuthProvider::rememberAccount()
{
    m_services.accounts.remember(m_user->id, m_user->name, m_user->zid, m_user->username, m_user->avatar);
}

void AuthProvider::becomeSignedOut()
{
    m_sessions.next();
    m_user.reset();
    m_storageQuota.reset();
    m_state = AuthState::unauthenticated;
    preferences().remove(cachedUserKey);
    emit changed();
}

#include "push_registration.h"

#include "config/app_version.h"
#include "services/transport/api_service.h"
#include "utils/background.h"
#include "utils/json.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

const auto pendingKey = u"kolta.push.pending_tokens.v1"_s;
const auto platformName = u"android"_s;

bool isRefusalOfOne(const std::exception_ptr &error)        // its session has ended; the others go on
{
    try {
        std::rethrow_exception(error);
    } catch (const ApiException &refusal) {
        return refusal.status == 401 || refusal.status == 403;
    } catch (...) {
        return false;
    }
}

QString textOf(const std::exception_ptr &error)
{
    try {
        std::rethrow_exception(error);
    } catch (const std::exception &failure) {
        return QString::fromUtf8(failure.what());
    }
}

} // namespace

std::optional<std::chrono::seconds> PushRegistration::Ladder::climb()
{
    if (timer.isActive())
        return std::nullopt;
    attempt = std::min(attempt + 1, rungs.size());
    return rungs[attempt - 1];
}

PushRegistration::PushRegistration(PushPort &push, ApiService &api, DeviceIdentity &device, AccountRegistry &accounts, Preferences &preferences)
    : m_push(push), m_api(api), m_device(device), m_accounts(accounts), m_preferences(preferences),
      m_tokenRetry{{5s, 15s, 30s, 60s, 120s, 300s}}, m_registerRetry{{10s, 30s, 60s, 120s, 300s}}
{
}

void PushRegistration::init()
{
    if (!m_push.hasService())
        return;
    const QJsonObject stored = json::parseObject(m_preferences.getString(pendingKey).value_or(QString()).toUtf8());
    for (auto entry = stored.begin(); entry != stored.end(); ++entry) {
        if (entry->isString())
            m_pending.append({entry.key(), entry->toString()});
    }
    m_push.onNewToken = [this](const QString &token) { inBackground(sendToken(token, platformName)); };
    if (!m_pending.isEmpty())
        scheduleTokenRetry();
}

QCoro::Task<> PushRegistration::registerToken()
{
    const Turn life = m_life.current();
    if (!m_push.hasService())
        co_return;
    try {
        const QString token = co_await m_push.token();
        if (!life.isCurrent())
            co_return;
        if (!token.isNull()) {
            co_await sendToken(token, platformName);
            co_return;
        }
        qWarning("🔔 ⚠️ FCM token is NULL — cannot register for push!");
    } catch (const std::exception &error) {
        qWarning("🔔 ❌ registerToken() error: %s", error.what());
    }
    if (life.isCurrent())
        scheduleRegisterRetry();
}

QCoro::Task<> PushRegistration::ensureTokenRegistered()
{
    const Turn life = m_life.current();
    if (!m_push.hasService())
        co_return;
    QString token;
    try {
        token = co_await m_push.token();
    } catch (const std::exception &error) {
        qWarning("🔔 ensureTokenRegistered error: %s", error.what());
    }
    if (!life.isCurrent())
        co_return;
    if (token.isNull())
        scheduleRegisterRetry();
    else
        co_await sendToken(token, platformName);
    if (life.isCurrent())
        co_await flushPending(token);
}

// One registration, for every account that wants pushes

QCoro::Task<> PushRegistration::sendToken(QString token, QString platform)
{
    const Turn life = m_life.current();
    std::exception_ptr failure;
    try {
        co_await bind(token, platform);
    } catch (...) {
        failure = std::current_exception();
    }
    if (!life.isCurrent())
        co_return;
    const auto isIt = [&](const Pending &pending) { return pending.token == token; };
    m_lastAt = Clock::current().now();
    m_lastOk = failure == nullptr;
    m_lastError = failure ? textOf(failure) : QString();
    if (failure) {
        if (std::none_of(m_pending.begin(), m_pending.end(), isIt))
            m_pending.append({token, platform});
        persist();
        DebugLogService::push(u"token register FAILED (%1): %2"_s.arg(platform, m_lastError));
        scheduleTokenRetry();
        co_return;
    }
    m_pending.removeIf(isIt);
    persist();
    m_registerRetry.attempt = 0;
    if (m_pending.isEmpty()) {
        m_tokenRetry.timer.stop();
        m_tokenRetry.attempt = 0;
    }
}

QCoro::Task<> PushRegistration::bind(QString token, QString platform)
{
    const Turn life = m_life.current();
    const QList<AccountEntry> accounts = m_accounts.accounts();
    if (accounts.isEmpty()) {
        const QJsonObject body = co_await bodyFor(m_accounts.scope(), token, platform, {});
        if (!life.isCurrent())
            co_return;
        co_await m_api.post("/device-token", body);
        DebugLogService::push(u"token registered (%1)"_s.arg(platform));
        co_return;
    }
    QList<AccountEntry> enabled;
    for (const AccountEntry &account : accounts) {
        if (account.notificationsOff)
            inBackground(unbind(account, token));
        else
            enabled.append(account);
    }
    co_await bindAccounts(enabled, token, platform);
}

// All of them are tried; what one of them failed with is thrown at the end.
QCoro::Task<> PushRegistration::bindAccounts(QList<AccountEntry> accounts, QString token, QString platform)
{
    const Turn life = m_life.current();
    QList<qint64> userIds;
    for (const AccountEntry &account : std::as_const(accounts))
        userIds.append(account.userId);
    const QString named = QString::fromUtf8(json::compact(json::array(userIds)));
    std::exception_ptr first;
    for (const AccountEntry &account : std::as_const(accounts)) {
        std::exception_ptr failure;
        try {
            const QJsonObject body = co_await bodyFor(account.scope(), token, platform, userIds);
            if (!life.isCurrent())
                co_return;
            co_await m_api.postForAccount(account.scope(), "/device-token", body);
        } catch (...) {
            failure = std::current_exception();
        }
        if (!life.isCurrent())
            co_return;
        const QString outcome = failure ? u"ОШИБКА: "_s + textOf(failure) : u"ok"_s;
        m_bindResults[account.userId] = u"%1 (%2)"_s.arg(outcome, Clock::current().now().toString(u"HH:mm:ss"_s));
        DebugLogService::push(u"token (%1) → user %2 (slot %3), device_user_ids=%4: %5"_s.arg(platform).arg(account.userId).arg(account.slot)
                                  .arg(named, outcome));
        if (failure && !first && !isRefusalOfOne(failure))
            first = failure;
    }
    if (first)
        std::rethrow_exception(first);
}

QCoro::Task<QJsonObject> PushRegistration::bodyFor(AccountScope scope, QString token, QString platform, QList<qint64> userIds)
{
    const QString device = co_await m_device.getFor(scope);
    QJsonObject body{{"token", token}, {"platform", platform}, {"app_version", AppVersion::current().version}, {"device_id", device}};
    if (!userIds.isEmpty())
        body.insert("device_user_ids", json::array(userIds));
    co_return body;
}

QCoro::Task<> PushRegistration::unbind(AccountEntry account, QString token)
{
    const Turn life = m_life.current();
    try {
        const QString device = co_await m_device.getFor(account.scope());
        if (!life.isCurrent())
            co_return;
        const QJsonObject body{{"token", token}, {"device_id", device}};
        co_await m_api.postForAccount(account.scope(), "/device-token/remove", body);
        DebugLogService::push(u"token unbound from user %1 (notifications off)"_s.arg(account.userId));
    } catch (const std::exception &error) {
        DebugLogService::push(u"token unbind from user %1 FAILED: %2"_s.arg(account.userId).arg(QString::fromUtf8(error.what())));
    }
}

QCoro::Task<> PushRegistration::unregisterToken(QString session)
{
    const Turn life = m_life.current();
    const AccountScope account = m_accounts.scope();        // another one may follow at once
    if (!m_push.hasService())
        co_return;
    try {
        const QString token = co_await m_push.token();
        if (token.isNull() || !life.isCurrent())
            co_return;
        const QString device = co_await m_device.getFor(account);
        if (!life.isCurrent())
            co_return;
        const QJsonObject body{{"token", token}, {"device_id", device}};
        co_await m_api.postForEnded(session, "/device-token/remove", body);
    } catch (const std::exception &error) {
        qWarning("🔔 ❌ unregisterToken() error: %s", error.what());
    }
}

// What has yet to succeed

QCoro::Task<> PushRegistration::flushPending(QString skipped)
{
    const Turn life = m_life.current();
    if (m_pending.isEmpty())
        co_return;
    try {
        const QString token = co_await m_push.token();
        if (life.isCurrent() && !token.isNull() && m_pending.removeIf([&](const Pending &pending) { return pending.token != token; }) > 0)
            persist();
    } catch (const std::exception &) {                      // then all of them are tried
    }
    if (!life.isCurrent())
        co_return;
    const QList<Pending> pending = m_pending;
    for (const Pending &one : pending) {
        if (one.token == skipped)
            continue;
        co_await sendToken(one.token, one.platform);
        if (!life.isCurrent())
            co_return;
    }
}

void PushRegistration::scheduleTokenRetry()
{
    if (m_pending.isEmpty())
        return;
    if (const auto delay = m_tokenRetry.climb())
        m_tokenRetry.timer.start(*delay, [this] { inBackground(flushPending()); });
}

void PushRegistration::scheduleRegisterRetry()
{
    if (const auto delay = m_registerRetry.climb())
        m_registerRetry.timer.start(*delay, [this] { inBackground(ensureTokenRegistered()); });
}

void PushRegistration::persist()
{
    if (m_pending.isEmpty()) {
        m_preferences.remove(pendingKey);
        return;
    }
    QJsonObject stored;
    for (const Pending &pending : std::as_const(m_pending))
        stored.insert(pending.token, pending.platform);
    m_preferences.setString(pendingKey, QString::fromUtf8(json::compact(stored)));
}

#pragma once

#include "platform/push_port.h"
#include "services/account/account_registry.h"
#include "utils/timer.h"
#include "utils/turns.h"

class ApiService;
class DeviceIdentity;

// Tells the service where this installation's pushes go, for each signed-in account that wants them. What fails is tried
// again, also after a restart.
class PushRegistration
{
public:
    PushRegistration(PushPort &push, ApiService &api, DeviceIdentity &device, AccountRegistry &accounts, Preferences &preferences);

    void init();                                            // takes up what the last run could not finish
    QCoro::Task<> registerToken();
    QCoro::Task<> ensureTokenRegistered();
    // Of the active account, as it signs out: `session` is its bearer token, which may be good for nothing else any more.
    QCoro::Task<> unregisterToken(QString session);

    QCoro::Task<QString> currentToken() { return m_push.token(); }             // null without one; throws
    int pendingTokenCount() const { return int(m_pending.size()); }
    std::optional<bool> lastRegisterOk() const { return m_lastOk; }
    std::optional<QDateTime> lastRegisterAt() const { return m_lastAt; }
    const QString &lastRegisterError() const { return m_lastError; }
    const QMap<qint64, QString> &bindResults() const { return m_bindResults; }          // by user id

private:
    struct Ladder
    {
        std::vector<std::chrono::seconds> rungs;
        size_t attempt = 0;
        Timer timer = {};

        std::optional<std::chrono::seconds> climb();        // absent while it already waits
    };
    struct Pending
    {
        QString token;
        QString platform;
    };

    QCoro::Task<> sendToken(QString token, QString platform);
    QCoro::Task<> bind(QString token, QString platform);
    QCoro::Task<> bindAccounts(QList<AccountEntry> accounts, QString token, QString platform);
    QCoro::Task<> unbind(AccountEntry account, QString token);
    QCoro::Task<QJsonObject> bodyFor(AccountScope scope, QString token, QString platform, QList<qint64> userIds);
    QCoro::Task<> flushPending(QString skipped = {});
    void scheduleTokenRetry();
    void scheduleRegisterRetry();
    void persist();

    PushPort &m_push;
    ApiService &m_api;
    DeviceIdentity &m_device;
    AccountRegistry &m_accounts;
    Preferences &m_preferences;
    QList<Pending> m_pending;                               // in the order in which they failed
    std::optional<bool> m_lastOk;
    std::optional<QDateTime> m_lastAt;
    QString m_lastError;
    QMap<qint64, QString> m_bindResults;
    Ladder m_tokenRetry;
    Ladder m_registerRetry;
    Turns m_life;
};

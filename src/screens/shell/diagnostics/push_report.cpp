/*
 * Gathers the state of push delivery into labelled rows for display and copying. read() is the
 * centre: it waits in turn for the permission, the token and the device's id, adds what the
 * registration and notification services know, and publishes the rows at the end in one go. Each
 * reading takes a turn from m_readings, so a newer one makes the older give up at its next check.
 * resend() registers the token first and then collects again.
 */
#include "push_report.h"

#include "config/app_version.h"
#include "platform/crash_reporter.h"
#include "providers/session_providers.h"
#include "providers/chat/chat_engine.h"
#include "services/shell/notification_service.h"
#include "services/shell/push_registration.h"
#include "services/transport/device_identity.h"
#include "services/transport/web_socket_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

using namespace Qt::StringLiterals;

namespace {

// Keeps the last eight characters: "abcdefghijkl" becomes "…efghijkl".
QString endOf(const QString &secret)
{
    constexpr int shown = 8;
    return secret.size() > shown ? u'…' + secret.right(shown) : secret;
}

// An empty status, as permission() passes after a failure, ends up as unknown.
QString permissionText(const QString &status)
{
    if (status == "authorized"_L1)
        return fixedText<"pushAllowed">();
    if (status == "provisional"_L1)
        return fixedText<"pushProvisional">();
    if (status == "denied"_L1)
        return fixedText<"pushDenied">();
    return status == "notDetermined"_L1 ? fixedText<"pushNotAsked">() : fixedText<"pushUnknown">();
}

// Unset means that no attempt was made, which is told apart from a failed one.
QString outcomeText(std::optional<bool> isOk)
{
    return !isOk ? fixedText<"pushNotTried">() : *isOk ? fixedText<"pushSuccess">() : fixedText<"pushFailure">();
}

} // namespace

void PushReport::classBegin()
{
    // Must come before collect(), which componentComplete() calls and which uses m_providers.
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
}

bool PushReport::canCrash() const
{
    return m_providers->crashReporter.isThere();
}

void PushReport::crash()
{
    m_providers->crashReporter.crashForTest();
}

void PushReport::collect()
{
    inBackground(read());
}

void PushReport::resend()
{
    inBackground(sendAgain());
}

QCoro::Task<> PushReport::sendAgain()
{
    // If the registration throws, the coroutine ends here and nothing is collected again.
    const Turn life = m_life.current();
    co_await m_providers->pushRegistration.ensureTokenRegistered();
    if (life.isCurrent())
        collect();
}

void PushReport::setLoading(bool isLoading)
{
    m_isLoading = isLoading;
    emit changed();
}

QCoro::Task<> PushReport::read()
{
    // Makes readings still under way outdated. They return without setLoading(false), which is
    // left to this one.
    const Turn latest = m_readings.next();
    setLoading(true);
    // Rows are built in a local list, so the former report stays visible while loading.
    Rows rows{{fixedText<"pushVersion">(), AppVersion::current().full()}, {fixedText<"pushPlatform">(), QSysInfo::kernelType()}};
    const QString permission = co_await this->permission();
    // Checked after each wait, before members are used again: the report may have been closed or
    // collected anew meanwhile.
    if (!latest.isCurrent())
        co_return;
    const QString token = co_await this->token();
    if (!latest.isCurrent())
        co_return;
    rows.append({fixedText<"pushPermission">(), permission});
    rows.append({fixedText<"pushToken">(), token});
    addRegistration(rows);
    addMode(rows);
    const Rows machine = co_await this->machine();
    if (!latest.isCurrent())
        co_return;
    // Socket and active chat are read after the last wait, so they are as fresh as possible when
    // published.
    const NotificationService &notifications = m_providers->notifications;
    const bool isOpen = m_providers->socket.isConnected();
    rows += machine;
    rows.append({fixedText<"pushSocket">(), isOpen ? fixedText<"pushSocketOpen">() : fixedText<"pushSocketClosed">()});
    rows.append({fixedText<"pushActiveChat">(), notifications.activeChatId ? QString::number(*notifications.activeChatId) : u"—"_s});
    // Set before setLoading(), whose changed() makes QML read the rows as well.
    m_rows = rows;
    setLoading(false);
}

QCoro::Task<QString> PushReport::permission()
{
    QString status;
    try {
        // A failure leaves the status empty instead of ending the whole report.
        status = co_await m_providers->notifications.refreshPermissionStatus();
    } catch (const std::exception &) {                      // then it isn't known
    }
    co_return permissionText(status);
}

QCoro::Task<QString> PushReport::token()
{
    try {
        const QString token = co_await m_providers->pushRegistration.currentToken();
        // Only the end of the token is shown, enough to compare it with another.
        co_return token.isEmpty() ? fixedText<"pushNoToken">() : u'…' + token.right(8);
    } catch (const std::exception &failure) {
        // The error becomes the value of the token's row, and the reading goes on.
        co_return fixedText<"pushTokenError">().arg(QString::fromUtf8(failure.what()));
    }
}

// The time and the error get rows only if there are any. Each account has a row for its binding,
// with a substitute text if this run has no result for it.
void PushReport::addRegistration(Rows &rows) const
{
    const PushRegistration &registration = m_providers->pushRegistration;
    rows.append({fixedText<"pushRegistered">(), outcomeText(registration.lastRegisterOk())});
    if (const auto at = registration.lastRegisterAt())
        rows.append({fixedText<"pushWhen">(), at->toLocalTime().toString(u"yyyy-MM-dd HH:mm:ss.zzz"_s)});
    if (const QString &error = registration.lastRegisterError(); !error.isEmpty())
        rows.append({fixedText<"pushRegisterError">(), error});
    rows.append({fixedText<"pushQueued">(), QString::number(registration.pendingTokenCount())});
    for (const AccountEntry &account : m_providers->accounts.accounts())
        rows.append({fixedText<"pushBinding">().arg(account.name, QString::number(account.userId)),
                     registration.bindResults().value(account.userId, fixedText<"pushNotThisRun">())});
}

void PushReport::addMode(Rows &rows) const
{
    const NotificationService &notifications = m_providers->notifications;
    const QString last = notifications.lastPushSummary();
    rows.append({fixedText<"pushLast">(), last.isEmpty() ? fixedText<"pushNever">() : last});
    // The mode's number is the index into its stored names, so both must keep the same order.
    rows.append({fixedText<"pushMode">(), QLatin1String(StoredNames<NotificationMode>::list[int(notifications.questions.notificationMode())])});
}

// Nothing of it when the device's id can't be read.
QCoro::Task<PushReport::Rows> PushReport::machine()
{
    Rows rows;
    // Asks only whether the report still exists; whether the reading is outdated is checked by
    // read() on return.
    const Turn life = m_life.current();
    try {
        const QString device = co_await m_providers->engine.device.get();
        if (!life.isCurrent())
            co_return rows;
        QStringList accounts;
        // Read after the wait, so a switch of account meanwhile is taken into account.
        for (const AccountEntry &account : m_providers->accounts.accounts()) {
            const QString id = QString::number(account.userId);
            accounts.append(account.slot == m_providers->accounts.activeSlot() ? fixedText<"pushActiveAccount">().arg(id) : id);
        }
        // Rows are added only once the id is there, so a failure to read it returns an empty list.
        rows.append({fixedText<"pushDevice">(), endOf(device)});
        rows.append({fixedText<"pushAccounts">(), accounts.isEmpty() ? u"—"_s : accounts.join(", "_L1)});
    } catch (const std::exception &) {
    }
    co_return rows;
}

QVariantList PushReport::rows() const
{
    QVariantList rows;
    for (const auto &[label, value] : m_rows)
        rows.append(QVariantMap{{"label", label}, {"value", value}});
    return rows;
}

// One "label: value" line for each row, in the order shown.
QString PushReport::text() const
{
    QStringList lines;
    for (const auto &[label, value] : m_rows)
        lines.append(label + ": "_L1 + value);
    return lines.join(u'\n');
}

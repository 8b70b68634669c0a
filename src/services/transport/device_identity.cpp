#include "device_identity.h"

#include "utils/debug_log_service.h"

#include <QUuid>

namespace {

QString newId()
{
    return QUuid::createUuid().toString(QUuid::WithoutBraces);
}

} // namespace

DeviceIdentity::DeviceIdentity(SecureStore &store, const AccountRegistry &accounts)
    : m_store(store), m_accounts(accounts)
{
}

QCoro::Task<QString> DeviceIdentity::get()
{
    return idOf(m_accounts.scope());
}

QCoro::Task<QString> DeviceIdentity::getFor(AccountScope scope)
{
    const Turn life = m_life.current();
    try {
        co_return co_await idOf(scope);
    } catch (const SecureStoreError &error) {
        DebugLogService::error(QStringLiteral("device id: ") + error.what());
    }
    if (!life.isCurrent())
        co_return newId();
    QString &spare = m_spareIds[scope.slot()];
    if (spare.isEmpty())
        spare = newId();
    co_return QString(spare);                       // a copy: co_return would empty the member
}

QString DeviceIdentity::cached() const
{
    return m_ids.value(m_accounts.activeSlot());
}

QCoro::Task<QString> DeviceIdentity::idOf(AccountScope scope)
{
    if (m_ids.contains(scope.slot()))
        co_return m_ids.value(scope.slot());
    // Two ids made at the same time would be two devices to the service.
    co_return co_await m_readings[scope.slot()].run([this, scope] { return readOrCreate(scope); });
}

QCoro::Task<QString> DeviceIdentity::readOrCreate(AccountScope scope)
{
    const Turn life = m_life.current();
    QString id = (co_await m_store.read(scope.deviceIdKey())).value_or(QString());
    if (id.isEmpty() && life.isCurrent()) {
        id = newId();
        co_await m_store.write(scope.deviceIdKey(), id);
    }
    if (life.isCurrent())
        m_ids.insert(scope.slot(), id);
    co_return id;
}

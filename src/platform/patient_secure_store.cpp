#include "patient_secure_store.h"

#include "preferences.h"
#include "utils/debug_log_service.h"

#include <QScopeGuard>

namespace {

const auto outdatedKey = QStringLiteral("outdated_secrets");

} // namespace

PatientSecureStore &PatientSecureStore::before(std::unique_ptr<SecureStore> &keyring, Preferences &preferences)
{
    auto patient = std::make_unique<PatientSecureStore>(std::move(keyring), preferences);
    PatientSecureStore &store = *patient;
    keyring = std::move(patient);
    return store;
}

QCoro::Task<std::optional<QString>> PatientSecureStore::read(QString key)
{
    if (!m_isDoneWithout && isOutdated(key))
        co_return std::nullopt;
    for (int attempt = 1; !m_isDoneWithout; ++attempt) {
        try {
            co_return co_await m_keyring->read(key);
        } catch (const SecureStoreError &refusal) {
            refused(refusal, attempt);
        }
    }
    co_return co_await m_forThisRun.read(key);
}

QCoro::Task<> PatientSecureStore::write(QString key, QString value)
{
    ++m_changes;
    const auto end = qScopeGuard([this] { --m_changes; });
    for (int attempt = 1; !m_isDoneWithout; ++attempt) {
        try {
            co_await m_keyring->write(key, value);
            setOutdated(key, false);
            co_return;
        } catch (const SecureStoreError &refusal) {
            refused(refusal, attempt);
        }
    }
    setOutdated(key, true);
    co_await m_forThisRun.write(key, value);
}

QCoro::Task<> PatientSecureStore::remove(QString key)
{
    ++m_changes;
    const auto end = qScopeGuard([this] { --m_changes; });
    try {
        if (!m_isDoneWithout) {
            co_await m_keyring->remove(key);
            setOutdated(key, false);
            co_return;
        }
    } catch (const SecureStoreError &refusal) {
        DebugLogService::error(QStringLiteral("not removed, but not read either: ") + refusal.what());
    }
    setOutdated(key, true);
    co_await m_forThisRun.remove(key);
}

void PatientSecureStore::refused(const SecureStoreError &refusal, int attempt)
{
    DebugLogService::error(QStringLiteral("asked %1 times: ").arg(attempt) + refusal.what());
    if (attempt == 1)
        return;
    if (isSomebodyIn && isSomebodyIn())
        throw refusal;
    if (!std::exchange(m_isDoneWithout, true) && onRefusal)
        onRefusal();
}

bool PatientSecureStore::isOutdated(const QString &key) const
{
    return m_preferences.getStringList(outdatedKey).value_or(QStringList()).contains(key);
}

void PatientSecureStore::setOutdated(const QString &key, bool isOutdated)
{
    QStringList keys = m_preferences.getStringList(outdatedKey).value_or(QStringList());
    if (keys.contains(key) == isOutdated)
        return;
    if (isOutdated)
        keys.append(key);
    else
        keys.removeAll(key);
    m_preferences.setStringList(outdatedKey, keys);
}

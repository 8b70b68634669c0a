#pragma once

#include "secure_store.h"

#include "utils/deferred.h"

#include <functional>

namespace QKeychain {
class Job;
}

// Secrets in the desktop's keyring. Whether the machine has one is found out at the first use; without one,
// secrets live until the program ends.
class KeyringSecureStore : public SecureStore
{
public:
    explicit KeyringSecureStore(const QString &name) : m_name(name) {}

    bool isLasting() const { return m_isLasting; }     // false: there is no keyring
    std::function<void()> onMissingKeyring;            // called once, when that is found out

    QCoro::Task<std::optional<QString>> read(QString key) override;
    QCoro::Task<> write(QString key, QString value) override;
    QCoro::Task<> remove(QString key) override;

private:
    QCoro::Task<> findKeyring();
    QCoro::Task<> lookForKeyring();
    QCoro::Task<bool> finish(QKeychain::Job *job, QString key);

    QString m_name;
    std::optional<Deferred<>> m_search;
    bool m_isLasting = true;
    MemorySecureStore m_forThisRun;
};

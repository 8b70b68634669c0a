#include "secure_store.h"

QCoro::Task<std::optional<QString>> MemorySecureStore::read(QString key)
{
    check();
    const auto found = m_values.constFind(key);
    co_return found == m_values.cend() ? std::nullopt : std::optional(*found);
}

QCoro::Task<> MemorySecureStore::write(QString key, QString value)
{
    check();
    m_values.insert(key, value);
    co_return;
}

QCoro::Task<> MemorySecureStore::remove(QString key)
{
    check();
    m_values.remove(key);
    co_return;
}

void MemorySecureStore::check() const
{
    if (failing)
        throw SecureStoreError("the secure store does not answer");
}

#pragma once

#include <QCoroTask>
#include <QHash>
#include <QString>

#include <optional>
#include <stdexcept>

// The store could not be asked. That a secret is absent is an answer, not an error.
class SecureStoreError : public std::runtime_error
{
public:
    explicit SecureStoreError(const QString &what) : std::runtime_error(what.toStdString()) {}
};

// Secrets (tokens, device ids, PIN hashes), kept by the desktop's keyring and never in the clear on disk.
// Every operation fails with SecureStoreError.
class SecureStore
{
public:
    virtual ~SecureStore() = default;

    virtual QCoro::Task<std::optional<QString>> read(QString key) = 0;
    virtual QCoro::Task<> write(QString key, QString value) = 0;
    virtual QCoro::Task<> remove(QString key) = 0;     // an absent key is no error
};

// Keeps secrets for the run only: for tests, and for machines without a keyring.
class MemorySecureStore : public SecureStore
{
public:
    QCoro::Task<std::optional<QString>> read(QString key) override;
    QCoro::Task<> write(QString key, QString value) override;
    QCoro::Task<> remove(QString key) override;

    bool failing = false;                              // for tests: every operation fails

private:
    void check() const;

    QHash<QString, QString> m_values;
};

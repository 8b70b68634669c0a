#include "keyring_secure_store.h"

#include "utils/debug_log_service.h"
#include "utils/waiting.h"

#include <QCoroDBusPendingCall>
#include <QDBusConnection>
#include <QDBusConnectionInterface>
#include <QDBusMessage>
#include <QDBusReply>
#include <qt6keychain/keychain.h>

namespace {

const QStringList keyringServices{"org.freedesktop.secrets", "org.kde.kwalletd5", "org.kde.kwalletd6"};
constexpr milliseconds longestStart{15'000};                 // of KDE's wallet

QCoro::Task<bool> isAnyListed(QString method, QStringList services)
{
    QDBusConnectionInterface *bus = QDBusConnection::sessionBus().interface();
    if (!bus)
        co_return false;
    const QDBusPendingCall call = bus->asyncCall(method);
    const QDBusReply<QStringList> listed = co_await call;
    for (const QString &service : services)
        if (listed.value().contains(service))
            co_return true;
    co_return false;
}

// Plasma starts its wallet at the first question. QtKeychain waits half a second for the answer, and else asks another
// keyring until the program ends: there nobody is signed in, or somebody else.
QCoro::Task<> startWallet()
{
    const QString version = qEnvironmentVariable("KDE_SESSION_VERSION");
    if (version.isEmpty())
        co_return;
    const auto question = QDBusMessage::createMethodCall("org.kde.kwalletd" + version, "/modules/kwalletd" + version,
                                                         "org.kde.KWallet", "networkWallet");
    const QDBusPendingCall call = QDBusConnection::sessionBus().asyncCall(question);
    co_await call;
}

} // namespace

QCoro::Task<> KeyringSecureStore::findKeyring()
{
    if (!m_search) {
        m_search.emplace();
        detail::forward(lookForKeyring(), *m_search);
    }
    co_await *m_search;
}

QCoro::Task<> KeyringSecureStore::lookForKeyring()
{
    m_isLasting = co_await isAnyListed("ListNames", keyringServices)
        || co_await isAnyListed("ListActivatableNames", keyringServices);
    if (m_isLasting) {
        try {
            co_await withLimit(startWallet(), longestStart);
        } catch (const TimeLimitExceeded &) {
            throw SecureStoreError("KDE's wallet doesn't answer");
        }
        co_return;
    }
    DebugLogService::error("This machine has no keyring: secrets are kept until the program ends");
    if (onMissingKeyring)
        onMissingKeyring();
}

// Answers false when there is no such entry. The job removes itself after its end.
QCoro::Task<bool> KeyringSecureStore::finish(QKeychain::Job *job, QString key)
{
    job->setKey(key);
    job->setInsecureFallback(false);
    Deferred<> end;
    QObject::connect(job, &QKeychain::Job::finished, [end]() mutable { end.resolve(); });
    job->start();
    co_await end;
    if (job->error() == QKeychain::EntryNotFound)
        co_return false;
    if (job->error() != QKeychain::NoError)
        throw SecureStoreError("keyring: " + job->errorString());
    co_return true;
}

QCoro::Task<std::optional<QString>> KeyringSecureStore::read(QString key)
{
    co_await findKeyring();
    if (!m_isLasting)
        co_return co_await m_forThisRun.read(key);
    const auto job = new QKeychain::ReadPasswordJob(m_name);
    const bool isThere = co_await finish(job, key);
    co_return isThere ? std::optional(job->textData()) : std::nullopt;
}

QCoro::Task<> KeyringSecureStore::write(QString key, QString value)
{
    co_await findKeyring();
    if (!m_isLasting) {
        co_await m_forThisRun.write(key, value);
        co_return;
    }
    const auto job = new QKeychain::WritePasswordJob(m_name);
    job->setTextData(value);
    co_await finish(job, key);
}

QCoro::Task<> KeyringSecureStore::remove(QString key)
{
    co_await findKeyring();
    if (!m_isLasting) {
        co_await m_forThisRun.remove(key);
        co_return;
    }
    co_await finish(new QKeychain::DeletePasswordJob(m_name), key);
}

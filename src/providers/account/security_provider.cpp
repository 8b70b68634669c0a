#include "security_provider.h"

#include "platform/secure_store.h"
#include "texts/interface_text.h"
#include "utils/debug_log_service.h"

#include <QCryptographicHash>

namespace {

const auto pinEnabledKey = QStringLiteral("pin_enabled");
const auto biometricsEnabledKey = QStringLiteral("biometrics_enabled");
const auto lockedChatsKey = QStringLiteral("locked_chat_ids");
const auto pinHashKey = QStringLiteral("pin_hash");
const auto chatPinPrefix = QStringLiteral("chat_pin_");
const auto chatBiometricsPrefix = QStringLiteral("chat_bio_");

QString hashPin(const QString &text)
{
    const QByteArray salted = "kolta_pin_" + text.toUtf8();
    return QString::fromLatin1(QCryptographicHash::hash(salted, QCryptographicHash::Sha256).toHex());
}

QString hashChatPin(qint64 chatId, const QString &pin)
{
    return hashPin(QStringLiteral("chat_%1_%2").arg(QString::number(chatId), pin));
}

QString chatPinKey(qint64 chatId)
{
    return chatPinPrefix + QString::number(chatId);
}

QString chatBiometricsKey(qint64 chatId)
{
    return chatBiometricsPrefix + QString::number(chatId);
}

QStringList decimal(const QSet<qint64> &ids)
{
    QStringList texts;
    for (const qint64 id : ids)
        texts << QString::number(id);
    return texts;
}

QString setText(const QSet<qint64> &ids)
{
    return u'{' + decimal(ids).join(QStringLiteral(", ")) + u'}';
}

void print(const QString &line)
{
    qInfo().noquote() << "[Security]" << line;
}

const char *yesNo(bool value)
{
    return value ? "true" : "false";
}

} // namespace

SecurityProvider::SecurityProvider(SecureStore &secrets, const AccountRegistry &accounts, Preferences &preferences,
                                   Biometrics &biometrics, QObject *parent)
    : QObject(parent), m_secrets(secrets), m_accounts(accounts), m_preferences(preferences), m_biometrics(biometrics)
{
}

QCoro::Task<> SecurityProvider::init()
{
    if (std::exchange(m_isInitialized, true))
        co_return;
    const AccountPrefs stored = preferences();
    m_pinEnabled = stored.getBool(pinEnabledKey).value_or(false);
    m_biometricsEnabled = stored.getBool(biometricsEnabledKey).value_or(false);
    m_isLocked = m_pinEnabled;
    for (const QString &text : stored.getStringList(lockedChatsKey).value_or(QStringList())) {
        bool isId = false;
        const qint64 chatId = text.toLongLong(&isId);
        if (!isId)
            continue;
        m_lockedChatIds.insert(chatId);
        if (stored.getBool(chatBiometricsKey(chatId)).value_or(false))
            m_chatBiometrics.insert(chatId);
    }
    emit changed();

    const Turn account = m_account.current();
    Deferred<> isReady = m_isReady;
    bool isAvailable = false;
    try {
        isAvailable = co_await m_biometrics.isAvailable();
    } catch (const std::exception &error) {
        print(QStringLiteral("Biometrics error: ") + error.what());
    }
    if (!account.isCurrent())
        co_return;
    m_biometricsAvailable = isAvailable;
    isReady.resolve();
    print(QStringLiteral("init: pinEnabled=%1, lockedChats=%2, biometrics=%3, chatBio=%4")
              .arg(yesNo(m_pinEnabled), setText(m_lockedChatIds), yesNo(isAvailable), setText(m_chatBiometrics)));
    emit changed();
}

QCoro::Task<> SecurityProvider::reloadForAccount()
{
    reset();
    return init();
}

void SecurityProvider::forgetAccount()
{
    reset();
    emit changed();
}

QCoro::Task<> SecurityProvider::clearAll()
{
    AccountPrefs stored = preferences();
    QStringList keys{pinHashKey};
    for (const QString &chatId : stored.getStringList(lockedChatsKey).value_or(QStringList()))
        keys << chatPinPrefix + chatId;
    forgetAccount();
    for (const QString &key : keys) {
        try {
            co_await m_secrets.remove(stored.scope().secureKey(key));
        } catch (const SecureStoreError &error) {
            DebugLogService::error(QStringLiteral("PIN hash not deleted: ") + error.what());
        }
    }
    const QStringList ours{pinEnabledKey, lockedChatsKey, biometricsEnabledKey};
    for (const QString &key : stored.getKeys()) {
        if (ours.contains(key) || key.startsWith(chatBiometricsPrefix))
            stored.remove(key);
    }
}

void SecurityProvider::reset()
{
    m_account.next();
    std::exchange(m_isReady, {}).resolve();
    m_isInitialized = false;
    m_pinEnabled = false;
    m_isLocked = false;
    m_biometricsEnabled = false;
    m_attempts.reset();
    for (QSet<qint64> *ids : {&m_lockedChatIds, &m_sessionUnlockedChatIds, &m_manuallyLockedChatIds, &m_chatBiometrics})
        ids->clear();
}

QCoro::Task<> SecurityProvider::forgetLostPin()
{
    AccountPrefs stored = preferences();
    if (!stored.getBool(pinEnabledKey).value_or(false))
        co_return;
    try {
        const auto hash = co_await m_secrets.read(stored.scope().secureKey(pinHashKey));
        if (!hash)
            stored.remove(pinEnabledKey);
    } catch (const SecureStoreError &error) {
        DebugLogService::error(QStringLiteral("PIN not read: ") + error.what());
    }
}

QCoro::Task<> SecurityProvider::setPin(QString pin)
{
    const Turn account = m_account.current(), lastLock = m_locks.current();
    AccountPrefs stored = preferences();
    co_await m_secrets.write(stored.scope().secureKey(pinHashKey), hashPin(pin));
    if (!stored.getBool(pinEnabledKey).value_or(false)) {
        stored.setBool(pinEnabledKey, true);
        if (!m_preferences.flush()) {               // after the next start nobody would be asked for it
            stored.setBool(pinEnabledKey, false);
            throw SecureStoreError(QStringLiteral("it can't be noted that there is a PIN"));
        }
    }
    if (account.isCurrent())
        setPinState(true, m_isLocked && !lastLock.isCurrent());     // it may have come while the keyring asked the user
}

QCoro::Task<> SecurityProvider::removePin()
{
    const Turn account = m_account.current();
    AccountPrefs stored = preferences();
    std::exception_ptr refusal;
    try {
        stored.setBool(pinEnabledKey, false);
        if (!m_preferences.flush())             // first of all: a PIN without its hash would let nobody in again
            throw SecureStoreError(QStringLiteral("it can't be noted that there is no PIN"));
        co_await m_secrets.remove(stored.scope().secureKey(pinHashKey));
    } catch (const SecureStoreError &) {
        refusal = std::current_exception();
    }
    if (refusal) {
        stored.setBool(pinEnabledKey, true);
        m_preferences.flush();
        std::rethrow_exception(refusal);
    }
    if (account.isCurrent())
        setPinState(false, false);
}

void SecurityProvider::setPinState(bool isEnabled, bool isLocked)
{
    m_pinEnabled = isEnabled;
    m_isLocked = isLocked;
    m_attempts.reset();
    emit changed();
}

QCoro::Task<bool> SecurityProvider::verifyPin(QString pin)
{
    const Turn account = m_account.current();
    const bool isRight = co_await verifyPinOf(m_accounts.scope(), pin);
    if (isRight && account.isCurrent()) {
        m_isLocked = false;
        emit changed();
    }
    co_return bool(isRight);
}

QCoro::Task<bool> SecurityProvider::verifyPinOf(AccountScope scope, QString pin)
{
    if (isLockedOut())
        co_return false;
    const Turn account = m_account.current();
    bool isRight = false;
    try {
        const auto hash = co_await m_secrets.read(scope.secureKey(pinHashKey));
        if (!hash)
            co_return false;
        isRight = hash == hashPin(pin);
    } catch (const SecureStoreError &error) {
        print(QStringLiteral("PIN verify error: ") + error.what());
    }
    if (!account.isCurrent())
        co_return false;
    if (isRight)
        m_attempts.reset();
    else
        m_attempts.miss();
    emit changed();
    co_return bool(isRight);
}

void SecurityProvider::lock(std::source_location caller)
{
    if (!m_pinEnabled)
        return;
    print(QStringLiteral("LOCK called from: ") + caller.function_name());
    // Whoever is guessing must not get new attempts by locking what is locked.
    if (!m_isLocked && !isLockedOut())
        m_attempts.reset();
    m_isLocked = true;
    m_locks.next();
    m_justLockedApp = true;
    m_sessionUnlockedChatIds.clear();
    emit changed();
}

void SecurityProvider::unlock()
{
    print(QStringLiteral("UNLOCK called"));
    m_isLocked = false;
    m_attempts.reset();
    emit changed();
}

bool SecurityProvider::isChatLocked(qint64 chatId) const
{
    return m_lockedChatIds.contains(chatId) && !m_sessionUnlockedChatIds.contains(chatId);
}

QCoro::Task<> SecurityProvider::setChatPin(qint64 chatId, QString pin)
{
    const Turn account = m_account.current();
    co_await m_secrets.write(m_accounts.scope().secureKey(chatPinKey(chatId)), hashChatPin(chatId, pin));
    if (!account.isCurrent())
        co_return;
    if (!m_lockedChatIds.contains(chatId)) {
        m_lockedChatIds.insert(chatId);
        saveLockedChats();
        if (!m_preferences.flush()) {               // after the next start the chat would be open
            m_lockedChatIds.remove(chatId);
            saveLockedChats();
            throw SecureStoreError(QStringLiteral("it can't be noted that the chat has a PIN"));
        }
    }
    m_sessionUnlockedChatIds.insert(chatId);
    print(QStringLiteral("setChatPin(%1): lockedChats=%2, sessionUnlocked=%3")
              .arg(QString::number(chatId), setText(m_lockedChatIds), setText(m_sessionUnlockedChatIds)));
    emit changed();
}

QCoro::Task<> SecurityProvider::removeChatPin(qint64 chatId)
{
    const Turn account = m_account.current();
    co_await m_secrets.remove(m_accounts.scope().secureKey(chatPinKey(chatId)));
    if (!account.isCurrent())
        co_return;
    m_lockedChatIds.remove(chatId);
    m_sessionUnlockedChatIds.remove(chatId);
    removeChatBiometrics(chatId);
    saveLockedChats();
    emit changed();
}

QCoro::Task<bool> SecurityProvider::verifyChatPin(qint64 chatId, QString pin)
{
    const QString name = QStringLiteral("verifyChatPin(%1)").arg(chatId);
    if (isLockedOut()) {
        print(name + QStringLiteral(" — locked out for %1s").arg(lockoutSecondsRemaining()));
        co_return false;
    }
    const Turn account = m_account.current();
    const QString key = m_accounts.scope().secureKey(chatPinKey(chatId));
    std::optional<QString> hash;
    bool isRead = false;
    try {
        hash = co_await m_secrets.read(key);
        isRead = true;
        print(name + QStringLiteral(": stored=%1, key=%2").arg(yesNo(hash.has_value()), key));
    } catch (const SecureStoreError &error) {
        print(QStringLiteral("Chat PIN verify error: ") + error.what());
    }
    if (!account.isCurrent())
        co_return false;
    if (isRead && !hash) {
        print(name + QStringLiteral(" — no stored hash, clearing stale lock flag"));
        m_lockedChatIds.remove(chatId);
        saveLockedChats();
        openChat(chatId);
        co_return true;
    }
    if (isRead && hash == hashChatPin(chatId, pin)) {
        print(name + QStringLiteral(" — PIN correct!"));
        m_attempts.reset();
        openChat(chatId);
        co_return true;
    }
    if (isRead)
        print(name + QStringLiteral(" — PIN wrong"));
    m_attempts.miss();
    emit changed();
    co_return false;
}

void SecurityProvider::lockChatSession(qint64 chatId)
{
    m_sessionUnlockedChatIds.remove(chatId);
    m_manuallyLockedChatIds.insert(chatId);
    emit changed();
}

void SecurityProvider::openChat(qint64 chatId)
{
    m_sessionUnlockedChatIds.insert(chatId);
    emit changed();
}

void SecurityProvider::saveLockedChats()
{
    preferences().setStringList(lockedChatsKey, decimal(m_lockedChatIds));
}

void SecurityProvider::setBiometrics(bool enabled)
{
    preferences().setBool(biometricsEnabledKey, enabled);
    m_biometricsEnabled = enabled;
    emit changed();
}

QCoro::Task<bool> SecurityProvider::authenticateWithBiometrics(QString reason)
{
    const Deferred<> isReady = m_isReady;
    if (!m_biometricsEnabled)
        co_return false;
    co_await isReady;
    if (!m_biometricsEnabled || !m_biometricsAvailable)
        co_return false;
    co_return co_await prompt(reason, "Biometrics");
}

QCoro::Task<bool> SecurityProvider::prompt(QString reason, const char *what)
{
    const Turn account = m_account.current();
    try {
        const bool isAccepted = co_await m_biometrics.authenticate(reason);
        co_return isAccepted && account.isCurrent();
    } catch (const std::exception &error) {
        print(QStringLiteral("%1 error: %2").arg(QLatin1String(what), QString::fromUtf8(error.what())));
    }
    co_return false;
}

bool SecurityProvider::isChatBiometricsEnabled(qint64 chatId) const
{
    return m_biometricsAvailable && m_chatBiometrics.contains(chatId);
}

void SecurityProvider::setChatBiometrics(qint64 chatId, bool enabled)
{
    if (enabled) {
        m_chatBiometrics.insert(chatId);
        preferences().setBool(chatBiometricsKey(chatId), true);
    } else {
        removeChatBiometrics(chatId);
    }
    emit changed();
}

void SecurityProvider::removeChatBiometrics(qint64 chatId)
{
    m_chatBiometrics.remove(chatId);
    preferences().remove(chatBiometricsKey(chatId));
}

QCoro::Task<bool> SecurityProvider::unlockChatWithBiometrics(qint64 chatId)
{
    const bool isAccepted = co_await authenticateWithBiometrics(fixedText<"unlockChat">());
    if (isAccepted)
        openChat(chatId);
    co_return bool(isAccepted);
}

QCoro::Task<bool> SecurityProvider::unlockChatWithPerChatBiometrics(qint64 chatId)
{
    if (!isChatBiometricsEnabled(chatId))
        co_return false;
    const bool isAccepted = co_await prompt(fixedText<"unlockChat">(), "Chat biometrics");
    if (isAccepted)
        openChat(chatId);
    co_return bool(isAccepted);
}

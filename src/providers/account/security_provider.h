#pragma once

#include "pin_attempts.h"
#include "platform/biometrics.h"
#include "services/account/account_prefs.h"
#include "texts/interface_text.h"
#include "utils/deferred.h"
#include "utils/turns.h"

#include <QSet>

#include <source_location>

class SecureStore;

// The PINs of the active account: one that locks the whole program, and those of single chats. The secure store keeps
// only their hashes.
class SecurityProvider : public QObject
{
    Q_OBJECT
public:
    SecurityProvider(SecureStore &secrets, const AccountRegistry &accounts, Preferences &preferences,
                     Biometrics &biometrics, QObject *parent = nullptr);

    // Once for each account. The locks hold as soon as it is called; only the biometrics are waited for.
    QCoro::Task<> init();
    QCoro::Task<> reloadForAccount();                       // another account is the active one
    void forgetAccount();                                   // nobody is signed in: init() follows when somebody is
    QCoro::Task<> clearAll();                               // the active account is leaving this machine
    // A PIN whose hash is certainly gone could never be entered again: it is turned off. For somebody who has just
    // signed in with the account's password. Never fails.
    QCoro::Task<> forgetLostPin();

    // The program
    bool pinEnabled() const { return m_pinEnabled; }
    bool isLocked() const { return m_isLocked; }
    QCoro::Task<> setPin(QString pin);                      // these two throw SecureStoreError
    QCoro::Task<> removePin();
    QCoro::Task<bool> verifyPin(QString pin);
    // Of any account of this machine, and without opening anything. Wrong ones count together.
    QCoro::Task<bool> verifyPinOf(AccountScope account, QString pin);
    void lock(std::source_location caller = std::source_location::current());
    void unlock();                                          // without a PIN
    bool wasJustManuallyLockedApp() { return std::exchange(m_justLockedApp, false); }

    int failedAttempts() const { return m_attempts.missed(); }
    bool isLockedOut() const { return m_attempts.isLockedOut(); }
    int lockoutSecondsRemaining() const { return m_attempts.secondsRemaining(); }

    // Single chats
    bool isChatPinEnabled(qint64 chatId) const { return m_lockedChatIds.contains(chatId); }
    bool isChatLocked(qint64 chatId) const;
    QCoro::Task<> setChatPin(qint64 chatId, QString pin);   // these two throw SecureStoreError
    QCoro::Task<> removeChatPin(qint64 chatId);
    QCoro::Task<bool> verifyChatPin(qint64 chatId, QString pin);
    void lockChatSession(qint64 chatId);
    bool wasJustManuallyLocked(qint64 chatId) { return m_manuallyLockedChatIds.remove(chatId); }

    // The system's own check of a person
    bool biometricsAvailable() const { return m_biometricsAvailable; }
    bool biometricsEnabled() const { return m_biometricsEnabled; }
    void setBiometrics(bool enabled);
    QCoro::Task<bool> authenticateWithBiometrics(QString reason = fixedText<"unlockProgram">());
    bool isChatBiometricsEnabled(qint64 chatId) const;
    void setChatBiometrics(qint64 chatId, bool enabled);
    void removeChatBiometrics(qint64 chatId);
    QCoro::Task<bool> unlockChatWithBiometrics(qint64 chatId);
    QCoro::Task<bool> unlockChatWithPerChatBiometrics(qint64 chatId);

signals:
    void changed();

private:
    AccountPrefs preferences() const { return {m_preferences, m_accounts.scope()}; }
    QCoro::Task<bool> prompt(QString reason, const char *what);
    void openChat(qint64 chatId);
    void saveLockedChats();
    void setPinState(bool isEnabled, bool isLocked);
    void reset();

    SecureStore &m_secrets;
    const AccountRegistry &m_accounts;
    Preferences &m_preferences;
    Biometrics &m_biometrics;

    bool m_isInitialized = false;
    Deferred<> m_isReady;                                   // the biometrics have been asked for
    bool m_pinEnabled = false;
    bool m_isLocked = false;
    bool m_justLockedApp = false;
    bool m_biometricsAvailable = false;
    bool m_biometricsEnabled = false;
    PinAttempts m_attempts;
    QSet<qint64> m_lockedChatIds;                           // those with a PIN
    QSet<qint64> m_sessionUnlockedChatIds;                  // of these, those opened since the last lock
    QSet<qint64> m_manuallyLockedChatIds;                   // locked again just now
    QSet<qint64> m_chatBiometrics;
    Turns m_account;                                        // moves on when the state becomes another account's
    Turns m_locks;                                          // moves on with each lock of the program
};

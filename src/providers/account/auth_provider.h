#pragma once

#include "models/storage_quota.h"
#include "services/account/account_prefs.h"
#include "services/account/auth_service.h"
#include "utils/deferred.h"
#include "utils/turns.h"

#include <QObject>

#include <functional>

class ChatService;
class ContactEvents;
class DatabaseService;
class MediaDimsCache;
class WebSocketService;
struct UserPatch;

enum class AuthState { unknown, authenticated, unauthenticated };

// Other parts of the program that a sign-in or sign-out waits for.
struct AuthNeighbours
{
    std::function<QCoro::Task<>(QString session)> unregisterPushToken;      // with the session's bearer token
    std::function<QCoro::Task<>()> slotIsFree;                  // what is left of the last session there is gone
    std::function<QCoro::Task<>()> forgetLostPin;               // before a new session is shown
};

// What the authentication state works with.
struct AuthServices
{
    ApiService &api;
    DeviceIdentity &device;
    AccountRegistry &accounts;
    Preferences &preferences;
    DatabaseService &database;
    MediaDimsCache &mediaDims;
    ChatService &chats;
    WebSocketService &socket;
    ContactEvents &contacts;
    AuthNeighbours neighbours;
};

// Whether somebody is signed in on the active account slot, and who. No operation fails unless its line says so.
class AuthProvider : public QObject
{
    Q_OBJECT
public:
    explicit AuthProvider(AuthServices services, QObject *parent = nullptr);

    AuthState state() const { return m_state; }
    const std::optional<User> &user() const { return m_user; }
    bool isLoading() const { return m_isLoading; }              // a check, sign-in or registration runs
    bool isSigningIn() const { return m_signIns > 0; }
    QString error() const { return m_error; }                   // of the last sign-in or registration, untranslated
    const std::optional<StorageQuota> &storageQuota() const { return m_storageQuota; }
    int loginCounter() const { return m_loginCounter; }         // tells one session of a user from the next
    bool inAccountTransition() const { return m_inAccountTransition; }
    AuthService &service() { return m_service; }

    // Offline, the stored token and the stored user decide alone.
    QCoro::Task<> checkAuth(bool offline = false);
    QCoro::Task<bool> login(QString login, QString password);
    QCoro::Task<bool> loginWithSession(QString token, User user);
    QCoro::Task<std::optional<Registration>> registerAccount(QString name, QString email, QString password,
                                                             QString birthDate);
    void clearError();
    void noteExpiry();                                          // the service has ended the session: the sign-in says so

    // These two sign out at once, and wait for the keyring alone. They throw SecureStoreError.
    QCoro::Task<> logout();                                     // the user wants it
    QCoro::Task<> forceUnauthenticated();                       // the session is over already
    QCoro::Task<> farewell() const;                             // the service has heard of the last logout, or can't be told
    QCoro::Task<> deleteAccountOnServer();                      // throws what ApiService throws: nothing has changed then

    QCoro::Task<> adoptActiveAccount();                         // another slot is the active one now
    void beginAccountTransition();
    void endAccountTransition() { setAccountTransition(false); }

    QCoro::Task<> refreshUser();
    QCoro::Task<> refreshUserIfStale();
    void updateUser(const User &user);
    QCoro::Task<> fetchStorageQuota();

signals:
    void changed();
    void emptied();                                             // a sign-in begins: only what is unsent is still stored here
    void pushesWanted();                                        // for the account that is signed in now
    void animationsWanted();                                    // the service is there, and may have new ones

private:
    QCoro::Task<bool> checkOnline(Turn session);                // false: the service could not be asked
    QCoro::Task<> checkOffline(Turn session);
    void settle(const std::optional<User> &user);

    using SessionOpener = std::function<QCoro::Task<User>()>;
    QCoro::Task<bool> signIn(SessionOpener openSession);
    QCoro::Task<bool> trySignIn(SessionOpener openSession);
    QCoro::Task<User> takeOver(QString token, User user);
    QCoro::Task<bool> adopt(User user, Turn run);
    QCoro::Task<> sayFarewell(QCoro::Task<> unfocused, QString session);

    Turn begin();
    void end(const Turn &run, const QString &error = {});

    void applyPatch(const UserPatch &patch);
    AccountPrefs preferences() const;
    std::optional<User> cachedUser() const;
    void cacheUser();
    void rememberAccount();
    void becomeSignedOut();
    void setAccountTransition(bool isOn);

    AuthServices m_services;
    AuthService m_service;

    AuthState m_state = AuthState::unknown;
    std::optional<User> m_user;
    bool m_isLoading = false;
    int m_signIns = 0;                      // under way
    QString m_error;
    std::optional<StorageQuota> m_storageQuota;
    int m_loginCounter = 0;
    bool m_inAccountTransition = false;
    std::optional<milliseconds> m_lastUserRefresh;
    std::optional<Deferred<>> m_farewell;

    Turns m_life;                           // ends with this object alone
    Turns m_sessions;                       // moves on when another session begins or this one ends
    Turns m_runs;                           // of what isLoading tells
    Turns m_records;                        // of the signed-in user
};

#pragma once

#include "device_identity.h"
#include "http_client.h"

// For whom the calls are made: the active account's token, the guard against its replacement, and the decision
// that a session is over.
class ApiSession
{
public:
    ApiSession(SecureStore &secrets, const AccountRegistry &accounts, DeviceIdentity &device, HttpClient &http);

    // Who makes a call: an account that is current until its session ends here or another slot becomes the active one.
    struct Caller
    {
        Turn account;
        QString token;                                          // null when signed out
    };

    QCoro::Task<Caller> caller();                               // throws AccountSwitchedException
    void accountChanged();

    QCoro::Task<QString> token();                               // null when signed out; never fails
    QCoro::Task<> setToken(QString token);                      // null deletes it
    QString cachedToken() const;

    static Headers bearer(const QString &token);                // empty without a token
    QCoro::Task<Headers> deviceHeader();                        // empty when the id can't be read
    // The headers of a call for any signed-in account. Throws ApiException (401) when it is not, or SecureStoreError.
    QCoro::Task<Headers> headersOf(AccountScope scope);
    QCoro::Task<Headers> deviceHeaderOf(AccountScope scope);

    void signedIn();
    void setSignedOut() { m_isSignedOut = true; }
    // The service refused this token with 401. Unless there is reason to doubt it, `GET /me` tells whether the
    // session is over; then the token is deleted and `onEnded` runs.
    void refused(const QString &token);
    std::function<void()> onEnded;

private:
    struct KnownToken
    {
        int slot;
        QString token;
    };

    void endSession();
    QCoro::Task<> forgetToken();
    QCoro::Task<QString> tokenOf(AccountScope scope);           // throws SecureStoreError
    bool isDue(const std::optional<milliseconds> &since, milliseconds pause) const;
    QCoro::Task<> confirm(QString token);

    SecureStore &m_secrets;
    const AccountRegistry &m_accounts;
    DeviceIdentity &m_device;
    HttpClient &m_http;
    Turns m_account;
    Turns m_tokens;
    std::optional<KnownToken> m_token;
    std::optional<milliseconds> m_signedInAt;
    std::optional<milliseconds> m_confirmedAt;
    bool m_isSignedOut = false;
    bool m_isConfirming = false;
};

// The answer, unless the account was switched while the exchange ran: then AccountSwitchedException.
QCoro::Task<HttpAnswer> answerFor(Turn account, QCoro::Task<HttpAnswer> exchange);

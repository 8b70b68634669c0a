#pragma once

#include "services/account/account_part.h"
#include "services/account/profile_service.h"
#include "utils/turns.h"

#include <QObject>

// Changes of the user's own data, for screens: nothing throws, and what went wrong can be read here.
class ProfileProvider : public QObject, public AccountPart
{
    Q_OBJECT
    Q_PROPERTY(bool isLoading READ isLoading NOTIFY changed)
    Q_PROPERTY(QString error READ error NOTIFY changed)
    Q_PROPERTY(QString message READ message NOTIFY changed)

public:
    explicit ProfileProvider(ApiService &api) : m_service(api) {}

    bool isLoading() const { return m_isLoading; }
    const QString &error() const { return m_error; }        // of the last operation that failed; null without one
    const QString &message() const { return m_message; }    // the service's, of the last request for a code

    QCoro::Task<std::optional<User>> updateName(QString name);
    QCoro::Task<std::optional<User>> updatePhoneHidden(bool isHidden);
    QCoro::Task<std::optional<User>> updateSearchable(bool isSearchable);
    QCoro::Task<std::optional<User>> updateBirthDate(QDate date);
    QCoro::Task<QString> uploadAvatar(QString filePath);                // null when it failed, or without an address
    QCoro::Task<bool> deleteAvatar();

    QCoro::Task<bool> requestEmailChange(QString newEmail, QString password);
    QCoro::Task<std::optional<User>> confirmEmailChange(QString code);
    QCoro::Task<bool> requestPhoneVerify(QString phone);
    QCoro::Task<std::optional<User>> confirmPhone(QString phone, QString code);
    QCoro::Task<bool> requestPhoneChange();
    QCoro::Task<bool> confirmPhoneChange(QString code);
    QCoro::Task<bool> requestPhoneSms(QString phone);
    QCoro::Task<QString> requestWaitCall(QString phone);                // the number to call; null when it failed
    QCoro::Task<QJsonObject> checkWaitCall();                           // can be asked again and again: disturbs nobody

    void forgetAccount() override;                  // another account follows; what is still asked for this one fails silently

signals:
    void changed();

private:
    template<typename T>
    QCoro::Task<std::optional<T>> run(QCoro::Task<T> operation);
    QCoro::Task<bool> done(QCoro::Task<> operation);
    QCoro::Task<bool> asked(QCoro::Task<QString> request);
    QCoro::Task<QString> noted(QCoro::Task<QString> request);
    void begin();
    void end();

    ProfileService m_service;
    bool m_isLoading = false;
    QString m_error;
    QString m_message;
    Turns m_accounts;
};

#pragma once

#include "device_descriptor.h"
#include "models/user.h"

class ApiService;

// What a registration gave.
struct Registration
{
    QString message;
    QString zid;
};

// The calls around signing in. A login is an email address or a ZID. They throw what ApiService throws.
class AuthService
{
public:
    AuthService(ApiService &api, DeviceIdentity &device) : m_api(api), m_device(device) {}

    QCoro::Task<std::optional<User>> getCurrentUser();          // absent without a token
    QCoro::Task<User> login(QString login, QString password);   // keeps the new session's token
    QCoro::Task<Registration> registerAccount(QString name, QString email, QString password, QString birthDate);
    QCoro::Task<QString> forgotPassword(QString login);         // these two answer the service's message
    QCoro::Task<QString> resetPassword(QString code, QString login, QString password, QString confirmation);
    QCoro::Task<> logout(QString token);                        // of a session that is over here already
    QCoro::Task<> deleteAccount();                              // the token goes only with the account

private:
    ApiService &m_api;
    DeviceDescriptor m_device;
};

// What to say of a failed call, in words that translateApiError() understands.
QString failureText(const std::exception_ptr &failure);

#pragma once

#include "models/user.h"

#include <QCoroTask>

class ApiService;

// The signed-in user's own data at the service. Throws what ApiService throws, and JsonError for an unreadable answer.
class ProfileService
{
public:
    explicit ProfileService(ApiService &api) : m_api(api) {}

    QCoro::Task<User> updateName(QString name);
    QCoro::Task<User> updatePhoneHidden(bool isHidden);
    QCoro::Task<User> updateSearchable(bool isSearchable);
    QCoro::Task<User> updateBirthDate(QDate date);
    QCoro::Task<QString> uploadAvatar(QString filePath);                // its address; null when the answer has none
    QCoro::Task<> deleteAvatar();

    // What asks for a code answers what the service says of it.
    QCoro::Task<QString> requestEmailChange(QString newEmail, QString password);
    QCoro::Task<User> confirmEmailChange(QString code);
    QCoro::Task<QString> requestPhoneVerify(QString phone);
    QCoro::Task<User> confirmPhone(QString phone, QString code);
    QCoro::Task<QString> requestPhoneChange();
    QCoro::Task<> confirmPhoneChange(QString code);
    QCoro::Task<QString> requestPhoneSms(QString phone);
    QCoro::Task<QString> requestWaitCall(QString phone);                // the number that the user is to call; "" without one
    QCoro::Task<QJsonObject> checkWaitCall();

private:
    QCoro::Task<User> change(QJsonObject change);

    ApiService &m_api;
};

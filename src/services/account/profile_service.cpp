#include "profile_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"

using namespace Qt::StringLiterals;

namespace {

QCoro::Task<QString> textOf(QCoro::Task<QJsonValue> call, QString key, QString otherwise)
{
    const QJsonObject answer = co_await objectOf(std::move(call));
    const QString text = json::text(answer[key]);
    co_return text.isNull() ? otherwise : text;
}

} // namespace

QCoro::Task<User> ProfileService::change(QJsonObject change)
{
    return recordOf<User>(m_api.put("/profile", change));
}

QCoro::Task<User> ProfileService::updateName(QString name)
{
    const QJsonObject change{{"name", name}};
    const QJsonObject answer = co_await requiredObjectOf(m_api.put("/profile", change));
    co_return User::fromJson(json::unwrapped(answer, {"user"}).toObject());
}

QCoro::Task<User> ProfileService::updatePhoneHidden(bool isHidden) { return change({{"phone_hidden", isHidden}}); }
QCoro::Task<User> ProfileService::updateSearchable(bool isSearchable) { return change({{"is_searchable", isSearchable}}); }
QCoro::Task<User> ProfileService::updateBirthDate(QDate date) { return change({{"birth_date", date.toString(Qt::ISODate)}}); }

QCoro::Task<QString> ProfileService::uploadAvatar(QString filePath)
{
    return textOf(m_api.uploadFile("/profile/avatar", filePath), "avatar", {});
}

QCoro::Task<> ProfileService::deleteAvatar()
{
    return doneWith(m_api.remove("/profile/avatar"));
}

QCoro::Task<QString> ProfileService::requestEmailChange(QString newEmail, QString password)
{
    const QJsonObject body{{"new_email", newEmail}, {"password", password}};
    return textOf(m_api.post("/profile/email/request-change", body), "message", u"Код отправлен"_s);
}

QCoro::Task<User> ProfileService::confirmEmailChange(QString code)
{
    return recordOf<User>(m_api.post("/profile/email/confirm", QJsonObject{{"code", code}}));
}

QCoro::Task<QString> ProfileService::requestPhoneVerify(QString phone)
{
    return textOf(m_api.post("/profile/phone/request-verify", QJsonObject{{"phone", phone}}), "message", u"Ожидайте звонок"_s);
}

QCoro::Task<User> ProfileService::confirmPhone(QString phone, QString code)
{
    return recordOf<User>(m_api.post("/profile/phone/confirm", QJsonObject{{"phone", phone}, {"code", code}}));
}

QCoro::Task<QString> ProfileService::requestPhoneChange()
{
    return textOf(m_api.post("/profile/phone/request-change"), "message", u"Ожидайте звонок"_s);
}

QCoro::Task<> ProfileService::confirmPhoneChange(QString code)
{
    return doneWith(m_api.post("/profile/phone/confirm-change", QJsonObject{{"code", code}}));
}

QCoro::Task<QString> ProfileService::requestPhoneSms(QString phone)
{
    return textOf(m_api.post("/profile/phone/request-sms", QJsonObject{{"phone", phone}}), "message", u"SMS отправлено"_s);
}

QCoro::Task<QString> ProfileService::requestWaitCall(QString phone)
{
    return textOf(m_api.post("/profile/phone/request-wcall", QJsonObject{{"phone", phone}}), "call_number", u""_s);
}

QCoro::Task<QJsonObject> ProfileService::checkWaitCall()
{
    return requiredObjectOf(m_api.post("/profile/phone/check-wcall"));
}

#include "auth_service.h"

#include "services/transport/api_service.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/errors.h"
#include "utils/json.h"

#include <QLoggingCategory>

namespace {

Q_LOGGING_CATEGORY(authLog, "AUTH")

// The body of a call that names an account.
QJsonObject bodyFor(const QString &login)
{
    static const QRegularExpression digits(QStringLiteral("^[0-9]+$"));
    const QString name = login.trimmed();
    return {{digits.match(name).hasMatch() ? "zid" : "email", name}};
}

QString messageIn(const QJsonValue &answer)
{
    return answer["message"].toString();
}

} // namespace

QCoro::Task<std::optional<User>> AuthService::getCurrentUser()
{
    const QString token = co_await m_api.token();
    if (token.isEmpty())
        co_return std::nullopt;
    const QJsonValue answer = co_await m_api.get("/me");
    co_return std::optional(User::fromJson(answer.toObject()));
}

QCoro::Task<User> AuthService::login(QString login, QString password)
{
    QJsonObject body = co_await m_device.describe();
    const QJsonObject account = bodyFor(login);
    for (auto entry = account.begin(); entry != account.end(); ++entry)
        body.insert(entry.key(), entry.value());
    body.insert("password", password);

    const QJsonObject answer = (co_await m_api.post("/login", body)).toObject();
    const QString token = json::requiredText(answer, "token");
    co_await m_api.setToken(token);
    const QJsonObject user = answer.value("user").toObject();
    qCInfo(authLog).noquote() << "[AuthService] login response user keys:" << user.keys().join(", ");
    co_return User::fromJson(user);
}

QCoro::Task<Registration> AuthService::registerAccount(QString name, QString email, QString password,
                                                       QString birthDate)
{
    QJsonObject body{{"name", name}, {"email", email}, {"password", password}, {"password_confirmation", password}};
    if (!birthDate.isEmpty())
        body.insert("birth_date", birthDate);
    const QJsonValue answer = co_await m_api.post("/register", body);
    const QJsonValue message = answer["message"];
    const QJsonValue zid = answer["zid"];
    co_return Registration{
        message.isString() ? message.toString() : fixedText<"checkEmailToConfirm">(),
        zid.isDouble() ? QString::number(zid.toInteger()) : zid.toString()};
}

QCoro::Task<QString> AuthService::forgotPassword(QString login)
{
    const QJsonObject body = bodyFor(login);
    co_return messageIn(co_await m_api.post("/forgot-password", body));
}

QCoro::Task<QString> AuthService::resetPassword(QString code, QString login, QString password, QString confirmation)
{
    QJsonObject body = bodyFor(login);
    body.insert("code", code);
    body.insert("password", password);
    body.insert("password_confirmation", confirmation);
    co_return messageIn(co_await m_api.post("/reset-password", body));
}

QCoro::Task<> AuthService::logout(QString token)
{
    return m_api.postForEnded(token, "/logout");
}

QCoro::Task<> AuthService::deleteAccount()
{
    co_await m_api.remove("/user/account");
    inBackground(m_api.setToken(QString()));        // no wait for the keyring, in which another account could come
}

QString failureText(const std::exception_ptr &failure)
{
    try {
        std::rethrow_exception(failure);
    } catch (const TransportException &error) {
        // The machine's own words would mislead: "Host not found" is no unknown user.
        return error.kind == TransportException::BadAnswer ? QStringLiteral("Server error") : QStringLiteral("Network error");
    } catch (const JsonError &) {
        return QStringLiteral("Server error");
    } catch (...) {
        return errorText(failure);
    }
}

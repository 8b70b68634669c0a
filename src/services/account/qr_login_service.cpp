#include "qr_login_service.h"

#include "config/api_config.h"
#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"
#include "utils/shown_name.h"

#include <QRegularExpression>
#include <QUrlQuery>

using namespace Qt::StringLiterals;

static constexpr int longestToken = 256;

QString QrLoginSession::payload() const
{
    return ApiConfig::current().webUrl + "/login/qr?t="_L1 + token;
}

QCoro::Task<QrLoginSession> QrLoginService::create()
{
    const QJsonObject device = co_await m_device.describe();
    const QJsonObject answer = co_await requiredObjectOf(m_api.post("/auth/qr", device));
    const std::chrono::seconds ttl(json::looseInt(answer["expires_in"_L1]).value_or(60));
    const QrLoginSession session{json::requiredText(answer, "token"), json::requiredText(answer, "secret"), ttl};
    if (session.token.size() > longestToken)
        throw JsonError(u"the token of a code is too long"_s);
    co_return session;
}

QCoro::Task<QrLoginStatus> QrLoginService::poll(QrLoginSession session)
{
    const auto encoded = [](const QString &text) { return QString::fromLatin1(QUrl::toPercentEncoding(text)); };
    const QString path = "/auth/qr/"_L1 + encoded(session.token) + "?secret="_L1 + encoded(session.secret);
    const QJsonObject answer = co_await objectOf(m_api.get(path));
    QrLoginStatus status;
    status.status = json::text(answer["status"_L1]);
    if (status.status.isNull())
        status.status = u"pending"_s;
    status.scannerName = shownName(answer["scanned_by"_L1].toObject()["name"_L1].toVariant().toString());
    status.authToken = json::text(answer["auth_token"_L1]);
    if (answer["user"_L1].isObject())
        status.user = User::fromJson(answer["user"_L1].toObject());
    co_return status;
}

QCoro::Task<QList<DeviceSession>> QrLoginService::sessions()
{
    const QJsonValue answer = co_await m_api.get("/sessions");
    co_return json::records<DeviceSession>(json::listIn(answer, {"sessions", "data"}).value_or(QJsonArray()));
}

QCoro::Task<> QrLoginService::terminate(qint64 sessionId)
{
    return doneWith(m_api.remove(u"/sessions/%1"_s.arg(sessionId)));
}

QCoro::Task<> QrLoginService::terminateOthers()
{
    return doneWith(m_api.remove(u"/sessions/others"_s));
}

QString QrLoginService::tokenFromPayload(const QString &text)
{
    static const QRegularExpression token(u"\\A[A-Za-z0-9_-]{1,%1}\\z"_s.arg(longestToken));
    const QUrl address(text.trimmed(), QUrl::StrictMode);
    const bool isOurs = address.scheme() == "kolta"_L1 && address.host() == "login"_L1;
    const bool isWeb = (address.scheme() == "https"_L1 || address.scheme() == "http"_L1) && address.host() == QUrl(ApiConfig::current().webUrl).host()
                       && address.path().startsWith("/login/qr"_L1);
    if (!isOurs && !isWeb)
        return {};
    const QUrlQuery query(address);
    const QString found = query.queryItemValue(query.hasQueryItem(u"t"_s) ? u"t"_s : u"token"_s, QUrl::FullyDecoded);
    return token.match(found).hasMatch() ? found : QString();
}

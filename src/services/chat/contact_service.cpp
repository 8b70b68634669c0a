#include "contact_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"
#include "utils/debug_log_service.h"
#include "utils/phone_number.h"

#include <QDebug>

namespace {

QString contactPath(qint64 userId, const QString &rest = {})
{
    return QStringLiteral("/contacts/%1").arg(userId) + rest;
}

QString requestPath(qint64 requestId, const QString &rest)
{
    return QStringLiteral("/contact-requests/%1").arg(requestId) + rest;
}

QString searchPath(const QByteArray &key, const QString &value)
{
    return "/users/search?" + key + u'=' + QString::fromLatin1(QUrl::toPercentEncoding(value));
}

bool isGroup(const QJsonObject &hit)
{
    return hit.value("type") == QLatin1String("group");
}

} // namespace

QCoro::Task<QList<User>> ContactService::getContacts()
{
    const QJsonValue answer = co_await m_api.get("/contacts");
    const QJsonArray people = listInAnswer(answer);
    auto reading = m_reader.run([people] { return json::records<User>(people); });
    const QList<User> contacts = co_await reading;
    const auto statuses = std::count_if(contacts.begin(), contacts.end(),
                                        [](const User &contact) { return contact.emojiStatus.has_value(); });
    const QStringList keys = people.at(0).toObject().keys();
    DebugLogService::general(QStringLiteral("contacts: %1, with emoji_status: %2; keys: %3")
                                 .arg(contacts.size()).arg(statuses)
                                 .arg(keys.isEmpty() ? QStringLiteral("-") : keys.join(u',')));
    co_return contacts;
}

QCoro::Task<QList<User>> ContactService::getBlockedUsers()
{
    const QJsonValue answer = co_await m_api.get("/contacts/blocked");
    co_return json::records<User>(listInAnswer(answer));
}

QCoro::Task<> ContactService::addContact(qint64 userId)
{
    return doneWith(m_api.post("/contacts", QJsonObject{{"user_id", userId}}));
}

QCoro::Task<> ContactService::removeContact(qint64 userId)
{
    return doneWith(m_api.remove(contactPath(userId)));
}

QCoro::Task<> ContactService::blockUser(qint64 userId)
{
    return doneWith(m_api.post(contactPath(userId, "/block")));
}

QCoro::Task<> ContactService::unblockUser(qint64 userId)
{
    return doneWith(m_api.post(contactPath(userId, "/unblock")));
}

QCoro::Task<> ContactService::reportUser(qint64 userId, QString reason)
{
    return doneWith(m_api.post(QStringLiteral("/users/%1/report").arg(userId), QJsonObject{{"reason", reason}}));
}

QCoro::Task<QList<QJsonObject>> ContactService::getIncomingRequests()
{
    const QJsonValue answer = co_await m_api.get("/contact-requests/incoming");
    co_return json::objects(json::listIn(answer, {"data"}).value_or(QJsonArray()));
}

QCoro::Task<> ContactService::acceptRequest(qint64 requestId)
{
    return doneWith(m_api.post(requestPath(requestId, "/accept")));
}

QCoro::Task<> ContactService::rejectRequest(qint64 requestId)
{
    return doneWith(m_api.post(requestPath(requestId, "/reject")));
}

QCoro::Task<QList<User>> ContactService::search(QString query)
{
    const QJsonValue answer = co_await m_api.get(searchPath("q", query));
    QList<User> people;
    for (const QJsonObject &hit : json::objects(answer.toArray())) {
        if (!isGroup(hit))
            people.append(User::fromJson(hit));
    }
    co_return people;
}

QCoro::Task<QList<QJsonObject>> ContactService::searchGroups(QString query)
{
    const QJsonValue answer = co_await m_api.get(searchPath("q", query));
    QList<QJsonObject> hits = json::objects(answer.toArray());
    hits.removeIf([](const QJsonObject &hit) { return !isGroup(hit); });
    co_return hits;
}

QCoro::Task<std::optional<User>> ContactService::searchByZid(QString zid)
{
    return searchOne("zid", zid);
}

QCoro::Task<std::optional<User>> ContactService::searchByPhone(QString phone)
{
    return searchOne("phone", phone);
}

QCoro::Task<std::optional<User>> ContactService::searchOne(QByteArray key, QString value)
{
    try {
        const QJsonValue answer = co_await m_api.get(searchPath(key, value));
        const QJsonValue hit = answer.isArray() ? answer.toArray().at(0) : answer;
        if (hit.isObject())
            co_return User::fromJson(hit.toObject());
    } catch (const ApiException &refusal) {
        if (refusal.status != 404)
            throw;
    }
    co_return std::nullopt;
}

QCoro::Task<QList<QJsonObject>> ContactService::syncDeviceContacts()
{
    QList<QJsonObject> matched;
    const QString session = m_api.cachedToken();
    const bool isGranted = co_await m_addressBook.requestAccess();
    if (!isGranted)
        co_return matched;
    const QStringList numbers = co_await m_addressBook.phoneNumbers();
    QStringList phones;
    for (const QString &number : numbers) {
        if (const QString phone = phone_number::international(number); !phone.isNull())
            phones.append(phone);
    }
    phones.removeDuplicates();
    if (phones.isEmpty())
        co_return matched;
    if (m_api.cachedToken() != session)     // nobody else has agreed to it
        throw AccountSwitchedException();
    qInfo("[ContactService] Syncing %lld phone numbers", qint64(phones.size()));
    const QJsonObject body{{"phones", QJsonArray::fromStringList(phones)}};
    const QJsonValue answer = co_await m_api.post("/contacts/sync", body);
    matched = json::objects(answer["matched_users"].toArray());
    qInfo("[ContactService] Matched %lld users", qint64(matched.size()));
    co_return matched;
}

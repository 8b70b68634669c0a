/*
 * Builds the paths and bodies for the calls about groups and their members, sends them through
 * ApiService and reads the answers as a Chat, as plain objects or as nothing at all. Some calls go
 * by the id of the chat, under "/chats", and others by the id of the group, under "/groups". Calls
 * that have only to succeed end in doneWith, so their callers learn of a failure by exception
 * alone. Nothing is kept between calls.
 */
#include "group_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"

#include <QDebug>

namespace {

QString chatPath(qint64 chatId, const QString &rest = {})
{
    return QStringLiteral("/chats/%1").arg(chatId) + rest;
}

// Chat 5, user 9 and "/mute" give "/chats/5/members/9/mute".
QString memberPath(qint64 chatId, qint64 userId, const QString &rest = {})
{
    return chatPath(chatId, QStringLiteral("/members/%1").arg(userId)) + rest;
}

// Takes the id of a group, not of a chat. Both are qint64, so the compiler won't notice when they
// are mixed up.
QString groupPath(qint64 groupId, const QString &rest)
{
    return QStringLiteral("/groups/%1").arg(groupId) + rest;
}

// Gives the names of the fields without their values, which keeps the group's name and description
// out of the log.
QString keysOf(const QJsonObject &object)
{
    return object.keys().join(u',');
}

} // namespace

QCoro::Task<Chat> GroupService::createGroupChat(QString name, QList<qint64> userIds)
{
    return recordOf<Chat>(
        m_api.post("/chats/group", QJsonObject{{"name", name}, {"user_ids", json::array(userIds)}}));
}

QCoro::Task<Chat> GroupService::updateGroupChat(qint64 chatId, GroupChange change)
{
    QJsonObject body;
    // The fields are handed on as optionals, so that one left absent can be told from an empty
    // text or from false.
    json::put(body, QLatin1String("name"), change.name);
    json::put(body, QLatin1String("description"), change.description);
    json::put(body, QLatin1String("is_public"), change.isPublic);
    const QString path = chatPath(chatId, "/group");
    qInfo().noquote() << "[ChatService] updateGroupChat: PUT" << path << keysOf(body);
    const QJsonObject answer = co_await requiredObjectOf(m_api.put(path, body));
    // Logged before the chat is read, so the fields are on record even if Chat::fromJson throws.
    qInfo().noquote() << "[ChatService] updateGroupChat response:" << keysOf(answer);
    co_return Chat::fromJson(answer);
}

QCoro::Task<QString> GroupService::uploadGroupAvatar(qint64 chatId, QString filePath)
{
    const QJsonValue answer = co_await m_api.uploadFile(chatPath(chatId, "/group/avatar"), filePath);
    co_return json::text(answer["avatar"]);
}

QCoro::Task<> GroupService::leaveGroup(qint64 chatId)
{
    return doneWith(m_api.post(chatPath(chatId, "/leave")));
}

QCoro::Task<Chat> GroupService::joinGroup(qint64 groupId)
{
    return recordOf<Chat>(m_api.post(groupPath(groupId, "/join")));
}

QCoro::Task<QJsonObject> GroupService::requestJoinGroup(qint64 groupId)
{
    return requiredObjectOf(m_api.post(groupPath(groupId, "/request-join")));
}

QCoro::Task<QList<QJsonObject>> GroupService::getJoinRequests(qint64 groupId)
{
    // The query is part of the rest of the path and asks for pending requests only.
    const QJsonArray answer = co_await requiredListOf(m_api.get(groupPath(groupId, "/join-requests?status=pending")));
    co_return json::objects(answer);
}

QCoro::Task<> GroupService::handleJoinRequest(qint64 groupId, qint64 requestId, QString action)
{
    // The request's id goes into the path and the decision into the body, as the caller spelt it.
    const QString path = groupPath(groupId, QStringLiteral("/join-requests/%1").arg(requestId));
    return doneWith(m_api.post(path, QJsonObject{{"action", action}}));
}

QCoro::Task<> GroupService::addMembers(qint64 chatId, QList<qint64> userIds)
{
    return doneWith(m_api.post(chatPath(chatId, "/members"), QJsonObject{{"user_ids", json::array(userIds)}}));
}

QCoro::Task<> GroupService::removeMember(qint64 chatId, qint64 userId)
{
    return doneWith(m_api.remove(memberPath(chatId, userId)));
}

// The request doesn't say which state is wanted, unlike the calls for blocking and history, so the
// caller can't choose the outcome here.
QCoro::Task<> GroupService::toggleMemberMute(qint64 chatId, qint64 userId)
{
    return doneWith(m_api.post(memberPath(chatId, userId, "/mute")));
}

QCoro::Task<> GroupService::blockGroupMember(qint64 groupId, qint64 userId, bool block)
{
    // Built on the group's path, not by memberPath, which would put the id under "/chats".
    const QString path = groupPath(groupId, QStringLiteral("/members/%1/block").arg(userId));
    return doneWith(m_api.post(path, QJsonObject{{"block", block}}));
}

// Despite the name it sets the state given in "open" rather than flipping it.
QCoro::Task<> GroupService::toggleMemberHistory(qint64 chatId, qint64 userId, bool open)
{
    return doneWith(m_api.put(memberPath(chatId, userId, "/history"), QJsonObject{{"open", open}}));
}

QCoro::Task<> GroupService::changeMemberRole(qint64 chatId, qint64 userId, MemberRole role)
{
    return doneWith(m_api.put(memberPath(chatId, userId, "/role"), QJsonObject{{"role", nameOf(role)}}));
}

#pragma once

#include "models/chat.h"

#include <QCoroTask>

class ApiService;

// The REST calls of groups. They throw what ApiService throws, and JsonError for an answer that is not what it should be.
class GroupService
{
public:
    explicit GroupService(ApiService &api) : m_api(api) {}

    struct GroupChange                                              // what is absent stays
    {
        std::optional<QString> name;
        std::optional<QString> description;
        std::optional<bool> isPublic;
    };
    QCoro::Task<Chat> createGroupChat(QString name, QList<qint64> userIds);
    QCoro::Task<Chat> updateGroupChat(qint64 chatId, GroupChange change);
    QCoro::Task<QString> uploadGroupAvatar(qint64 chatId, QString filePath);    // null when the answer has none
    QCoro::Task<> leaveGroup(qint64 chatId);
    QCoro::Task<Chat> joinGroup(qint64 groupId);
    QCoro::Task<QJsonObject> requestJoinGroup(qint64 groupId);
    QCoro::Task<QList<QJsonObject>> getJoinRequests(qint64 groupId);
    QCoro::Task<> handleJoinRequest(qint64 groupId, qint64 requestId, QString action);  // "approve", "reject"
    QCoro::Task<> addMembers(qint64 chatId, QList<qint64> userIds);
    QCoro::Task<> removeMember(qint64 chatId, qint64 userId);
    QCoro::Task<> toggleMemberMute(qint64 chatId, qint64 userId);
    QCoro::Task<> blockGroupMember(qint64 groupId, qint64 userId, bool block);
    QCoro::Task<> toggleMemberHistory(qint64 chatId, qint64 userId, bool open);
    QCoro::Task<> changeMemberRole(qint64 chatId, qint64 userId, MemberRole role);

private:
    ApiService &m_api;
};

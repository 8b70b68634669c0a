#pragma once

#include "providers/chat/list/chat_table.h"

#include <QCoroTask>

struct ChatParts;

// What members and owners do with a group. The service comes first: what it refuses changes nothing here.
class GroupActions
{
public:
    explicit GroupActions(ChatParts &parts) : m_parts(parts) {}

    QCoro::Task<Chat> createGroupChat(QString name, QList<qint64> userIds);             // throws
    QCoro::Task<bool> addGroupMembers(qint64 chatId, QList<qint64> userIds);
    QCoro::Task<bool> removeGroupMember(qint64 chatId, qint64 userId);
    QCoro::Task<bool> toggleGroupMemberMute(qint64 chatId, qint64 userId);
    struct GroupChange
    {
        std::optional<QString> name;
        std::optional<QString> description;
        std::optional<bool> isPublic;
    };
    QCoro::Task<bool> updateGroupChat(qint64 chatId, GroupChange change);
    QCoro::Task<QString> uploadGroupAvatar(qint64 chatId, QString path);                // null on failure
    QCoro::Task<bool> deleteGroupChat(qint64 chatId);
    QCoro::Task<bool> leaveGroup(qint64 chatId);
    void decrementJoinRequests(qint64 chatId);

private:
    void leave(qint64 chatId);

    ChatParts &m_parts;
};

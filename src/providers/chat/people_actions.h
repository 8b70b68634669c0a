#pragma once

#include "models/chat.h"

#include <QSet>

struct ChatRooms;

// Groups and contacts, as far as a chat's own screens act on them.
class PeopleActions
{
public:
    explicit PeopleActions(ChatRooms &rooms);

    QCoro::Task<std::optional<qint64>> fetchContactRequestId(qint64 userId);
    QCoro::Task<bool> acceptContactFromChat(qint64 userId);
    QCoro::Task<bool> rejectContactFromChat(qint64 userId);
    QCoro::Task<bool> blockUserFromChat(qint64 userId);
    void noteContactRequest(qint64 userId, qint64 requestId);
    void forgetContactRequest(qint64 userId);
    bool hasAcceptedBanner(qint64 chatId) const;
    void showAcceptedBanner(qint64 chatId);
    void clearAcceptedBanner(qint64 chatId);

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

    void reset();
};

#pragma once

#include "chat_table.h"

#include <QCoroTask>

struct ChatRooms;

// Groups and contacts, as far as a chat's own screens act on them. The service comes first: what it refuses changes
// nothing here.
class PeopleActions
{
public:
    explicit PeopleActions(ChatRooms &rooms) : m_rooms(rooms) {}

    QCoro::Task<std::optional<qint64>> fetchContactRequestId(qint64 userId);
    QCoro::Task<bool> acceptContactFromChat(qint64 userId);
    QCoro::Task<bool> rejectContactFromChat(qint64 userId);
    QCoro::Task<bool> blockUserFromChat(qint64 userId);
    void noteContactRequest(qint64 userId, qint64 requestId) { m_requestIds.insert(userId, requestId); }
    void forgetContactRequest(qint64 userId) { m_requestIds.remove(userId); }
    void markContactAccepted(qint64 userId);                // in the first personal chat, which then shows the banner
    void erasePersonalChats(qint64 userId);
    bool hasAcceptedBanner(qint64 chatId) const { return m_acceptedBanners.contains(chatId); }
    void showAcceptedBanner(qint64 chatId) { m_acceptedBanners.insert(chatId); }
    void clearAcceptedBanner(qint64 chatId) { m_acceptedBanners.remove(chatId); }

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

private:
    // Whether the service accepted, and the account is still the one that asked.
    QCoro::Task<bool> isAccepted(const char *action, QCoro::Task<> request);
    void setContactStatus(const ChatPtr &chat, const QString &status);
    void leave(qint64 chatId);

    ChatRooms &m_rooms;
    QHash<qint64, qint64> m_requestIds;                     // by the user who asks
    QSet<qint64> m_acceptedBanners;
};

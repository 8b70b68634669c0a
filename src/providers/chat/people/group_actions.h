#pragma once

#include "providers/chat/list/chat_table.h"

#include <QCoroTask>
#include <QSet>

#include <functional>

struct ChatParts;

// What members and owners do with a group. The service comes first: what it refuses changes nothing here. Where its answer
// is lost, the group itself tells what has come of it.
class GroupActions
{
public:
    enum class Outcome {
        Done,
        Refused,                            // all is as it was
        Unknown,                            // the group can't be read, either
    };

    explicit GroupActions(ChatParts &parts) : m_parts(parts) {}

    struct LostGroup                        // it may be there, but the answer was lost
    {
        QString name;                       // null: there is none
        QList<qint64> userIds;
        QSet<qint64> chatsBefore;
    };
    // Throws. Who asks again after a failure hands in the same `lost`, which keeps a second group from being made.
    QCoro::Task<Chat> createGroupChat(QString name, QList<qint64> userIds, std::shared_ptr<LostGroup> lost = std::make_shared<LostGroup>());
    QCoro::Task<Outcome> addGroupMembers(qint64 chatId, QList<qint64> userIds);
    QCoro::Task<Outcome> removeGroupMember(qint64 chatId, qint64 userId);
    QCoro::Task<Outcome> toggleGroupMemberMute(qint64 chatId, qint64 userId);
    struct GroupChange
    {
        std::optional<QString> name;
        std::optional<QString> description;
        std::optional<bool> isPublic;
    };
    QCoro::Task<Outcome> updateGroupChat(qint64 chatId, GroupChange change);
    QCoro::Task<QString> uploadGroupAvatar(qint64 chatId, QString path);                // null on failure
    QCoro::Task<Outcome> deleteGroupChat(qint64 chatId);
    QCoro::Task<Outcome> leaveGroup(qint64 chatId);
    void decrementJoinRequests(qint64 chatId);

private:
    using Judge = std::function<Outcome(const Chat *group)>;        // as it is now; null: it is gone for the user

    QCoro::Task<Outcome> ask(const char *action, qint64 chatId, QCoro::Task<> request, Judge judge);
    QCoro::Task<Outcome> outcomeOf(std::exception_ptr failure, qint64 chatId, Judge judge);
    QCoro::Task<std::optional<Chat>> find(LostGroup lost);
    void enlist(const Chat &chat);
    QCoro::Task<Outcome> part(const char *action, qint64 chatId, QCoro::Task<> request);

    ChatParts &m_parts;
};

#pragma once

#include "member_look.h"
#include "member_rules.h"
#include "screens/groups/group_follower.h"

#include <QSet>

#include <functional>

class ChatDoor;

// What is done with single members of a group. Each deed is the opposite of what `member` shows.
class MemberActions : public GroupFollower
{
    Q_OBJECT
    QML_ELEMENT

public:
    MemberActions();
    ~MemberActions() override;

    Q_INVOKABLE MemberRights rightsOver(const MemberLook &member) const;

    Q_INVOKABLE void showProfile(const MemberLook &member);
    Q_INVOKABLE void write(const MemberLook &member);
    Q_INVOKABLE void toggleMute(const MemberLook &member);
    Q_INVOKABLE void toggleAdmin(const MemberLook &member);
    Q_INVOKABLE void toggleHistory(const MemberLook &member);
    Q_INVOKABLE void toggleBlock(const MemberLook &member);
    Q_INVOKABLE void remove(qint64 userId);

protected:
    void refresh() override {}

private:
    std::optional<User> find(const MemberLook &member) const;       // absent: no member any more
    using Check = std::function<bool(const User *member)>;          // null: no member any more
    QCoro::Task<> moderate(qint64 userId, QCoro::Task<> request, Check isDone, QString doneText);
    QCoro::Task<> flipMute(qint64 userId);
    QCoro::Task<> expel(qint64 userId);

    std::unique_ptr<ChatDoor> m_door;
    QSet<qint64> m_beingFlipped;
};

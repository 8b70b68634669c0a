#pragma once

#include "screens/chat/chat_follower.h"
#include "utils/turns.h"

#include <QCoroTask>

class GroupActions;

// What the parts of a group's pages have in common.
class GroupFollower : public ChatFollower
{
    Q_OBJECT
    QML_ANONYMOUS

protected:
    ChatPtr group() const;                  // as it is now
    GroupActions &actions() const;
    QCoro::Task<> reread();                 // the group, then who of its members is there

    Turns m_life;
};

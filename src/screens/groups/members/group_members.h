#pragma once

#include "member_look.h"
#include "screens/groups/group_follower.h"
#include "utils/value_rows.h"

// The members of a group in their order. Of thousands only those in sight are rows.
class GroupMembers : public GroupFollower
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(QAbstractItemModel *inSight READ inSight CONSTANT)

public:
    int count() const { return int(m_order.size()); }
    QAbstractItemModel *inSight() { return &m_rows; }

    Q_INVOKABLE void setSight(int first, int count);
    Q_INVOKABLE MemberLook at(int place) const;

protected:
    void refresh() override;

private:
    void showRows();

    ChatPtr m_group;
    QList<int> m_order;
    int m_first = 0;
    int m_countInSight = 0;
    ValueRows<MemberLook> m_rows;
};

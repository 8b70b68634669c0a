#pragma once

#include "member_look.h"
#include "screens/groups/group_follower.h"
#include "utils/value_rows.h"

// A row of the list, and whom it shows for now.
struct MemberSeat
{
    Q_GADGET
    QML_VALUE_TYPE(memberSeat)
    Q_PROPERTY(MemberLook member MEMBER member CONSTANT)

public:
    qint64 id = 0;
    MemberLook member;

    bool operator==(const MemberSeat &) const = default;
};

// The members of a group in their order. Of thousands only those in sight are rows, and who comes into sight takes over the
// row of one who has left it.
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
    ValueRows<MemberSeat> m_rows;
    qint64 m_seatsMade = 0;
};

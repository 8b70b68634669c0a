/*
 * Keeps the members of a group in order and makes rows of the stretch in sight. refresh() follows
 * the group and setSight() the scrolling; both end in showRows(), which asks at() for each member.
 * A place is an index into m_order, whose entries are indices into the member list of m_group, so
 * a new list needs a new order before anything is shown.
 */
#include "group_members.h"

#include "member_rules.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/session_providers.h"

void GroupMembers::refresh()
{
    const ChatPtr before = std::exchange(m_group, group());
    const int countBefore = count();
    // A new message makes a new record of the group, but with the very same list of members.
    if (!before || !before->members.isSharedWith(m_group->members) || before->creatorId != m_group->creatorId)
        m_order = memberOrder(*m_group);
    showRows();
    if (count() != countBefore)
        emit changed();
}

void GroupMembers::setSight(int first, int count)
{
    m_first = first;
    m_countInSight = count;
    showRows();
}

void GroupMembers::showRows()
{
    QHash<qint64, qint64> seats;            // by member
    for (int row = 0; row < m_rows.rowCount(); ++row)
        seats.insert(m_rows.at(row)->member.id, m_rows.at(row)->id);
    QList<MemberSeat> rows;
    // The stretch is cut to the places that exist, so a sight beyond either end gives fewer rows
    // or none.
    for (int place = std::max(0, m_first); place < std::min(count(), m_first + m_countInSight); ++place) {
        const MemberLook member = at(place);
        rows.append({.id = seats.take(member.id), .member = member});
    }
    // Whoever stays in sight has kept their row by now. With A, B, C in rows 1, 2, 3 and the sight
    // moved on to B, C, D, row 1 is vacant and goes to D. Real ids begin at 1, so 0 marks a member
    // without a row.
    QList<qint64> vacant = seats.values();
    for (MemberSeat &row : rows) {
        if (row.id == 0)
            row.id = vacant.isEmpty() ? ++m_seatsMade : vacant.takeLast();
    }
    m_rows.show(rows);
}

MemberLook GroupMembers::at(int place) const
{
    if (place < 0 || place >= count())
        return {};
    const User &member = m_group->members[m_order[place]];
    MemberLook look = MemberLook::of(*m_group, member, providers().nicknames.nickname(member.id),
                                     providers().chat.presence().getUserStatus(member.id));
    look.place = place;
    return look;
}

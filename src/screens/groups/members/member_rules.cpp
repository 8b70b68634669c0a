/*
 * Decides what a viewer may do with a member and in which order members are listed, from nothing
 * but the records passed in.
 */
#include "member_rules.h"

#include "utils/zid.h"

#include <array>

MemberRights MemberRights::of(const MemberViewer &viewer, const Chat &group, const User &member)
{
    // A viewer whose id isn't known equals nobody and passes on.
    if (viewer.id == member.id)
        return {};
    const bool isOfficial = member.isOfficial || isOfficialZid(member.zid);
    // Not even an administrator can moderate the creator.
    const bool canModerate = group.isAdmin() && group.creatorId != member.id;
    return {.canWrite = true,
            .canCall = member.contactStatus == u"accepted" && viewer.makesAudioCalls && !isOfficial,
            .canModerate = canModerate,
            .canChangeRole = canModerate && group.isOwner(viewer.id)};
}

QList<int> memberOrder(const Chat &group)
{
    std::array<QList<int>, 5> ranks;
    for (int place = 0; place < group.members.size(); ++place) {
        const User &member = group.members[place];
        // A blocked administrator gets 3 + 0 = 3, another blocked member 3 + 1 = 4. The creator
        // stays at 0 even when blocked. Within a rank the group's own order is kept.
        const int rank = group.creatorId == member.id ? 0 : (member.isBlockedInGroup ? 3 : 1) + (member.role != MemberRole::admin);
        ranks[size_t(rank)].append(place);
    }
    QList<int> order;
    for (const QList<int> &rank : ranks)
        order += rank;
    return order;
}

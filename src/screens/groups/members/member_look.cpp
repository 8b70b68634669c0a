/*
 * Builds a MemberLook from the records of the group, the member, the nickname and the presence,
 * and puts its state and role into words.
 */
#include "member_look.h"

#include "texts/interface_text.h"
#include "utils/dead_media_urls.h"

// A null nickname means that there is none. With the nickname "Bo" for "Robert", name is "Bo" and
// ownName "Robert"; without it, name is "Robert" and ownName empty. The place stays 0 for the
// caller to fill in.
MemberLook MemberLook::of(const Chat &group, const User &member, const QString &nickname, const std::optional<UserStatus> &status)
{
    return {.id = member.id,
            .name = nickname.isNull() ? member.name : nickname,
            .ownName = nickname.isNull() ? QString() : member.name,
            .zid = member.zid,
            .avatarUrl = DeadMediaUrls::avatarUrl(member.avatar),
            .device = status ? status->device : QString(),
            .isCreator = group.creatorId == member.id,
            .isAdmin = member.role == MemberRole::admin,
            .isBlocked = member.isBlockedInGroup,
            .isMuted = member.isMutedInGroup(),
            .seesHistory = member.canSeeFullHistory,
            .isOnline = !member.isBlockedInGroup && status && status->online,
            .isSmart = status && status->isSmart};
}

// The first that applies wins: a member both blocked and muted reads as blocked, and isSmart
// matters only for one who is online.
QString MemberLook::stateText() const
{
    if (isBlocked)
        return fixedText<"memberIsBlocked">();
    if (isMuted)
        return fixedText<"memberIsMuted">();
    if (!isOnline)
        return {};
    return isSmart ? fixedText<"memberIsSmart">() : fixedText<"memberIsOnline">();
}

QString MemberLook::roleText() const
{
    return isCreator ? fixedText<"memberIsOwner">() : isAdmin ? fixedText<"memberIsAdmin">() : QString();
}

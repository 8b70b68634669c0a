/*
 * Copies what a group's page needs out of a Chat into a plain value, then derives the link, the
 * member text and the meaning of a press on the picture from that copy alone.
 */
#include "group_look.h"

#include "config/api_config.h"
#include "models/chat.h"
#include "utils/dead_media_urls.h"
#include "utils/plural.h"

GroupLook GroupLook::of(const Chat &group, int onlineCount)
{
    // Without a count from the service, memberCount falls back to the number of members the chat
    // holds.
    return {.name = group.name,
            .description = group.description,
            .avatarUrl = DeadMediaUrls::avatarUrl(group.avatar),
            .zid = group.zid,
            .memberCount = group.membersCount.value_or(int(group.members.size())),
            .onlineCount = onlineCount,
            .requestCount = group.pendingJoinRequests,
            .isAdmin = group.isAdmin(),
            .isMuted = group.isMuted,
            .isPublic = group.isPublic,
            .hasStorage = group.isGroup()};
}

QString GroupLook::link() const
{
    return ApiConfig::current().publicDomain + u'/' + zid;
}

QString GroupLook::membersText() const
{
    return participantsRu(memberCount);
}

GroupLook::PicturePress GroupLook::pictureClick(bool isEditing) const
{
    // Outside editing an existing picture is enlarged, even for an admin; without one, an admin
    // gets Replace and others Nothing.
    if (!isEditing && !avatarUrl.isEmpty())
        return PicturePress::Enlarge;
    return isEditing || isAdmin ? PicturePress::Replace : PicturePress::Nothing;
}

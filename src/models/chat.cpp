#include "chat.h"

#include "texts/interface_text.h"
#include "utils/dead_media_urls.h"
#include "utils/shown_name.h"

#include <algorithm>

using namespace Qt::Literals::StringLiterals;

namespace {

// False only where the service says so.
bool voiceAllowedBy(const QJsonValue &value)
{
    return !((value.isBool() && !value.toBool()) || (value.isDouble() && value.toDouble() == 0));
}

} // namespace

Chat Chat::fromJson(const QJsonObject &json, json::Author author)
{
    Chat chat;
    chat.id = json::requiredStrictInt(json, "id");
    chat.type = json::text(json["type"_L1]);
    chat.name = shownName(json::text(json["name"_L1]));
    chat.avatar = json::filledText(json["avatar"_L1]);
    chat.description = json::text(json["description"_L1]);
    chat.zid = json::text(json["zid"_L1]);
    chat.members = json::records<User>(json["members"_L1]);
    chat.membersCount = json::looseInt(json["members_count"_L1]);
    chat.lastMessage = json::readable<Message>(json["last_message"_L1], author);
    chat.unreadCount = int(json::strictInt(json["unread_count"_L1]).value_or(0));
    chat.unseenReactionsCount = int(json::looseInt(json["unseen_reactions_count"_L1]).value_or(0));
    chat.createdAt = json::time(json["created_at"_L1]);
    chat.contactStatus = json::text(json["contact_status"_L1]);
    chat.isMuted = json::isTrue(json["is_muted"_L1]);
    chat.isBlocked = json::isTrue(json["is_blocked"_L1]);
    chat.isBroadcast = json::isTrue(json["is_broadcast"_L1]);
    chat.myRole = memberRoleOf(json["my_role"_L1].toString());
    chat.creatorId = json::looseInt(json["creator_id"_L1]);
    chat.isPublic = json::isTrue(json["is_public"_L1]);
    chat.pendingJoinRequests = int(json::looseInt(json["pending_join_requests_count"_L1]).value_or(0));
    chat.isMutedInGroup = json::isTrue(json["is_muted_in_group"_L1]);
    chat.isRemovedFromGroup = json::isTrue(json["is_removed_from_group"_L1]);
    chat.storageLimit = json::looseInt(json["storage_limit"_L1]);
    chat.storageUsed = json::looseInt(json["storage_used"_L1]);
    chat.voiceAllowed = voiceAllowedBy(json["voice_allowed"_L1]);
    for (const QJsonValue &member : json["live_locations"_L1].toArray()) {
        if (const auto userId = json::looseInt(member))
            chat.liveLocations.append(*userId);
    }
    chat.pinOrder = json::strictNumber(json["pin_order"_L1]);
    chat.saysPinOrder = json.contains("pin_order"_L1);
    return chat;
}

QJsonObject Chat::toJson() const
{
    QJsonObject json{
        {"id"_L1, id},
        {"type"_L1, type},
        {"members"_L1, json::array(members)},
        {"unread_count"_L1, unreadCount},
        {"unseen_reactions_count"_L1, unseenReactionsCount},
        {"is_muted"_L1, isMuted},
        {"is_blocked"_L1, isBlocked},
        {"is_broadcast"_L1, isBroadcast},
        {"is_public"_L1, isPublic},
        {"pending_join_requests_count"_L1, pendingJoinRequests},
        {"is_muted_in_group"_L1, isMutedInGroup},
        {"is_removed_from_group"_L1, isRemovedFromGroup},
        {"voice_allowed"_L1, voiceAllowed},
    };
    json::put(json, "name"_L1, name);
    json::put(json, "avatar"_L1, avatar);
    json::put(json, "description"_L1, description);
    json::put(json, "zid"_L1, zid);
    json::put(json, "members_count"_L1, membersCount);
    if (lastMessage)
        json.insert("last_message"_L1, lastMessage->toJson());
    json::put(json, "created_at"_L1, createdAt);
    json::put(json, "contact_status"_L1, contactStatus);
    json::put(json, "my_role"_L1, nameOf(myRole));
    json::put(json, "creator_id"_L1, creatorId);
    json::put(json, "storage_limit"_L1, storageLimit);
    json::put(json, "storage_used"_L1, storageUsed);
    if (!liveLocations.isEmpty()) {
        QJsonArray userIds;
        for (const qint64 userId : liveLocations)
            userIds.append(userId);
        json.insert("live_locations"_L1, userIds);
    }
    if (saysPinOrder)
        json.insert("pin_order"_L1, pinOrder ? QJsonValue(*pinOrder) : QJsonValue());
    return json;
}

bool Chat::isAdmin() const
{
    return myRole == MemberRole::admin || myRole == MemberRole::owner;
}

bool Chat::isOwner(std::optional<qint64> myUserId) const
{
    if (!creatorId)
        return false;
    return myUserId ? creatorId == myUserId : myRole == MemberRole::owner;
}

bool Chat::isSelfChat(std::optional<qint64> myUserId) const
{
    return isPersonal() && myUserId && !members.isEmpty() && !otherMember(myUserId);
}

bool Chat::isOtherUserDeleted(std::optional<qint64> myUserId) const
{
    const User *other = isPersonal() && myUserId ? otherMember(myUserId) : nullptr;
    return other && other->isDeleted;
}

const User *Chat::otherMember(std::optional<qint64> myUserId) const
{
    const auto isOther = [myUserId](const User &user) { return user.id != myUserId; };
    const auto found = std::find_if(members.begin(), members.end(), isOther);
    return found == members.end() ? nullptr : &*found;
}

QString Chat::fullAvatarUrl() const
{
    return DeadMediaUrls::avatarUrl(avatar);
}

QString Chat::displayName() const
{
    if (!name.isEmpty())
        return name;
    return members.isEmpty() ? fixedText<"chat">() : members.first().name;
}

QString Chat::displayNameFor(std::optional<qint64> myUserId) const
{
    const User *other = isPersonal() && myUserId ? otherMember(myUserId) : nullptr;
    if (!other)
        return displayName();
    return !other->name.isEmpty() ? other->name : !name.isEmpty() ? name : fixedText<"chat">();     // not the user's own name
}

bool Chat::hasSameVisibleState(const Chat &other) const
{
    const auto preview = [](const Chat &chat) {
        return chat.lastMessage ? std::optional(std::tie(chat.lastMessage->id, chat.lastMessage->text,
                                                         chat.lastMessage->status, chat.lastMessage->createdAt))
                                : std::nullopt;
    };
    const auto visible = [](const Chat &chat) {
        return std::tie(chat.id, chat.name, chat.avatar, chat.description, chat.members, chat.unreadCount, chat.unseenReactionsCount, chat.isMuted, chat.isBlocked,
                        chat.contactStatus, chat.membersCount, chat.myRole, chat.isMutedInGroup,
                        chat.isRemovedFromGroup, chat.isPublic, chat.pendingJoinRequests);
    };
    return visible(*this) == visible(other) && preview(*this) == preview(other);
}

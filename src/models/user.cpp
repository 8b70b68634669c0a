#include "user.h"

#include "utils/clock.h"
#include "utils/dead_media_urls.h"
#include "utils/json.h"
#include "utils/media_key.h"
#include "utils/shown_name.h"

using namespace Qt::Literals::StringLiterals;

namespace {

void readMembership(User &user, const QJsonObject &json)
{
    user.role = memberRoleOf(json["role"_L1].toString());
    user.mutedUntil = json::time(json["muted_until"_L1]);
    user.isBlockedInGroup = json::flag(json["is_blocked"_L1]);
    user.canSeeFullHistory = json::flag(json["can_see_full_history"_L1]);
}

QJsonObject membershipToJson(const User &user)
{
    QJsonObject json;
    json::put(json, "role"_L1, nameOf(user.role));
    json::put(json, "muted_until"_L1, user.mutedUntil);
    if (user.isBlockedInGroup)
        json.insert("is_blocked"_L1, true);
    if (user.canSeeFullHistory)
        json.insert("can_see_full_history"_L1, true);
    return json;
}

} // namespace

User User::fromJson(const QJsonObject &json)
{
    User user;
    user.id = json::requiredInt(json, "id");
    user.name = shownName(json::text(json["name"_L1]));
    user.zid = json::text(json["zid"_L1]);
    user.username = json::text(json["username"_L1]);
    user.email = json::text(json["email"_L1]);
    user.avatar = json::filledText(json::firstOf(json, {"avatar", "avatar_url"}));
    user.phone = json::text(json["phone"_L1]);
    user.contactStatus = json::text(json["contact_status"_L1]);
    user.phoneHidden = json::isTrue(json["phone_hidden"_L1], true);
    user.isSearchable = json::isTrue(json["is_searchable"_L1], true);
    user.videoAllowed = json::isTrue(json["video_allowed"_L1], true);
    user.isAdult = json::isTrue(json["is_adult"_L1]);
    user.birthDateSet = json::isTrue(json["birth_date_set"_L1]);
    user.isOfficial = json::flag(json["is_official"_L1]);
    user.isDeleted = json::flag(json["is_deleted"_L1]) || !json::firstOf(json, {"deleted_at"}).isUndefined();
    const QDate birthDate = QDate::fromString(json::text(json["birth_date"_L1]).left(10), Qt::ISODate);
    if (birthDate.isValid())
        user.birthDate = birthDate;
    user.createdAt = json::time(json["created_at"_L1]);
    user.emojiStatus = EmojiStatus::fromJson(json["emoji_status"_L1]);
    if (const auto membership = json::object(json["pivot"_L1]))
        readMembership(user, *membership);
    return user;
}

QJsonObject User::toJson() const
{
    QJsonObject json{
        {"id"_L1, id},
        {"name"_L1, name},
        {"phone_hidden"_L1, phoneHidden},
        {"is_searchable"_L1, isSearchable},
        {"video_allowed"_L1, videoAllowed},
        {"is_adult"_L1, isAdult},
        {"birth_date_set"_L1, birthDateSet},
        {"is_official"_L1, isOfficial},
        {"is_deleted"_L1, isDeleted},
    };
    json::put(json, "zid"_L1, zid);
    json::put(json, "username"_L1, username);
    json::put(json, "email"_L1, email);
    json::put(json, "avatar"_L1, avatar);
    json::put(json, "phone"_L1, phone);
    json::put(json, "contact_status"_L1, contactStatus);
    json::put(json, "created_at"_L1, createdAt);
    if (birthDate)
        json.insert("birth_date"_L1, birthDate->toString(Qt::ISODate));
    if (emojiStatus)
        json.insert("emoji_status"_L1, emojiStatus->toJson());
    if (const QJsonObject membership = membershipToJson(*this); !membership.isEmpty())
        json.insert("pivot"_L1, membership);
    return json;
}

std::optional<EmojiStatus> User::activeEmojiStatus() const
{
    return emojiStatus && !emojiStatus->isExpired() ? emojiStatus : std::nullopt;
}

QString User::fullAvatarUrl() const
{
    return DeadMediaUrls::avatarUrl(avatar);
}

QString User::avatarCacheKey() const
{
    if (avatar.isEmpty())
        return {};
    return mediaKeyOf(avatar);
}

bool User::hasBirthdayToday() const
{
    if (!birthDate || isDeleted)
        return false;
    const QDate today = Clock::current().now().date();
    const bool isLeapDay = birthDate->month() == 2 && birthDate->day() == 29;
    if (isLeapDay && !QDate::isLeapYear(today.year()))
        return today.month() == 2 && today.day() == 28;
    return today.month() == birthDate->month() && today.day() == birthDate->day();
}

bool User::isMutedInGroup() const
{
    return mutedUntil && *mutedUntil > Clock::current().now();
}

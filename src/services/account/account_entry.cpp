#include "account_entry.h"

#include "utils/json.h"

QJsonObject AccountEntry::toJson() const
{
    QJsonObject entry{{"slot", slot}, {"user_id", userId}, {"name", name}};
    if (!zid.isNull())
        entry.insert("zid", zid);
    if (!username.isNull())
        entry.insert("username", username);
    if (!avatar.isNull())
        entry.insert("avatar", avatar);
    if (notificationsOff)
        entry.insert("notifications_off", true);
    return entry;
}

std::optional<AccountEntry> AccountEntry::tryFromJson(const QJsonValue &value)
{
    const QJsonObject entry = value.toObject();
    const auto slot = json::strictInt(entry.value("slot"));
    const auto userId = json::strictInt(entry.value("user_id"));
    if (!slot || *slot < 0 || *slot > std::numeric_limits<int>::max() || !userId || !entry.value("name").isString())
        return std::nullopt;
    return AccountEntry{int(*slot), *userId, entry.value("name").toString(), json::text(entry.value("zid")),
                        json::text(entry.value("username")), json::text(entry.value("avatar")),
                        json::isTrue(entry.value("notifications_off"))};
}

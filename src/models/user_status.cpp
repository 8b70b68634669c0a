#include "user_status.h"

#include "utils/clock.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

UserStatus UserStatus::fromJson(const QJsonObject &json)
{
    UserStatus status;
    status.userId = json::requiredStrictInt(json, "user_id");
    status.online = json::isTrue(json["online"_L1]);
    status.isSmart = json::isTrue(json["is_smart"_L1]);
    status.lastSeenAt = json::time(json["last_seen_at"_L1]);
    status.device = json::text(json::firstOf(json, {"online_via", "device"}));
    if (const auto game = json::object(json["active_game"_L1])) {
        const auto number = [&game](QLatin1String key) {
            const QJsonValue value = game->value(key);
            return value.isDouble() ? json::looseInt(value) : std::nullopt;
        };
        status.activeGame = ActiveGame{number("id"_L1), json::text(game->value("type"_L1)), number("chat_id"_L1),
                                       number("turn_user_id"_L1)};
    }
    return status;
}

QString UserStatus::formatLastSeen(const LastSeenTexts &texts) const
{
    if (online)
        return texts.online;
    if (!lastSeenAt)
        return texts.offline;
    const QDateTime now = Clock::current().now();
    const qint64 minutes = lastSeenAt->msecsTo(now) / 60000;
    if (minutes < 1)
        return texts.justNow;
    if (minutes < 60)
        return texts.minutesAgo(int(minutes));
    const QDateTime seen = lastSeenAt->toLocalTime();
    const qint64 days = seen.date().daysTo(now.date());
    if (days > 1)
        return texts.date(seen.toString(u"dd.MM.yy"));
    const QString time = seen.toString(u"HH:mm");
    return days == 0 ? texts.todayAt(time) : texts.yesterdayAt(time);
}

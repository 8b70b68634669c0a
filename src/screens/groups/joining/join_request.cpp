/*
 * Turns the JSON of a join request into the texts of its row, with its age counted up to the `now`
 * that the caller gives.
 */
#include "join_request.h"

#include "config/api_config.h"
#include "texts/interface_text.h"
#include "utils/json.h"
#include "utils/shown_name.h"

using namespace Qt::StringLiterals;

// The service's clock may be ahead of this one.
static QString ageText(const QDateTime &asked, const QDateTime &now)
{
    // Whole units, rounded down: 150 minutes are told as 2 hours, and 1500 minutes are 25 hours
    // and so 1 day. A time in the future gives 0 minutes.
    const qint64 minutes = std::max<qint64>(0, asked.secsTo(now) / 60), hours = minutes / 60;
    if (minutes < 60)
        return fixedText<"joinRequestMinutes">().arg(minutes);
    return hours < 24 ? fixedText<"joinRequestHours">().arg(hours) : fixedText<"joinRequestDays">().arg(hours / 24);
}

std::optional<JoinRequest> JoinRequest::of(const QJsonObject &json, const QDateTime &now)
{
    const auto id = json::looseInt(json["id"_L1]);
    if (!id)
        return std::nullopt;
    const QJsonObject user = json["user"_L1].toObject();
    const QString name = shownName(json::text(user["name"_L1]));
    QStringList details;
    // The ZID and the age are each left out when missing, so the separator stands only between two
    // that are there.
    if (const QString zid = json::text(user["zid"_L1]); !zid.isEmpty())
        details << zid;
    if (const auto asked = json::time(json["created_at"_L1]))
        details << ageText(*asked, now);
    return JoinRequest{.id = *id,
                       .name = name.isNull() ? fixedText<"joinRequestOfNobody">() : name,
                       .avatarUrl = ApiConfig::mediaAddress(json::text(user["avatar"_L1])),
                       .details = details.join(u" · "_s)};
}

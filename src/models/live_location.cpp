#include "live_location.h"

#include "utils/clock.h"
#include "utils/shown_name.h"

#include <QtMath>

using namespace Qt::StringLiterals;

namespace {

std::optional<GeoPoint> pointOf(const QJsonValue &lat, const QJsonValue &lng)
{
    const auto latitude = LiveLocation::parseNum(lat), longitude = LiveLocation::parseNum(lng);
    return latitude && longitude ? std::optional(GeoPoint{*latitude, *longitude}) : std::nullopt;
}

std::optional<GeoPoint> pointIn(const QJsonValue &object)
{
    return pointOf(object["lat"_L1], object["lng"_L1]);
}

QJsonObject placeJson(const GeoPoint &place, const QString &title)
{
    return {{"lat", place.lat}, {"lng", place.lng}, {"title", title.isEmpty() ? QJsonValue() : title}};
}

QJsonValue valueOf(const std::optional<QJsonObject> &object)
{
    return object ? QJsonValue(*object) : QJsonValue();
}

} // namespace

double GeoPoint::metresTo(const GeoPoint &other) const
{
    constexpr double earthRadius = 6378137;
    const double north = std::sin(qDegreesToRadians(other.lat - lat) / 2), east = std::sin(qDegreesToRadians(other.lng - lng) / 2);
    const double haversine = north * north + east * east * std::cos(qDegreesToRadians(lat)) * std::cos(qDegreesToRadians(other.lat));
    return 2 * earthRadius * std::asin(std::sqrt(std::clamp(haversine, 0.0, 1.0)));
}

QList<TrackPoint> TrackPoint::listFromJson(const QJsonValue &value)
{
    QList<TrackPoint> track;
    for (const QJsonValue &item : value.toArray()) {
        const QJsonArray parts = item.toArray();
        if (parts.size() < 2)
            continue;
        if (const auto place = pointOf(parts[0], parts[1]))
            track.append({*place, json::time(parts.at(2)).value_or(Clock::current().now())});
    }
    return track;
}

QJsonArray TrackPoint::toJson() const
{
    return {place.lat, place.lng, json::toIsoUtc(time)};
}

std::optional<GeoTarget> GeoTarget::fromJson(const QJsonValue &value)
{
    const auto place = pointIn(value);
    return place ? std::optional(GeoTarget{*place, shownName(json::text(value["title"_L1]))}) : std::nullopt;
}

QJsonObject GeoTarget::toJson() const
{
    return placeJson(place, title);
}

std::optional<Checkpoint> Checkpoint::fromJson(const QJsonValue &value)
{
    const auto place = pointIn(value);
    if (!place)
        return std::nullopt;
    return Checkpoint{*place, int(json::looseInt(value["radius_m"_L1]).value_or(usualRadiusM)),
                      shownName(json::text(value["title"_L1])), json::time(value["reached_at"_L1])};
}

QJsonObject Checkpoint::toJson() const
{
    QJsonObject written = placeJson(place, title);
    written.insert("radius_m"_L1, radiusM);
    written.insert("reached_at"_L1, reachedAt ? json::toIsoUtc(*reachedAt) : QJsonValue());
    return written;
}

std::optional<double> LiveLocation::parseNum(const QJsonValue &value)
{
    const auto number = json::looseNumber(value);
    if (!number && value.isString())
        throw JsonError(u"A coordinate is no number"_s);
    return number;
}

std::optional<LiveLocation> LiveLocation::fromJson(const QJsonObject &json, std::optional<qint64> chatId)
{
    const auto id = json::looseInt(json["message_id"_L1]), userId = json::looseInt(json["user_id"_L1]);
    if (!chatId)
        chatId = json::looseInt(json["chat_id"_L1]);
    const auto place = pointIn(json);
    if (!id || !chatId || !userId || !place)
        return std::nullopt;
    return LiveLocation{
        .id = *id,
        .chatId = *chatId,
        .userId = *userId,
        .place = *place,
        .accuracyM = json::looseInt(json["accuracy_m"_L1]),
        .heading = parseNum(json["heading"_L1]),
        .updatedAt = json::time(json["updated_at"_L1]).value_or(Clock::current().now()),
        .expiresAt = json::time(json["expires_at"_L1]),
        .active = !json::has(json, "active") || json::flag(json["active"_L1]),
        .track = TrackPoint::listFromJson(json["track"_L1]),
        .destination = GeoTarget::fromJson(json["destination"_L1]),
        .checkpoint = Checkpoint::fromJson(json["checkpoint"_L1]),
    };
}

std::optional<LiveLocation> LiveLocation::fromAttachment(const Attachment &file, qint64 chatId, qint64 messageId, qint64 userId)
{
    if (!file.isLocation())
        return std::nullopt;
    LiveLocation location{
        .id = messageId,
        .chatId = chatId,
        .userId = userId,
        .place = {*file.latitude, *file.longitude},
        .accuracyM = file.accuracy,
        .heading = file.heading,
        .updatedAt = file.updatedAt.value_or(Clock::current().now()),
        .expiresAt = file.expiresAt,
        .active = file.active,
    };
    try {
        location.track = TrackPoint::listFromJson(file.track);
        location.destination = GeoTarget::fromJson(valueOf(file.destination));
        location.checkpoint = Checkpoint::fromJson(valueOf(file.checkpoint));
    } catch (const JsonError &) {
        return location;                                    // the place itself can still be shown
    }
    return location;
}

QList<TrackPoint> LiveLocation::trackWith(const QDateTime &time, const GeoPoint &next) const
{
    constexpr double least = 0.000001;
    if (!track.isEmpty() && std::abs(next.lat - track.last().place.lat) < least && std::abs(next.lng - track.last().place.lng) < least)
        return track;
    return track + QList<TrackPoint>{{next, time}};
}

bool LiveLocation::isLiveNow() const
{
    return active && (!expiresAt || *expiresAt > Clock::current().now());
}

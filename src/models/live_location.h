#pragma once

#include "attachment.h"

struct GeoPoint
{
    double lat = 0;
    double lng = 0;

    double metresTo(const GeoPoint &other) const;           // along the great circle
    bool operator==(const GeoPoint &) const = default;
};

// The readers of these records throw JsonError for a coordinate that is a text, but no number.

struct TrackPoint
{
    GeoPoint place;
    QDateTime time;

    static QList<TrackPoint> listFromJson(const QJsonValue &value);
    QJsonArray toJson() const;
    bool operator==(const TrackPoint &) const = default;
};

// Where somebody is heading.
struct GeoTarget
{
    GeoPoint place;
    QString title;

    static std::optional<GeoTarget> fromJson(const QJsonValue &value);
    QJsonObject toJson() const;
    bool operator==(const GeoTarget &) const = default;
};

// A place whose approach the chat is told of.
struct Checkpoint
{
    static constexpr int usualRadiusM = 500;

    GeoPoint place;
    int radiusM = usualRadiusM;
    QString title;
    std::optional<QDateTime> reachedAt;

    static std::optional<Checkpoint> fromJson(const QJsonValue &value);
    QJsonObject toJson() const;
    bool operator==(const Checkpoint &) const = default;
};

// The place that one message shares.
struct LiveLocation
{
    qint64 id = 0;                                          // the message's
    qint64 chatId = 0;
    qint64 userId = 0;
    GeoPoint place;
    std::optional<int> accuracyM;
    std::optional<double> heading;
    QDateTime updatedAt;
    std::optional<QDateTime> expiresAt;                     // none: until it is stopped
    bool active = true;
    QList<TrackPoint> track;                                // oldest first
    std::optional<GeoTarget> destination;
    std::optional<Checkpoint> checkpoint;

    static std::optional<LiveLocation> fromJson(const QJsonObject &json, std::optional<qint64> chatId = {});
    static std::optional<LiveLocation> fromAttachment(const Attachment &file, qint64 chatId, qint64 messageId, qint64 userId);
    static std::optional<double> parseNum(const QJsonValue &value);

    QList<TrackPoint> trackWith(const QDateTime &time, const GeoPoint &next) const;
    bool isLiveNow() const;
    bool operator==(const LiveLocation &) const = default;
};

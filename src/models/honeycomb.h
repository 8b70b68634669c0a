#pragma once

#include <QJsonObject>

#include <optional>

// A round video message.
struct Honeycomb
{
    qint64 id = 0;
    qint64 messageId = 0;
    QString videoUrl;                       // path below the media address, or absolute; "" while not uploaded
    QString thumbnailUrl;
    int duration = 0;                       // whole seconds
    qint64 fileSize = 0;                    // 0 = unknown
    std::optional<int> width;
    std::optional<int> height;

    static Honeycomb fromJson(const QJsonObject &json);
    QJsonObject toJson() const;

    QString fullVideoUrl() const;           // "" without a video
    QString fullThumbnailUrl() const;
    QString cacheKey() const { return fullVideoUrl(); }
    QString formattedDuration() const;      // "mm:ss"

    bool operator==(const Honeycomb &) const = default;
};

#pragma once

#include <QDateTime>
#include <QJsonObject>

#include <optional>

// One story: a picture or a video that is shown for a limited time.
struct Story
{
    qint64 id = 0;
    qint64 userId = 0;                      // the author
    QString mediaUrl;                       // absolute; from "/" on below the service's root; else below the media address
    QString mediaType;                      // "image", "video"
    QString thumbnailUrl;                   // the same forms
    QString caption;
    QDateTime createdAt;
    QDateTime expiresAt;
    int viewCount = 0;
    int likeCount = 0;
    bool viewedByMe = false;
    bool likedByMe = false;
    std::optional<int> durationMs;
    std::optional<int> width;
    std::optional<int> height;

    static Story fromJson(const QJsonObject &json);     // throws JsonError without the required keys
    QJsonObject toJson() const;

    bool isVideo() const { return mediaType == QLatin1String("video"); }
    QString fullMediaUrl() const;
    QString fullThumbnailUrl() const;                   // null without a thumbnail

    bool operator==(const Story &) const = default;
};

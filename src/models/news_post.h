#pragma once

#include <QDateTime>
#include <QJsonObject>

#include <optional>

// A picture or a video of a post.
struct NewsMedia
{
    QString type = QStringLiteral("image");
    QString url;
    QString thumbnailUrl;                   // a still of a video; null without one
    std::optional<int> width;
    std::optional<int> height;
    QString mimeType;

    bool isVideo() const { return type == QLatin1String("video"); }

    static NewsMedia fromJson(const QJsonObject &json);        // throws JsonError
    bool operator==(const NewsMedia &) const = default;
};

// An emoji on a post, and how many people have chosen it.
struct PostReaction
{
    QString emoji;
    qint64 count = 0;
    bool reacted = false;                   // the user is one of them

    static PostReaction fromJson(const QJsonObject &json);     // throws JsonError
    bool operator==(const PostReaction &) const = default;
};

// A post of a news channel.
struct NewsPost
{
    qint64 id = 0;
    QString text;                           // HTML; null without one
    QString imageUrl;                       // a single picture, for posts without media
    QList<NewsMedia> media;
    QString views;                          // as the service writes their number
    std::optional<QDateTime> publishedAt;
    QList<PostReaction> reactions;

    static NewsPost fromJson(const QJsonObject &json);         // throws JsonError
    bool operator==(const NewsPost &) const = default;
};

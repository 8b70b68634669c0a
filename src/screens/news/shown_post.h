#pragma once

#include "models/news_post.h"
#include "screens/media/media_tile.h"

// A picture or a film in a post's bubble.
struct PostMedium
{
    Q_GADGET
    QML_VALUE_TYPE(postMedium)
    Q_PROPERTY(bool isVideo READ isVideo CONSTANT)
    Q_PROPERTY(QString still MEMBER still CONSTANT)
    Q_PROPERTY(qreal ratio READ ratio CONSTANT)
    Q_PROPERTY(MediaTile whole READ whole CONSTANT)

public:
    NewsMedia media;
    QString still;                          // what is seen of it there; null for a film without one

    bool isVideo() const { return media.isVideo(); }
    qreal ratio() const;                    // width / height; 0 = the post doesn't say
    MediaTile whole() const;                // for a viewer
};

// A post as its bubble shows it.
struct ShownPost
{
    Q_GADGET
    QML_VALUE_TYPE(shownPost)
    Q_PROPERTY(qint64 id MEMBER id CONSTANT)
    Q_PROPERTY(QString text MEMBER text CONSTANT)
    Q_PROPERTY(QVariantList media READ media CONSTANT)              // postMediums
    Q_PROPERTY(QString views READ views CONSTANT)
    Q_PROPERTY(QString time READ time CONSTANT)
    Q_PROPERTY(QVariantList reactions READ reactions CONSTANT)      // `emoji`, `count` and `reacted` of each
    Q_PROPERTY(bool hasImageUrl READ hasImageUrl CONSTANT)

public:
    qint64 id = 0;
    QString text;                           // without markup; of a very long one the beginning
    NewsPost post;

    static ShownPost of(const NewsPost &post);
    static QString formatTime(const QDateTime &time, const QDateTime &now);     // "09:05", "3 мар 09:05"

    QVariantList media() const;
    QString views() const { return post.views; }
    QString time() const;
    QVariantList reactions() const;
    bool hasImageUrl() const { return !post.imageUrl.isEmpty(); }

    bool operator==(const ShownPost &) const = default;
};

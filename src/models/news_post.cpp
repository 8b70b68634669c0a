#include "news_post.h"

#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

namespace {

std::optional<int> lengthAt(const QJsonObject &json, const char *key)
{
    const std::optional<double> length = json::numberAt(json, key);
    return length && qAbs(*length) < 1e9 ? std::optional(int(*length)) : std::nullopt;
}

} // namespace

NewsMedia NewsMedia::fromJson(const QJsonObject &json)
{
    json::numberAt(json, "duration");
    json::numberAt(json, "size");
    const QString type = json::textAt(json, "type");
    return {
        .type = type.isNull() ? u"image"_s : type,
        .url = json::textAt(json, "url"),
        .thumbnailUrl = json::textAt(json, "thumbnail_url"),
        .width = lengthAt(json, "width"),
        .height = lengthAt(json, "height"),
        .mimeType = json::textAt(json, "mime_type"),
    };
}

PostReaction PostReaction::fromJson(const QJsonObject &json)
{
    return {json::textAt(json, "emoji"), json::intAt(json, "count").value_or(0), json::isTrue(json["reacted"_L1])};
}

NewsPost NewsPost::fromJson(const QJsonObject &json)
{
    json::intAt(json, "telegram_post_id");
    for (const char *key : {"channel_name", "channel_handle", "channel_avatar"})
        json::textAt(json, key);
    QList<NewsMedia> media = json::records<NewsMedia>(json["media"_L1]);
    media.removeIf([](const NewsMedia &item) { return item.url.isEmpty(); });
    return {
        .id = json::intAt(json, "id").value_or(0),
        .text = json::textAt(json, "text"),
        .imageUrl = json::textAt(json, "image_url"),
        .media = media,
        .views = json::textAt(json, "views"),
        .publishedAt = json::time(json::textAt(json, "published_at")),
        .reactions = json::allRecords<PostReaction>(json["reactions"_L1]),
    };
}

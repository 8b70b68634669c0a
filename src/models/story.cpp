#include "story.h"

#include "config/api_config.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

Story Story::fromJson(const QJsonObject &json)
{
    const auto count = [&json](QLatin1String key) { return json::looseInt(json[key]).value_or(0); };
    Story story;
    story.id = count("id"_L1);
    story.userId = count("user_id"_L1);
    story.mediaUrl = json::requiredText(json, "media_url");
    story.mediaType = json::requiredText(json, "media_type");
    story.thumbnailUrl = json::filledText(json["thumbnail_url"_L1]);
    story.caption = json::text(json["caption"_L1]);
    story.createdAt = json::requiredTime(json, "created_at");
    story.expiresAt = json::requiredTime(json, "expires_at");
    story.viewCount = int(count("view_count"_L1));
    story.likeCount = int(count("like_count"_L1));
    story.viewedByMe = json::isTrue(json["viewed_by_me"_L1]);
    story.likedByMe = json::isTrue(json["liked_by_me"_L1]);
    story.durationMs = json::looseInt(json["duration_ms"_L1]);
    story.width = json::looseInt(json["width"_L1]);
    story.height = json::looseInt(json["height"_L1]);
    return story;
}

QJsonObject Story::toJson() const
{
    QJsonObject json{
        {"id"_L1, id},
        {"user_id"_L1, userId},
        {"media_url"_L1, mediaUrl},
        {"media_type"_L1, mediaType},
        {"created_at"_L1, json::toIsoUtc(createdAt)},
        {"expires_at"_L1, json::toIsoUtc(expiresAt)},
        {"view_count"_L1, viewCount},
        {"like_count"_L1, likeCount},
        {"viewed_by_me"_L1, viewedByMe},
        {"liked_by_me"_L1, likedByMe},
    };
    json::put(json, "thumbnail_url"_L1, thumbnailUrl);
    json::put(json, "caption"_L1, caption);
    json::put(json, "duration_ms"_L1, durationMs);
    json::put(json, "width"_L1, width);
    json::put(json, "height"_L1, height);
    return json;
}

QString Story::fullMediaUrl() const
{
    return ApiConfig::storyAddress(mediaUrl);
}

QString Story::fullThumbnailUrl() const
{
    return ApiConfig::storyAddress(thumbnailUrl);
}

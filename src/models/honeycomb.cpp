#include "honeycomb.h"

#include "config/api_config.h"
#include "utils/json.h"
#include "utils/time_text.h"

using namespace Qt::Literals::StringLiterals;

Honeycomb Honeycomb::fromJson(const QJsonObject &json)
{
    Honeycomb video;
    video.id = json::looseInt(json["id"_L1]).value_or(0);
    video.messageId = json::looseInt(json["message_id"_L1]).value_or(0);
    video.videoUrl = json::text(json::firstOf(json, {"video_url", "video_path"}));
    video.thumbnailUrl = json::text(json::firstOf(json, {"thumbnail_url", "thumbnail_path"}));
    video.duration = int(json::looseInt(json["duration"_L1]).value_or(0));
    video.fileSize = json::looseInt(json::firstOf(json, {"file_size", "size"})).value_or(0);
    video.width = json::looseInt(json["width"_L1]);
    video.height = json::looseInt(json["height"_L1]);
    return video;
}

QJsonObject Honeycomb::toJson() const
{
    QJsonObject json{
        {"id"_L1, id},
        {"message_id"_L1, messageId},
        {"video_url"_L1, videoUrl},
        {"thumbnail_url"_L1, thumbnailUrl},
        {"duration"_L1, duration},
        {"file_size"_L1, fileSize},
    };
    json::put(json, "width"_L1, width);
    json::put(json, "height"_L1, height);
    return json;
}

QString Honeycomb::fullVideoUrl() const
{
    return ApiConfig::mediaAddress(videoUrl);
}

QString Honeycomb::fullThumbnailUrl() const
{
    return ApiConfig::mediaAddress(thumbnailUrl);
}

QString Honeycomb::formattedDuration() const
{
    return time_text::minutesAndSeconds(duration);
}

#include "sticker.h"

#include "config/api_config.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

Sticker Sticker::fromJson(const QJsonObject &json)
{
    Sticker sticker;
    sticker.id = json::requiredStrictInt(json, "id");
    sticker.filePath = json::text(json["file_path"_L1]);
    sticker.thumbnailPath = json::filledText(json["thumbnail_path"_L1]);
    sticker.gifPath = json::filledText(json["gif_path"_L1]);
    sticker.emoji = json::text(json["emoji"_L1]);
    sticker.fileType = json["file_type"_L1].toString(sticker.fileType);
    sticker.isPremium = json::isTrue(json["is_premium"_L1]);
    sticker.effectPath = json::filledText(json["effect_path"_L1]);
    return sticker;
}

QJsonObject Sticker::toJson() const
{
    QJsonObject json{
        {"id"_L1, id},
        {"file_path"_L1, filePath},
        {"file_type"_L1, fileType},
        {"is_premium"_L1, isPremium},
    };
    json::put(json, "thumbnail_path"_L1, thumbnailPath);
    json::put(json, "gif_path"_L1, gifPath);
    json::put(json, "emoji"_L1, emoji);
    json::put(json, "effect_path"_L1, effectPath);
    return json;
}

QString Sticker::fullUrl() const
{
    return ApiConfig::stickerAddress(filePath);
}

QString Sticker::thumbnailUrl() const
{
    return ApiConfig::stickerAddress(thumbnailPath);
}

QString Sticker::gifUrl() const
{
    return ApiConfig::stickerAddress(gifPath);
}

QString Sticker::effectUrl() const
{
    return ApiConfig::stickerAddress(effectPath);
}

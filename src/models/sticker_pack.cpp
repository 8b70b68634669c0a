#include "sticker_pack.h"

#include "utils/json.h"
#include "utils/shown_name.h"

using namespace Qt::Literals::StringLiterals;

StickerPack StickerPack::fromJson(const QJsonObject &json)
{
    StickerPack pack;
    pack.id = json::requiredInt(json, "id");
    pack.name = shownName(json::text(json["name"_L1]));
    pack.tgName = json::filledText(json["tg_name"_L1]);
    pack.previewImage = json::filledText(json["preview_image"_L1]);
    pack.stickerType = json["sticker_type"_L1].toString(pack.stickerType);
    pack.stickerCount = int(json::looseInt(json["sticker_count"_L1]).value_or(0));
    pack.premiumCount = int(json::looseInt(json["premium_count"_L1]).value_or(0));
    pack.isPublic = json::isTrue(json["is_public"_L1], true);
    pack.isAdult = json::isTrue(json["age_restricted"_L1]) || json::isTrue(json["is_adult"_L1])
        || json::isTrue(json["adult_only"_L1]);
    return pack;
}

QJsonObject StickerPack::toJson() const
{
    QJsonObject json{
        {"id"_L1, id},
        {"name"_L1, name},
        {"sticker_type"_L1, stickerType},
        {"sticker_count"_L1, stickerCount},
        {"premium_count"_L1, premiumCount},
        {"is_public"_L1, isPublic},
        {"age_restricted"_L1, isAdult},
    };
    json::put(json, "tg_name"_L1, tgName);
    json::put(json, "preview_image"_L1, previewImage);
    return json;
}

/*
 * Builds an OwnPhoto from the service's JSON, preferring the thumbnail to the whole picture; a
 * photo without a `sort_order` counts as main, like one with 0.
 */
#include "own_photo.h"

#include "config/api_config.h"
#include "utils/json.h"

using namespace Qt::StringLiterals;

OwnPhoto OwnPhoto::fromJson(const QJsonObject &json)
{
    const QString path = json::firstOf(json, {"thumbnail", "path"}).toString();
    return {.id = json::looseInt(json["id"_L1]).value_or(0),
            .url = ApiConfig::mediaAddress(path),
            .cacheKey = "my_photo_"_L1 + path,
            .isMain = json::looseInt(json["sort_order"_L1]).value_or(0) == 0};
}

/*
 * Reads a store entry from JSON, with defaults for what is absent, and compares it with a search
 * text and with the installed packs.
 */
#include "store_entry.h"

#include "config/api_config.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

StoreEntry StoreEntry::fromJson(const QJsonObject &json)
{
    StoreEntry entry;
    entry.packId = json::looseInt(json["id"_L1]);
    entry.tgName = json::text(json["tg_name"_L1]);
    entry.title = json::text(json::firstOf(json, {"title", "name"}));
    entry.count = int(json::looseInt(json["sticker_count"_L1]).value_or(0));
    entry.type = json::text(json::firstOf(json, {"sticker_type", "type"}));
    // The first path that is filled and no .tgs wins; without one the address stays empty.
    for (const QJsonValue &picture : {json["preview_image"_L1], json["pack"_L1]["preview_image"_L1], json["preview_thumb"_L1]}) {
        const QString path = json::filledText(picture);
        if (entry.pictureUrl.isEmpty() && !path.isEmpty() && !path.endsWith(".tgs"_L1))
            entry.pictureUrl = ApiConfig::stickerAddress(path);
    }
    // One of the flags is enough.
    for (const auto key : {"age_restricted"_L1, "is_adult"_L1, "adult_only"_L1})
        entry.isForAdults = entry.isForAdults || json::isTrue(json[key]);
    return entry;
}

QString StoreEntry::icon() const
{
    return type == "video"_L1 ? u"movie"_s : type == "animated"_L1 ? u"animation"_s : u"image"_s;
}

bool StoreEntry::isFoundBy(const QString &query) const
{
    // An empty query finds every entry.
    return title.contains(query, Qt::CaseInsensitive) || tgName.contains(query, Qt::CaseInsensitive);
}

const StickerPack *StoreEntry::installedIn(const QList<StickerPack> &packs) const
{
    // An absent packId equals no id, and empty names aren't compared, or packs without a name
    // would match each other. The pointer leads into `packs` and is good only as long as that list
    // is unchanged.
    const auto found = std::find_if(packs.begin(), packs.end(), [this](const StickerPack &pack) {
        return pack.id == packId || (!tgName.isEmpty() && pack.tgName == tgName);
    });
    return found == packs.end() ? nullptr : &*found;
}

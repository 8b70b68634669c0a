#include "emoji_pack.h"

#include "utils/json.h"
#include "utils/shown_name.h"

using namespace Qt::Literals::StringLiterals;

std::optional<EmojiPack> EmojiPack::fromJson(const QJsonValue &value)
{
    const auto id = json::strictInt(value["id"_L1]);
    if (!id)
        return std::nullopt;
    EmojiPack pack;
    pack.id = *id;
    pack.name = shownName(value["name"_L1].toVariant().toString());
    pack.shortName = json::text(value["short_name"_L1]);
    pack.count = int(json::strictInt(value["count"_L1]).value_or(0));
    pack.previewUrl = json::text(value["preview_url"_L1]);
    pack.isInstalled = json::flag(value["installed"_L1]) || json::isTrue(value["is_installed"_L1]);
    pack.emojis = EmojiStatus::listed(value["emojis"_L1]);
    return pack;
}

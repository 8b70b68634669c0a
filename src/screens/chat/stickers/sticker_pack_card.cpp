#include "sticker_pack_card.h"

#include "config/api_config.h"

using namespace Qt::StringLiterals;

QString StickerPackCard::folderOf(const QString &stickerPath)
{
    const QStringList parts = stickerPath.split(u'/');
    return parts.size() < 4 ? QString() : parts[1];
}

StickerPackCard StickerPackCard::of(const QString &folder, const std::optional<StickerPack> &installed)
{
    const QString preview = installed ? installed->previewImage : QString();
    const bool isPicture = !preview.isEmpty() && !preview.endsWith(".tgs"_L1);
    return {folder, installed ? installed->name : folder,
            ApiConfig::stickerAddress(isPicture ? preview : "stickers/%1/preview_thumb.webp"_L1.arg(folder)), installed.has_value()};
}

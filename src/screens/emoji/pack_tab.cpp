#include "pack_tab.h"

#include "config/api_config.h"
#include "utils/graphemes.h"

using namespace Qt::Literals::StringLiterals;

namespace {

QString pictureOf(const Sticker &sticker)
{
    if (const QString gif = sticker.gifUrl(); !gif.isNull())
        return gif;
    if (const QString still = sticker.thumbnailUrl(); !still.isNull())
        return still;
    return sticker.fileType == "webp"_L1 ? sticker.fullUrl() : QString();
}

} // namespace

PackTab PackTab::of(const StickerPack &pack, const QList<Sticker> &stickers)
{
    QString picture = stickers.isEmpty() ? QString() : pictureOf(stickers.first());
    if (picture.isNull() && !pack.previewImage.endsWith(".tgs"_L1))
        picture = ApiConfig::stickerAddress(pack.previewImage);
    if (picture.endsWith(".tgs"_L1) || picture.endsWith(".webm"_L1))
        picture.clear();
    return {pack.id, pack.name, graphemes::initial(pack.name), picture, pack.premiumCount > 0};
}

/*
 * Works out what the tile of a sticker shows: an address, a kind judged mostly by that address,
 * and an emoji to fall back on.
 */
#include "sticker_look.h"

using namespace Qt::StringLiterals;

StickerLook StickerLook::of(const Sticker &sticker)
{
    static const QStringList unnamed{u"?"_s, u"❌"_s, u"🎨"_s};              // by kind
    StickerLook look;
    look.isPremium = sticker.isPremium;
    look.url = sticker.fullUrl();
    if (sticker.fileType != "tgs"_L1) {
        // A later one wins: the gif before the thumbnail, that before the full file.
        for (const QString &smaller : {sticker.thumbnailUrl(), sticker.gifUrl()})
            look.url = smaller.isNull() ? look.url : smaller;
    }
    if (sticker.fileType == "tgs"_L1 || look.url.endsWith(".tgs"_L1))
        look.kind = Animation;
    else if (look.url.endsWith(".webm"_L1))
        look.kind = Emoji;
    look.emoji = sticker.emoji.isEmpty() ? unnamed[look.kind] : sticker.emoji;
    return look;
}

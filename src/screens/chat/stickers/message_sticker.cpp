#include "message_sticker.h"

#include "screens/media/media_tile.h"

using namespace Qt::StringLiterals;

namespace {

constexpr double s_least = 50, s_most = 150;

MessageSticker ofFile(const Message &message)
{
    const auto isPicture = [](const Attachment &file) { return file.isImage() || file.isVideo(); };
    const auto file = std::find_if(message.attachments.begin(), message.attachments.end(), isPicture);
    if (file == message.attachments.end())
        return {};
    const double width = std::clamp<double>(file->width.value_or(s_most), s_least, s_most);
    const bool hasShape = file->width.value_or(0) > 0 && file->height.value_or(0) > 0;
    const double height = hasShape ? std::clamp(width * *file->height / *file->width, s_least, s_most) : width;
    return {MessageSticker::File, file->fullUrl(), MediaTile::of(message, *file).localPath, {width, height}};
}

} // namespace

MessageSticker MessageSticker::of(const Message &message)
{
    if (message.isSticker() && message.stickerAgeRestricted)
        return {};
    QString url = message.stickerUrl();
    if (message.isSticker() && url.isNull() && !message.stickerPath.isEmpty())
        return {Missing};
    if (!message.isSticker() || url.isEmpty())
        return ofFile(message);
    if (url.endsWith(".tgs"_L1) || message.stickerPath.endsWith(".tgs"_L1))
        return {Animation, url, {}, {202.5, 202.5}};
    for (const QString &film : {u".webm"_s, u".mp4"_s}) {   // beside each lies the same as a moving picture
        if (url.endsWith(film)) {
            url.replace(film, ".gif"_L1);
            break;
        }
    }
    return {Picture, url};
}

/*
 * Boils a message down to a label and, where there is one, a picture address with its cache key. A
 * round video goes before the attachments as the source of both, and any text then replaces the
 * label while the picture stays. What the message itself lacks is looked for in the fuller copy.
 */
#include "quote_preview.h"

#include "models/attachment_sign.h"
#include "screens/chat/bubble/official_text.h"
#include "utils/file_name.h"

using namespace Qt::Literals::StringLiterals;

namespace {

QuotePreview withPicture(const QString &label, const Attachment &attachment)
{
    QuotePreview preview{.label = label, .isVideo = attachment.isVideo()};
    if (!attachment.thumbnail.isEmpty()) {
        preview.thumbnailUrl = attachment.thumbnailUrl();
        preview.thumbnailKey = attachment.thumbnailCacheKey();
    } else if (!attachment.path.isEmpty()) {        // else it is still being uploaded
        // Without a thumbnail the address is that of the attachment itself, which for a video
        // means the film.
        preview.thumbnailUrl = attachment.fullUrl();
        preview.thumbnailKey = attachment.cacheKey();
        preview.isFilmItself = attachment.isVideo();
    }
    return preview;
}

QuotePreview previewOf(const QList<Attachment> &attachments)
{
    if (attachments.isEmpty())
        return {};
    const Attachment &first = attachments.constFirst();
    const QString name = attachment_sign::name(first, Language::Russian);
    switch (first.kind()) {
    case Attachment::Location:
    case Attachment::Voice:
        return {.label = name};
    case Attachment::Audio:
        return {.label = first.filename.isEmpty() ? name : first.filename};
    case Attachment::Video:
        return withPicture(name, first);
    case Attachment::Sticker:
    case Attachment::Image:
    case Attachment::File:
        break;
    }
    // The first image gives the picture even when it isn't first in the message: a document
    // followed by one photo gets the photo's picture and, with 2 attachments, the album label.
    const auto image = std::find_if(attachments.begin(), attachments.end(), [](const Attachment &one) { return one.isImage(); });
    if (image != attachments.end())
        return withPicture(image->isGif() ? u"GIF"_s : attachments.size() > 1 ? fixedText<"quotedAlbum">() : fixedText<"quotedPhoto">(), *image);
    return {.label = safeFileName(first.filename, name)};
}

} // namespace

QuotePreview QuotePreview::of(const Message &message, const Message *resolved, bool isFromOfficial)
{
    const Message &fuller = resolved ? *resolved : message;
    const std::optional<Honeycomb> &round = message.honeycomb ? message.honeycomb : fuller.honeycomb;
    QuotePreview preview;
    // The type alone is enough for the label; without a thumbnail address isRound stays false.
    if (round || message.type == "honeycomb"_L1 || fuller.type == "honeycomb"_L1) {
        preview.label = fixedText<"quotedRoundVideo">();
        preview.thumbnailUrl = round ? round->fullThumbnailUrl() : QString();
        preview.isRound = !preview.thumbnailUrl.isEmpty();
    } else {
        preview = previewOf(message.attachments.isEmpty() ? fuller.attachments : message.attachments);
    }
    const QString text = previewWords(message.text.isEmpty() ? fuller : message, isFromOfficial);
    if (!text.isEmpty())
        preview.label = text;
    else if (preview.label.isEmpty() && (message.isSticker() || fuller.isSticker()))
        preview.label = fixedText<"sticker">();
    return preview;
}

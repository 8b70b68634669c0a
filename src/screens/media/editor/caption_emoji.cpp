#include "caption_emoji.h"

#include "utils/emoji.h"
#include "widgets/text/emoji_pictures.h"

#include <QFontDatabase>

// One font alone: where it lacks what joins an emoji's parts, such as a variation selector, another would break the emoji up.
static QTextCharFormat emojiFormat()
{
    QTextCharFormat format;
    for (const QString &font : EmojiPicture::emojiFonts()) {
        if (!QFontDatabase::hasFamily(font))
            continue;
        format.setFontFamilies({font});
        format.setFontStyleStrategy(QFont::NoFontMerging);
        break;
    }
    return format;
}

QList<QTextLayout::FormatRange> emojiFormats(const QString &text)
{
    static const QTextCharFormat format = emojiFormat();
    QList<QTextLayout::FormatRange> ranges;
    forEachEmoji(text, [](qsizetype, qsizetype) {}, [&](qsizetype start, qsizetype length) {
        if (length > 1 || text[start] >= u'\u2600')         // a plain © goes with the letters
            ranges.append({int(start), int(length), format});
    });
    return ranges;
}

void CaptionEmoji::setTarget(QQuickTextDocument *target)
{
    m_target = target;
    setDocument(target ? target->textDocument() : nullptr);
}

void CaptionEmoji::highlightBlock(const QString &text)
{
    for (const QTextLayout::FormatRange &range : emojiFormats(text))
        setFormat(range.start, range.length, range.format);
}

#include "caption_emoji.h"

#include "utils/emoji.h"
#include "widgets/text/emoji_pictures.h"

QList<QTextLayout::FormatRange> emojiFormats(const QString &text)
{
    QTextCharFormat format;
    format.setFontFamilies(EmojiPicture::emojiFonts());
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

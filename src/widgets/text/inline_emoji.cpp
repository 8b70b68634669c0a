/*
 * Hides an emoji in the format of a single object character and gets it back from there. format()
 * stores the whole InlineEmoji as a property, the layout asks the handler registered by serve()
 * how much room such a character needs, and textWithEmoji() puts the emoji's own characters back.
 * The handler must be registered before the layout meets these characters, or they get no room.
 */
#include "inline_emoji.h"

#include <QAbstractTextDocumentLayout>
#include <QTextBlock>
#include <QTextDocument>

namespace {
constexpr int s_type = QTextFormat::UserObject + 1;
constexpr int s_property = QTextFormat::UserProperty + 1;
constexpr int s_number = QTextFormat::UserProperty + 3;
}

InlineEmoji InlineEmoji::inText(const QString &text, qreal size, const QFontMetricsF &font)
{
    InlineEmoji emoji{.text = text, .size = size};
    // Puts the middle of the picture at the middle of the text. With an ascent of 12, a descent of
    // 4 and a size of 20, top is 14: the picture reaches from 14 above the baseline to 6 below,
    // and both middles lie at 4.
    emoji.top = (font.ascent() - font.descent() + size) / 2;
    emoji.height = font.ascent() + std::max(0.0, size - font.height());
    return emoji;
}

InlineEmoji InlineEmoji::alone(const QString &text, qreal size, qreal gap)
{
    return {.text = text, .size = size, .left = 0, .right = gap, .top = size, .height = size};
}

QTextCharFormat InlineEmoji::format(QTextCharFormat textFormat) const
{
    textFormat.setObjectType(s_type);
    textFormat.setProperty(s_property, QVariant::fromValue(*this));
    textFormat.setProperty(s_number, int(qHashMulti(0, text, custom ? custom->id : 0)));      // else Qt compares it with all other emoji
    return textFormat;
}

std::optional<InlineEmoji> InlineEmoji::of(QChar character, const QTextCharFormat &format)
{
    if (character != QChar::ObjectReplacementCharacter || format.objectType() != s_type)
        return std::nullopt;
    return format.property(s_property).value<InlineEmoji>();
}

void InlineEmojiRoom::serve(QTextDocument &document)
{
    document.documentLayout()->registerHandler(s_type, this);
}

QSizeF InlineEmojiRoom::intrinsicSize(QTextDocument *, int, const QTextFormat &format)
{
    const InlineEmoji emoji = format.property(s_property).value<InlineEmoji>();
    return {emoji.left + emoji.size + emoji.right, emoji.height};
}

QString textWithEmoji(const QTextDocument &document, int start, int end)
{
    QString text;
    // The break before a block stands at position() - 1, so a block that begins right at `end`
    // still has its break within the range.
    for (QTextBlock block = document.findBlock(start); block.isValid() && block.position() <= end; block = block.next()) {
        if (block.position() > start)
            text += u'\n';
        for (auto it = block.begin(); !it.atEnd(); ++it) {
            const QTextFragment fragment = it.fragment();
            const int from = std::max(start, fragment.position()), to = std::min(end, fragment.position() + fragment.length());
            if (from >= to)
                continue;
            const QTextCharFormat format = fragment.charFormat();
            for (const QChar character : fragment.text().mid(from - fragment.position(), to - from)) {
                if (const auto emoji = InlineEmoji::of(character, format))
                    text += emoji->text;
                else
                    text += character;
            }
        }
    }
    return text.replace(QChar::LineSeparator, u'\n');
}

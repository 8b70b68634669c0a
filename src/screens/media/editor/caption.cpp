/*
 * Measures and paints a text or emoji as a mark on a photo. The constructor lays the text out once
 * to learn its size, and paint() repeats the same layout to draw it, so both must go through
 * layOut() and inOnePiece() to agree. The box is centred on 0 in the caption's own measures, and
 * m_place alone carries it into the photo.
 */
#include "caption.h"

#include "caption_emoji.h"
#include "widgets/text/emoji_pictures.h"

#include <QGuiApplication>
#include <QTextLayout>

// Breaks the text into lines and answers how much room they need.
static QSizeF layOut(QTextLayout &layout, const CaptionWords &words)
{
    QTextOption option{Qt::Alignment(words.alignment)};
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    layout.setTextOption(option);
    layout.setFont(words.font());
    layout.setFormats(emojiFormats(layout.text()));
    const auto fill = [&](qreal width) {
        QSizeF size;
        layout.beginLayout();
        for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
            line.setLineWidth(width);
            line.setPosition({0, size.height()});
            size = {std::max(size.width(), line.naturalTextWidth()), size.height() + line.height()};
        }
        layout.endLayout();
        return size;
    };
    constexpr qreal endless = 1e6;
    const QSizeF needed = fill(words.mostWidth > 0 ? words.mostWidth : endless);
    return fill(std::ceil(needed.width()) + 1);         // shorter lines find their places within the longest
}

static QString inOnePiece(QString text)
{
    // QTextLayout starts a new line at a line separator, but not at a plain newline.
    return text.replace(u'\n', QChar::LineSeparator);
}

Caption::Caption(const CaptionWords &words, const QTransform &place) : m_words(words), m_place(place)
{
    QTextLayout layout(inOnePiece(words.text));
    m_size = layOut(layout, words) + 2 * words.padding();
}

std::shared_ptr<const Caption> Caption::at(const QTransform &place) const
{
    // The size doesn't depend on the place, so the copy needs no new layout.
    const auto moved = std::make_shared<Caption>(*this);
    moved->m_place = place;
    return moved;
}

QRectF Caption::area() const
{
    // For a turned caption this is the upright rectangle around it, larger than the box.
    return m_place.mapRect(box());
}

QFont CaptionWords::font() const
{
    QFont font;
    const QStringList forLetters{font.family()}, forEmoji = EmojiPicture::emojiFonts();
    font.setFamilies(isEmoji ? forEmoji + forLetters : forLetters + forEmoji);      // letters' fonts have black hearts and suns
    // Qt wants a pixel size above 0, so tiny sizes end at 1.
    font.setPixelSize(std::max(1, qRound(size)));
    font.setWeight(QFont::DemiBold);
    font.setHintingPreference(QFont::PreferNoHinting);      // it is as wide at any size
    return font;
}

QColor CaptionWords::textColor() const
{
    if (!hasPlate)
        return color;
    // Dark letters on a light plate, white ones on a dark: a white plate has a grey value of 255,
    // a black one 0.
    return qGray(color.rgb()) > 150 ? QColor(0x1A, 0x1A, 0x1E) : QColor(Qt::white);
}

void Caption::paint(QPainter &painter, const QImage &, const QRect &) const
{
    painter.setTransform(m_place, true);
    if (m_words.hasPlate) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(m_words.color);
        painter.drawRoundedRect(box(), m_words.radius(), m_words.radius());
    }
    QTextLayout layout(inOnePiece(m_words.text));           // fonts belong to the thread that draws
    layOut(layout, m_words);
    painter.setPen(m_words.textColor());
    layout.draw(&painter, box().topLeft() + QPointF(m_words.padding().width(), m_words.padding().height()));
}

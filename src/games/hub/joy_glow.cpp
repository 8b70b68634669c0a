/*
 * Paints a blurred sign in one colour. The mask of a size is made once in each thread and kept
 * there; painting only fills the item with the colour and cuts it to the mask, so a new colour
 * needs no new blur.
 */
#include "joy_glow.h"

#include "widgets/icon/icon_font.h"

#include <QPainter>
#include <QtMath>

namespace {

constexpr qreal growth = 1.18;
constexpr qreal softness = 0.24;            // sigma, in sizes of the sign

// Room for the larger sign and three sigmas on either side: a size of 20 gives 20 * (1.18 + 1.44)
// = 52.4, so 53.
int sideFor(qreal size)
{
    return qCeil(size * (growth + 6 * softness));
}

// Blurs the rows of a square and makes them its columns: twice, and it is blurred both ways.
QImage blurredAndTurned(const QImage &mask, qreal sigma)
{
    QList<qreal> weights;
    // The curve is symmetric, so one weight for each distance serves both sides.
    for (int distance = 0; distance < mask.width(); ++distance)
        weights << std::exp(-distance * distance / (2 * sigma * sigma)) / (sigma * std::sqrt(2 * M_PI));
    QImage turned(mask.size(), QImage::Format_Alpha8);
    for (int y = 0; y < mask.height(); ++y) {
        const uchar *row = mask.constScanLine(y);
        for (int x = 0; x < mask.width(); ++x) {
            qreal sum = 0;
            for (int from = 0; from < mask.width(); ++from)
                sum += row[from] * weights.at(std::abs(from - x));
            // Row y becomes column y. The weights may add up to slightly more than 1, and without
            // the limit a full pixel would wrap round to dark.
            turned.scanLine(x)[y] = uchar(std::min(255, qRound(sum)));
        }
    }
    return turned;
}

QImage glowMask(qreal size)
{
    QImage mask(sideFor(size), sideFor(size), QImage::Format_ARGB32_Premultiplied);
    mask.fill(Qt::transparent);
    QFont font(QStringLiteral("Kolta Pictures"));
    font.setPixelSize(qRound(growth * size));
    QPainter painter(&mask);
    painter.setFont(font);
    painter.drawText(mask.rect(), Qt::AlignCenter, IconFont::glyph(QStringLiteral("sports_esports")));
    painter.end();
    // The first pass leaves the sign on its side, the second blurs the other direction and turns
    // it upright.
    return blurredAndTurned(blurredAndTurned(mask.convertToFormat(QImage::Format_Alpha8), softness * size), softness * size);
}

} // namespace

JoyGlow::JoyGlow(QQuickItem *parent) : QQuickPaintedItem(parent)
{
    connect(this, &JoyGlow::changed, this, [this] {
        setImplicitSize(sideFor(m_size), sideFor(m_size));
        update();
    });
}

void JoyGlow::paint(QPainter *painter)
{
    thread_local QHash<qreal, QImage> masks;                // each window draws on its own
    if (m_size < 1)
        return;
    if (!masks.contains(m_size))
        masks.insert(m_size, glowMask(m_size));
    QColor color = m_color;
    color.setAlphaF(0.9f);
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    painter->fillRect(boundingRect(), color);
    // Keeps what is already painted only where the mask is opaque, so the fill has to come first.
    painter->setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter->drawImage(boundingRect(), masks[m_size]);
}

/*
 * Derives every wobble from a seed by hashing, so the same call gives the same shape again.
 * wobblyLine and wobblyRect only build paths, and the draw functions stroke them. Those that draw
 * marks ask isInView first and return early when nothing would show. Where a function changes the
 * painter's hints, clip, transform or font, it saves and restores the painter, so the caller's
 * state survives.
 */
#include "notebook_style.h"

#include <QGuiApplication>
#include <QPainter>

#include <cmath>

namespace notebook {

qreal jitter(qint64 seed, qint64 index, qreal amplitude)
{
    // Products wrap, so they are made without a sign; shifts keep it.
    auto hash = qint64((quint64(seed) * 73856093u) ^ (quint64(index) * 19349663u));
    // The later steps fold high bits down, because only the lowest 16 bits are kept below.
    hash ^= hash >> 13;
    hash = qint64(quint64(hash) * 1540483477u);
    // The mask makes the value non-negative even for a negative hash, so unit lies in 0 to 1: 0
    // gives -amplitude and 65535 gives +amplitude.
    const qreal unit = qreal((hash ^ (hash >> 15)) & 0xFFFF) / 65535;
    return (2 * unit - 1) * amplitude;
}

QPainterPath wobblyLine(QPointF from, QPointF to, qint64 seed, qreal amplitude)
{
    const QPointF way = to - from;
    const qreal length = std::hypot(way.x(), way.y());
    // A line of no length has no direction; a zero normal avoids dividing by zero.
    const QPointF normal = length > 0 ? QPointF(-way.y(), way.x()) / length : QPointF();
    // About one piece per 26 units: a length of 100 gives 4 pieces and 3 bends. The minimum of 2
    // leaves even a short line one bend.
    const int pieces = std::max(2, int(std::lround(length / 26)));
    QPainterPath path(from);
    for (int k = 1; k < pieces; ++k)
        path.lineTo(from + way * k / pieces + normal * jitter(seed, k, amplitude));
    // The ends are not displaced, so lines that share a corner meet there.
    path.lineTo(to);
    return path;
}

QPainterPath wobblyRect(const QRectF &rect, qint64 seed, qreal amp)
{
    std::array corners{rect.topLeft(), rect.topRight(), rect.bottomRight(), rect.bottomLeft()};
    // Different seed offsets for x and y move each corner independently in both directions.
    for (int k = 1; k <= 4; ++k)
        corners[k - 1] += QPointF(jitter(seed + 7, k, amp), jitter(seed + 13, k, amp));
    QPainterPath path;
    // Each side gets its own seed, or all four would bend alike; k % 4 leads the last side back to
    // the first corner.
    for (int k = 1; k <= 4; ++k)
        path.addPath(wobblyLine(corners[k - 1], corners[k % 4], seed + k, amp));
    return path;
}

QPen stroke(const QColor &color, qreal width)
{
    return QPen(color, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
}

QColor faded(QColor color, qreal opacity)
{
    // This replaces the alpha the colour had and does not multiply it.
    color.setAlphaF(float(opacity));
    return color;
}

QRectF shrunk(const QRectF &rect, qreal margin)
{
    return rect.adjusted(margin, margin, -margin, -margin);
}

// The painter would cut off the rest by itself, but only after it has worked out every stroke.
bool isInView(const QPainter &painter, const QRectF &rect)
{
    // The margin of -4 grows the rectangle in the painter's own units, before it is mapped to the
    // device.
    const QRectF device(0, 0, painter.device()->width(), painter.device()->height());
    return painter.deviceTransform().mapRect(shrunk(rect, -4)).intersects(device);
}

// Its lines lie on whole pixels, fainter where that makes them wider, and are mixed with the paper beforehand: smoothed
// or see-through, they take longer than all else on a board.
void drawPaper(QPainter &painter, QSizeF size, const NotebookPalette &palette, qreal step)
{
    // The size of one device pixel in painter units. It is read from the horizontal scale alone,
    // so it fits a painter that is evenly scaled and not rotated.
    const qreal pixel = 1 / painter.deviceTransform().m11();
    // Rounds 0.7 up to whole pixels: at scale 2 a pixel is 0.5, so the line takes 2 pixels and is
    // 1 unit wide.
    const qreal line = std::ceil(0.7 / pixel) * pixel;
    const qreal share = palette.gridLine.alphaF() * 0.7 / line;
    const auto mixed = [&](int (*channel)(QRgb)) { return qRound(std::lerp(channel(palette.paper.rgb()), channel(palette.gridLine.rgb()), share)); };
    const QColor color(mixed(qRed), mixed(qGreen), mixed(qBlue));
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.fillRect(QRectF(QPointF(), size), palette.paper);
    // A step below 1 draws no lines, and a step of zero would never end the loop. The extra 0.1
    // keeps the line on the far edge despite rounding in the sum.
    for (qreal x = 0; step >= 1 && x <= size.width() + 0.1; x += step)
        painter.fillRect(QRectF(x - line / 2, 0, line, size.height()), color);
    for (qreal y = 0; step >= 1 && y <= size.height() + 0.1; y += step)
        painter.fillRect(QRectF(0, y - line / 2, size.width(), line), color);
    painter.restore();
}

void hatchRect(QPainter &painter, const QRectF &rect, const QPen &pen, qint64 seed, qreal spacing)
{
    // A spacing of zero or less would keep the loop below from ending.
    if (spacing <= 0 || !isInView(painter, rect))
        return;
    painter.save();
    painter.setClipRect(shrunk(rect, -0.5), Qt::IntersectClip);
    // Strokes rise to the right at 45 degrees, so the first starts one height left of the
    // rectangle. With left 10 and height 20 it starts at -10 and reaches the top at 10, the upper
    // left corner.
    for (qreal start = rect.left() - rect.height(); start < rect.right(); start += spacing) {
        const qint64 index = std::llround(start);
        const QPointF from(start + jitter(seed, index, 0.8), rect.bottom());
        painter.strokePath(wobblyLine(from, {start + rect.height(), rect.top()}, seed + index, 0.6), pen);
    }
    painter.restore();
}

void drawHitCross(QPainter &painter, const QRectF &rect, qint64 seed, const QColor &color)
{
    if (!isInView(painter, rect))
        return;
    const QRectF cross = shrunk(rect, 0.22 * rect.width());
    painter.strokePath(wobblyLine(cross.topLeft(), cross.bottomRight(), seed, 0.9), stroke(color, 2.4));
    painter.strokePath(wobblyLine(cross.topRight(), cross.bottomLeft(), seed + 5, 0.9), stroke(color, 2.4));
}

void drawWave(QPainter &painter, const QRectF &rect, qint64 seed, const QColor &color)
{
    if (!isInView(painter, rect))
        return;
    const qreal y = rect.center().y() + jitter(seed, 3, 2.0);
    // Both directions scale with the width, so the wave keeps its proportions.
    const auto at = [&](qreal right, qreal down) { return QPointF(rect.left() + right * rect.width(), y + down * rect.width()); };
    QPainterPath wave(at(0.18, 0));
    wave.quadTo(at(0.34, -0.16), at(0.5, 0));
    wave.quadTo(at(0.66, 0.16), at(0.82, 0));
    painter.strokePath(wave, stroke(faded(color, 0.55), 1.4));
}

void drawLabel(QPainter &painter, const QString &text, QPointF centre, qreal size, const QColor &color)
{
    // The negative margin grows the point into a square that allows a full size for each character
    // on either side.
    if (!isInView(painter, shrunk(QRectF(centre, centre), -size * text.size())))
        return;
    constexpr int drawnSize = 32;           // fonts come in whole pixels, cells don't
    QFont font = QGuiApplication::font();
    font.setItalic(true);
    font.setPixelSize(drawnSize);
    font.setHintingPreference(QFont::PreferNoHinting);
    font.setStyleStrategy(QFont::NoSubpixelAntialias);
    painter.save();
    painter.translate(centre);
    painter.scale(size / drawnSize, size / drawnSize);
    painter.setFont(font);
    painter.setPen(color);
    // The empty rectangle sits on the translated origin, so the text is centred there; without
    // TextDontClip it would be cut to nothing.
    painter.drawText(QRectF(), Qt::AlignCenter | Qt::TextDontClip, text);
    painter.restore();
}

} // namespace notebook

/*
 * Marks on a photo from which an eraser can take parts. A mark isn't changed by the eraser:
 * without() answers a copy with one more rubbing, and the rubbings themselves are shared between
 * the copies. paint() lets the subclass draw its shape and then cuts the rubbings out of it.
 * changeFrom() compares two states of a mark and answers the area to be painted again, as small as
 * it can tell.
 */
#include "rubbed_mark.h"

#include "photo_softness.h"

namespace {

QRectF grown(const QRectF &area, qreal by)
{
    return area.adjusted(-by, -by, by, by);
}

// The end of a path that has been drawn further. Its last curves may have been different.
QRectF newEnd(const QPainterPath &path, const QPainterPath &earlier)
{
    // A cubic curve takes three elements after its starting point, so going back four includes the
    // whole curve in which the first difference lies.
    constexpr int reach = 4;
    const int both = std::min(path.elementCount(), earlier.elementCount());
    int same = 0;
    while (same < both && path.elementAt(same) == earlier.elementAt(same))
        ++same;
    QPolygonF end;
    // Both paths count, since what only the earlier one covered has to vanish. If they first
    // differ at element 10, each is taken from element 6.
    for (const QPainterPath *one : {&path, &earlier}) {
        for (int i = std::max(0, same - reach); i < one->elementCount(); ++i)
            end.append(one->elementAt(i));
    }
    return end.boundingRect();
}

// QRectF::intersects() is false for an area without width or height; here even a shared edge is
// enough.
bool isTouched(const QRectF &area, const QRectF &other)     // also where one of them is a mere line
{
    return area.left() <= other.right() && other.left() <= area.right()
           && area.top() <= other.bottom() && other.top() <= area.bottom();
}

} // namespace

QRectF Rubbing::area() const
{
    // The control points enclose the curve. Half the width is added for the line itself, and 1 to
    // spare.
    return grown(path.controlPointRect(), width / 2 + 1);
}

PhotoMarkPtr RubbedMark::without(const std::shared_ptr<const Rubbing> &rubbing) const
{
    // Only the rectangles are compared, so an eraser that passed close by may count as touching.
    if (!isTouched(area(), rubbing->area()))
        return nullptr;
    const std::shared_ptr<RubbedMark> rest = copy();
    rest->m_rubbings.append(rubbing);
    return rest;
}

QRectF RubbedMark::changeFrom(const PhotoMark &earlier) const
{
    const auto *before = dynamic_cast<const RubbedMark *>(&earlier);
    if (!before)
        return PhotoMark::changeFrom(earlier);
    QRectF change = shapeChangeFrom(earlier);
    const qsizetype count = std::max(m_rubbings.size(), before->m_rubbings.size());
    for (qsizetype i = 0; i < count; ++i) {
        const auto own = m_rubbings.value(i), other = before->m_rubbings.value(i);
        // Copies share their rubbings, so the same pointer means the same rubbing. value() answers
        // null behind the end of the shorter list.
        if (own == other)
            continue;
        // The same rubbing drawn further: only its new end matters. One that exists on one side
        // alone counts with its whole area.
        if (own && other)
            change |= grown(newEnd(own->path, other->path), std::max(own->width, other->width) / 2 + 1);
        else
            change |= (own ? own : other)->area();
    }
    return change;
}

// What is rubbed out must not take the photo with it: it is drawn beside the photo first.
void RubbedMark::paint(QPainter &painter, const QImage &ground, const QRect &part) const
{
    if (m_rubbings.isEmpty())
        return draw(painter, ground, part, {});
    const QTransform way = painter.transform();
    // The sheet is only as large as what can be seen of the mark in this part.
    const QRect wanted = way.mapRect(area()).toAlignedRect() & part;
    if (wanted.isEmpty())
        return;
    QImage sheet(wanted.size(), QImage::Format_ARGB32_Premultiplied);
    sheet.fill(Qt::transparent);
    QPainter beside(&sheet);
    beside.setRenderHints(painter.renderHints());
    // Moves the corner of the wanted area to that of the sheet: with a corner at (100, 50), the
    // pixel (110, 60) lands on (10, 10).
    beside.setTransform(way * QTransform::fromTranslate(-wanted.x(), -wanted.y()));
    // draw() may reset the transform, as HiddenPart does, but the rubbings below still need it.
    beside.save();
    draw(beside, ground, wanted, wanted.topLeft());
    beside.restore();
    // Takes away what lies under the stroke. Only the opacity of the pen counts, not its black.
    beside.setCompositionMode(QPainter::CompositionMode_DestinationOut);
    for (const auto &rubbing : m_rubbings)
        beside.strokePath(rubbing->path, QPen(Qt::black, rubbing->width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    beside.end();
    // The sheet is already in pixels. The painter is left without its transform.
    painter.resetTransform();
    painter.drawImage(wanted.topLeft(), sheet);
}

QRectF Stroke::area() const
{
    return grown(m_path.controlPointRect(), m_pen.widthF() / 2 + 1);
}

QRectF Stroke::shapeChangeFrom(const PhotoMark &earlier) const
{
    const auto *before = dynamic_cast<const Stroke *>(&earlier);
    if (!before || m_pen != before->m_pen || m_fill != before->m_fill)
        return area() | earlier.area();
    if (m_path == before->m_path)
        return {};
    // In a filled shape a new point can change the area far from the end of the path, so all of it
    // is painted again, as with a pen that isn't solid.
    if (m_fill.style() != Qt::NoBrush || m_pen.style() != Qt::SolidLine)
        return area() | earlier.area();
    return grown(newEnd(m_path, before->m_path), m_pen.widthF() / 2 + 1);
}

void Stroke::draw(QPainter &painter, const QImage &, const QRect &, QPoint) const
{
    painter.setPen(m_pen);
    painter.setBrush(m_fill);
    painter.drawPath(m_path);
}

QRectF HiddenPart::shapeChangeFrom(const PhotoMark &earlier) const
{
    const auto *before = dynamic_cast<const HiddenPart *>(&earlier);
    // Compares only the mark's own values; a change of the ground beneath it doesn't show here.
    const bool isSame = before && m_area == before->m_area && m_way == before->m_way && m_grain == before->m_grain;
    return isSame ? QRectF() : m_area | earlier.area();
}

void HiddenPart::draw(QPainter &painter, const QImage &ground, const QRect &, QPoint origin) const
{
    const QTransform way = painter.transform() * QTransform::fromTranslate(origin.x(), origin.y());
    // Not cut to the wanted part: the cells are counted from this corner and would shift with each
    // part painted.
    const QRect place = way.mapRect(m_area).toAlignedRect() & ground.rect();
    if (place.isEmpty())
        return;
    // Turns the grain into pixels, so that the photo is hidden alike at each size: 24 at half the
    // scale becomes 12.
    const qreal grain = m_grain * std::hypot(way.m11(), way.m12());
    const QImage seen = ground.copy(place);
    painter.resetTransform();
    // Cells of one pixel would show the photo itself, hence at least 2.
    const QImage hidden = m_way == InCells ? inCells(seen, std::max(2, qRound(grain))) : softened(seen, grain);
    painter.drawImage(place.topLeft() - origin, hidden);
}

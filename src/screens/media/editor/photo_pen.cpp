#include "photo_pen.h"

namespace {
constexpr qreal catchDistance = 14;             // of a polygon's first corner
constexpr qreal leastStep = 1.5;                // of the brush: a hand that rests draws nothing
}

void PhotoPen::setShape(PenShape::Shape shape)
{
    if (shape == m_shape)
        return;
    settle();
    m_shape = shape;
    emit styleChanged();
}

bool PhotoPen::press(QPointF place)
{
    m_place = place;
    emit placeChanged();
    if (m_shape == PenShape::Hand)
        return false;
    if (m_shape == PenShape::Polygon)
        return addCorner(place);
    m_before = editing().edit();
    m_isDown = true;
    m_start = m_last = m_view->toPhoto().map(place);
    m_path = QPainterPath(m_start);
    move(place);
    return true;
}

void PhotoPen::move(QPointF place)
{
    m_place = place;
    emit placeChanged();
    if (!m_isDown)
        return;
    const QTransform toPhoto = m_view->toPhoto();
    const QPointF next = toPhoto.map(place);
    const bool isDrawn = m_shape == PenShape::Brush || m_shape == PenShape::Eraser;
    if (isDrawn && QLineF(m_last, next).length() >= leastStep * lengthIn(toPhoto)) {
        m_path.quadTo(m_last, (m_last + next) / 2);         // corners become curves
        m_last = next;
    }
    if (m_shape == PenShape::Eraser)
        rubOut();
    else
        add(markTo(place));
}

PhotoMarkPtr PhotoPen::markTo(QPointF place) const
{
    const QTransform fromPhoto = m_view->fromPhoto(), toPhoto = m_view->toPhoto();
    if (m_shape == PenShape::Brush) {
        QPainterPath path = m_path;
        path.lineTo(m_last + QPointF(0.01, 0));             // a mere point would not be drawn
        return stroke(path);
    }
    if (m_shape == PenShape::Cells || m_shape == PenShape::Softness) {
        const qreal grain = std::max(editing().photo().width(), editing().photo().height()) / 60.0;
        const QRectF area = QRectF(m_start, toPhoto.map(place)).normalized();
        return std::make_shared<HiddenPart>(area, m_shape == PenShape::Cells ? HiddenPart::InCells : HiddenPart::Softened, grain);
    }
    return stroke(toPhoto.map(PenShape::between(m_shape, fromPhoto.map(m_start), place, m_width)));
}

PhotoMarkPtr PhotoPen::stroke(const QPainterPath &path, bool isOpen) const
{
    QColor color = m_color;
    color.setAlphaF(m_opacity);
    const bool isFilled = m_isFilled && canBeFilled() && !isOpen;
    const Qt::PenStyle style = PenShape::penStyle(m_shape);
    const Qt::PenCapStyle ends = style == Qt::SolidLine ? Qt::RoundCap : Qt::FlatCap;
    const QPen pen(color, m_width * lengthIn(m_view->toPhoto()), style, ends, Qt::RoundJoin);
    if (!isFilled)
        return std::make_shared<Stroke>(path, pen);
    return std::make_shared<Stroke>(path, m_opacity < 1 ? QPen(Qt::NoPen) : pen, color);     // no darker rim where both lie
}

void PhotoPen::rubOut()
{
    QPainterPath path = m_path;
    path.lineTo(m_last + QPointF(0.01, 0));
    const auto rubbing = std::make_shared<const Rubbing>(Rubbing{path, m_width * lengthIn(m_view->toPhoto())});
    PhotoEdit edit = m_before;
    for (PhotoMarkPtr &mark : edit.marks) {
        const auto *rubbed = dynamic_cast<const RubbedMark *>(mark.get());
        if (const PhotoMarkPtr rest = rubbed ? rubbed->without(rubbing) : nullptr)
            mark = rest;
    }
    editing().change(edit);
}

void PhotoPen::add(const PhotoMarkPtr &mark)
{
    PhotoEdit edit = m_before;
    edit.marks.append(mark);
    editing().change(edit);
}

void PhotoPen::release()
{
    if (!std::exchange(m_isDown, false))
        return;
    const bool isDrawn = m_shape == PenShape::Brush || m_shape == PenShape::Eraser;
    const QPointF end = m_view->toPhoto().map(m_place);
    if (isDrawn || QLineF(m_start, end).length() > 2 * leastStep * lengthIn(m_view->toPhoto()))
        editing().keep();
    else
        editing().drop();                       // a mere click
}

// The polygon: corner by corner

bool PhotoPen::addCorner(QPointF place)
{
    if (m_corners.isEmpty())
        m_before = editing().edit();
    const QTransform fromPhoto = m_view->fromPhoto();
    const bool isClosed = m_corners.size() > 2 && QLineF(fromPhoto.map(m_corners.first()), place).length() < catchDistance;
    if (isClosed) {
        settle();
        return true;
    }
    m_corners.append(fromPhoto.inverted().map(place));
    showPolygon({});
    return true;
}

void PhotoPen::hover(QPointF place)
{
    m_place = place;
    emit placeChanged();
    if (!m_corners.isEmpty())
        showPolygon(m_view->toPhoto().map(place));
}

void PhotoPen::showPolygon(std::optional<QPointF> next)
{
    QPainterPath path;
    path.addPolygon(m_corners);
    path.lineTo(next.value_or(m_corners.last() + QPointF(0.01, 0)));
    add(stroke(path, true));
}

void PhotoPen::settle()
{
    if (m_isDown)
        return release();
    if (m_corners.size() < 3) {
        abandon();
        return;
    }
    QPainterPath path;
    path.addPolygon(std::exchange(m_corners, {}));
    path.closeSubpath();
    add(stroke(path));
    editing().keep();
}

bool PhotoPen::abandon()
{
    if (!m_isDown && m_corners.isEmpty())
        return false;
    m_isDown = false;
    m_corners.clear();
    editing().drop();
    return true;
}

// The keyboard

bool PhotoPen::pressKey(int key, int modifiers)
{
    if (m_shape == PenShape::Hand)
        return false;
    const QPointF step = stepOf(key, modifiers);
    if (!step.isNull()) {
        const QRectF picture = m_view->place() & m_view->boundingRect();
        const QPointF next = picture.contains(m_place) ? m_place + step : picture.center();
        const QPointF within(std::clamp(next.x(), picture.left(), picture.right()),
                             std::clamp(next.y(), picture.top(), picture.bottom()));
        if (m_isDown)
            move(within);
        else
            hover(within);
        return true;
    }
    if (key == Qt::Key_Space && m_isDown)
        release();
    else if (key == Qt::Key_Space)
        press(m_place);
    else if ((key == Qt::Key_Return || key == Qt::Key_Enter) && !m_corners.isEmpty())
        settle();
    else
        return false;
    return true;
}

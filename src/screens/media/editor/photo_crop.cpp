#include "photo_crop.h"

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr qreal reach = 20;                     // of an edge, for the pointer
constexpr qreal leastOnScreen = 48;
constexpr Qt::Edges acrossEdges = Qt::LeftEdge | Qt::RightEdge, downEdges = Qt::TopEdge | Qt::BottomEdge;

struct NamedRatio
{
    QString name;
    qreal proportion;
};

const QList<NamedRatio> &namedRatios()
{
    static const QList<NamedRatio> ratios{{u"Free"_s, 0}, {u"Original"_s, 0}, {u"1*1"_s, 1}, {u"4*3"_s, 4.0 / 3},
                                          {u"3*4"_s, 3.0 / 4}, {u"16*9"_s, 16.0 / 9}, {u"9*16"_s, 9.0 / 16}};
    return ratios;
}

QRectF largestWithin(const QRectF &bounds, qreal proportion, QPointF center)
{
    const QSizeF size = QSizeF(proportion, 1).scaled(bounds.size(), Qt::KeepAspectRatio);
    const auto start = [](qreal center, qreal length, qreal first, qreal last) { return std::clamp(center - length / 2, first, std::max(first, last - length)); };
    return {{start(center.x(), size.width(), bounds.left(), bounds.right()), start(center.y(), size.height(), bounds.top(), bounds.bottom())}, size};
}

int cursorOf(Qt::Edges edges)
{
    if (!(edges & acrossEdges))
        return Qt::SizeVerCursor;
    if (!(edges & downEdges))
        return Qt::SizeHorCursor;
    return edges.testFlag(Qt::LeftEdge) == edges.testFlag(Qt::TopEdge) ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor;
}

} // namespace

QRectF draggedFrame(const QRectF &frame, Qt::Edges edges, QPointF by, const QRectF &bounds, qreal proportion, qreal leastSide)
{
    if (!edges) {
        const QPointF corner = frame.topLeft() + by;
        return {{std::clamp(corner.x(), bounds.left(), std::max(bounds.left(), bounds.right() - frame.width())),
                 std::clamp(corner.y(), bounds.top(), std::max(bounds.top(), bounds.bottom() - frame.height()))}, frame.size()};
    }
    QRectF moved = frame;
    if (edges & Qt::LeftEdge)
        moved.setLeft(std::clamp(frame.left() + by.x(), bounds.left(), std::max(bounds.left(), frame.right() - leastSide)));
    if (edges & Qt::RightEdge)
        moved.setRight(std::clamp(frame.right() + by.x(), std::min(bounds.right(), frame.left() + leastSide), bounds.right()));
    if (edges & Qt::TopEdge)
        moved.setTop(std::clamp(frame.top() + by.y(), bounds.top(), std::max(bounds.top(), frame.bottom() - leastSide)));
    if (edges & Qt::BottomEdge)
        moved.setBottom(std::clamp(frame.bottom() + by.y(), std::min(bounds.bottom(), frame.top() + leastSide), bounds.bottom()));
    if (proportion <= 0)
        return moved;

    // The edges that aren't held stay where they are, or leave the frame's middle there.
    const auto room = [](bool movesFirst, bool movesLast, qreal first, qreal last, qreal from, qreal to) {
        return movesFirst ? last - from : movesLast ? to - first : 2 * std::min((first + last) / 2 - from, to - (first + last) / 2);
    };
    const bool left = edges & Qt::LeftEdge, right = edges & Qt::RightEdge, top = edges & Qt::TopEdge, bottom = edges & Qt::BottomEdge;
    const qreal roomAcross = room(left, right, frame.left(), frame.right(), bounds.left(), bounds.right());
    const qreal roomDown = room(top, bottom, frame.top(), frame.bottom(), bounds.top(), bounds.bottom());
    const qreal wanted = edges & acrossEdges ? edges & downEdges ? std::max(moved.width(), moved.height() * proportion) : moved.width()
                                             : moved.height() * proportion;
    const qreal most = std::min(roomAcross, roomDown * proportion);
    const qreal width = std::clamp(wanted, std::min(most, leastSide * std::max(1.0, proportion)), most), height = width / proportion;
    const qreal x = left ? frame.right() - width : right ? frame.left() : frame.center().x() - width / 2;
    const qreal y = top ? frame.bottom() - height : bottom ? frame.top() : frame.center().y() - height / 2;
    return {x, y, width, height};
}

PhotoCrop::PhotoCrop(QObject *parent) : PhotoTool(parent)
{
    connect(this, &PhotoTool::viewChanged, this, &PhotoCrop::watch);
}

void PhotoCrop::watch()
{
    if (!m_view)
        return;
    connect(m_view, &PhotoView::placeChanged, this, &PhotoCrop::frameChanged);
    connect(m_view, &PhotoView::edited, this, &PhotoCrop::frameChanged);
    emit frameChanged();
}

QStringList PhotoCrop::ratioNames()
{
    QStringList names;
    for (const NamedRatio &ratio : namedRatios())
        names.append(ratio.name);
    return names;
}

// Places

QTransform PhotoCrop::standing() const
{
    PhotoFrame whole = editing().edit().frame;
    whole.part = editing().photo();
    return whole.onto(whole.size());
}

QRectF PhotoCrop::part() const
{
    return standing().mapRect(QRectF(editing().edit().frame.part));
}

QRectF PhotoCrop::frame() const
{
    return m_view && m_view->hasPhoto() ? m_view->fromPhoto().mapRect(QRectF(editing().edit().frame.part)) : QRectF();
}

qreal PhotoCrop::proportion() const
{
    const QRectF whole = standing().mapRect(QRectF(editing().photo()));
    return m_ratio == Original ? whole.width() / whole.height() : namedRatios()[m_ratio].proportion;
}

// What is done to the photo

void PhotoCrop::show(const QRectF &part)
{
    PhotoEdit edit = editing().edit();
    const QRectF wanted = standing().inverted().mapRect(part);
    QSize size = wanted.size().toSize().expandedTo({1, 1}).boundedTo(editing().photo().size());
    if (m_ratio == Square)
        size = QSize(1, 1) * std::min(size.width(), size.height());
    const QPoint corner = wanted.topLeft().toPoint(), last = editing().photo().bottomRight() - QPoint(size.width() - 1, size.height() - 1);
    edit.frame.part = {{std::clamp(corner.x(), 0, last.x()), std::clamp(corner.y(), 0, last.y())}, size};
    editing().change(edit);
}

void PhotoCrop::fit()
{
    if (proportion() > 0)
        show(largestWithin(standing().mapRect(QRectF(editing().photo())), proportion(), part().center()));
}

void PhotoCrop::setRatio(int ratio)
{
    m_ratio = std::clamp(ratio, 0, int(namedRatios().size()) - 1);
    fit();
    editing().keep();
    emit ratioChanged();
}

void PhotoCrop::turn(int quarters)
{
    PhotoEdit edit = editing().edit();
    edit.frame.turn(quarters);
    editing().change(edit);
    if (m_ratio > Square)
        fit();
    editing().keep();
}

void PhotoCrop::mirror()
{
    PhotoEdit edit = editing().edit();
    edit.frame.mirror();
    editing().change(edit);
    editing().keep();
}

void PhotoCrop::reset()
{
    m_ratio = Free;
    emit ratioChanged();
    PhotoEdit edit = editing().edit();
    edit.frame = PhotoFrame::whole(editing().photo().size());
    editing().change(edit);
    editing().keep();
}

// The pointer and the keyboard

Qt::Edges PhotoCrop::edgesAt(QPointF place) const
{
    const QRectF frame = this->frame();
    const auto isNear = [](qreal place, qreal edge) { return std::abs(place - edge) <= reach; };
    const bool isBeside = place.y() > frame.top() - reach && place.y() < frame.bottom() + reach;
    const bool isAbove = place.x() > frame.left() - reach && place.x() < frame.right() + reach;
    Qt::Edges edges;
    if (isBeside && isNear(place.x(), frame.right()))
        edges |= Qt::RightEdge;
    else if (isBeside && isNear(place.x(), frame.left()))
        edges |= Qt::LeftEdge;
    if (isAbove && isNear(place.y(), frame.bottom()))
        edges |= Qt::BottomEdge;
    else if (isAbove && isNear(place.y(), frame.top()))
        edges |= Qt::TopEdge;
    return edges;
}

bool PhotoCrop::press(QPointF place)
{
    m_held = edgesAt(place);
    m_isHeld = m_held || frame().contains(place);
    m_pressed = place;
    m_before = part();
    return m_isHeld;
}

void PhotoCrop::move(QPointF place)
{
    if (!m_isHeld)
        return;
    const qreal pixels = lengthIn(m_view->toPhoto());
    const QRectF whole = standing().mapRect(QRectF(editing().photo()));
    show(draggedFrame(m_before, m_held, (place - m_pressed) * pixels, whole, proportion(), leastOnScreen * pixels));
}

void PhotoCrop::release()
{
    if (std::exchange(m_isHeld, false))
        editing().keep();
}

void PhotoCrop::hover(QPointF place)
{
    const Qt::Edges edges = edgesAt(place);
    const int shape = edges ? cursorOf(edges) : frame().contains(place) ? Qt::SizeAllCursor : Qt::ArrowCursor;
    if (std::exchange(m_cursorShape, shape) != shape)
        emit cursorChanged();
}

bool PhotoCrop::pressKey(int key, int modifiers)
{
    const QPointF step = stepOf(key, modifiers);
    if (step.isNull())
        return false;
    const QRectF frame = this->frame();
    press(modifiers & Qt::ControlModifier ? frame.bottomRight() : frame.center());
    move(m_pressed + step);
    release();
    return true;
}

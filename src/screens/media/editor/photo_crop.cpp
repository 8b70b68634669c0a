/*
 * Works out which part of the photo is kept while its frame is dragged, turned or held to a ratio.
 * Pointer positions come in the view, but the arithmetic is done in pixels of the whole photo as
 * it stands after turning, and show() takes the result back to the photo as it lies. press()
 * remembers the frame, move() computes each new one from that, and release() makes a step of it.
 * The keyboard goes the same way, as a short drag.
 */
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

// The first places must follow the order of Ratio, as m_ratio is an index into this list. The 0 of
// Original is never used as its ratio: proportion() works that out from the photo.
const QList<NamedRatio> &namedRatios()
{
    static const QList<NamedRatio> ratios{{u"Free"_s, 0}, {u"Original"_s, 0}, {u"1*1"_s, 1}, {u"4*3"_s, 4.0 / 3},
                                          {u"3*4"_s, 3.0 / 4}, {u"16*9"_s, 16.0 / 9}, {u"9*16"_s, 9.0 / 16}};
    return ratios;
}

// One direction of a frame, and which of its ends are held.
struct Side
{
    qreal first, last;
    bool holdsFirst = false, holdsLast = false;

    qreal length() const { return last - first; }
    qreal middle() const { return (first + last) / 2; }

    Side movedTo(qreal start, const Side &bounds) const
    {
        // The inner max keeps the clamp valid for a side longer than the bounds, which then begins
        // where they begin.
        const qreal place = std::clamp(start, bounds.first, std::max(bounds.first, bounds.last - length()));
        return {place, place + length()};
    }
    qreal draggedLength(qreal by, const Side &bounds, qreal least) const
    {
        // Moving the first end by 10 makes the side 10 shorter, moving the last end by 10 makes it
        // 10 longer.
        const qreal wanted = length() + (holdsFirst ? -by : holdsLast ? by : 0);
        // The present length always lies within the limits, so a side that is already shorter than
        // the least doesn't jump when it is touched.
        return std::clamp(wanted, std::min(least, length()), std::max(length(), room(bounds)));
    }
    qreal room(const Side &bounds) const        // for the length, while the end that isn't held, or else the middle, stays
    {
        if (holdsFirst || holdsLast)
            return holdsFirst ? last - bounds.first : bounds.last - first;
        // Around a middle at 30 within 0 to 100 there is room for 60, as the nearer bound decides.
        return 2 * std::min(middle() - bounds.first, bounds.last - middle());
    }
    Side withLength(qreal length) const
    {
        const qreal start = holdsFirst ? last - length : holdsLast ? first : middle() - length / 2;
        return {start, start + length};
    }
};

QRectF frameOf(const Side &across, const Side &down)
{
    return {across.first, down.first, across.length(), down.length()};
}

QRectF largestWithin(const QRectF &bounds, qreal proportion, QPointF center)
{
    // The largest of this shape that fits: 4:3 within 900 by 900 is 900 by 675.
    const QSizeF half = QSizeF(proportion, 1).scaled(bounds.size(), Qt::KeepAspectRatio) / 2;
    const Side across{center.x() - half.width(), center.x() + half.width()}, down{center.y() - half.height(), center.y() + half.height()};
    // The centre is kept as far as possible; near a border the frame is pushed back inside.
    return frameOf(across.movedTo(across.first, {bounds.left(), bounds.right()}), down.movedTo(down.first, {bounds.top(), bounds.bottom()}));
}

int cursorOf(Qt::Edges edges)
{
    if (!(edges & acrossEdges))
        return Qt::SizeVerCursor;
    if (!(edges & downEdges))
        return Qt::SizeHorCursor;
    // Top left and bottom right have both flags alike and share one diagonal, the two other
    // corners share the other.
    return edges.testFlag(Qt::LeftEdge) == edges.testFlag(Qt::TopEdge) ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor;
}

} // namespace

// Each direction is dragged by itself first. A proportion then makes the width lead and the height
// follow, within the room that both directions leave.
QRectF draggedFrame(const QRectF &frame, Qt::Edges edges, QPointF by, const QRectF &bounds, qreal proportion, qreal leastSide)
{
    const Side across{frame.left(), frame.right(), bool(edges & Qt::LeftEdge), bool(edges & Qt::RightEdge)};
    const Side down{frame.top(), frame.bottom(), bool(edges & Qt::TopEdge), bool(edges & Qt::BottomEdge)};
    const Side boundsAcross{bounds.left(), bounds.right()}, boundsDown{bounds.top(), bounds.bottom()};
    if (!edges)
        return frameOf(across.movedTo(across.first + by.x(), boundsAcross), down.movedTo(down.first + by.y(), boundsDown));
    qreal width = across.draggedLength(by.x(), boundsAcross, leastSide), height = down.draggedLength(by.y(), boundsDown, leastSide);
    if (proportion > 0) {
        // With only the top or bottom held the height leads. At a corner the larger wish wins: at
        // 1:1, 200 by 150 becomes 200 by 200.
        if (!(edges & acrossEdges))
            width = height * proportion;
        else if (edges & downEdges)
            width = std::max(width, height * proportion);
        // The room for the height is turned into a width, so that neither side leaves the bounds.
        const qreal most = std::min(across.room(boundsAcross), down.room(boundsDown) * proportion);
        // The shorter side must reach the least: at 16:9 and 48 the width is at least about 85, at
        // 9:16 it is 48. Where there is less room than that, the room wins.
        width = std::clamp(width, std::min(most, leastSide * std::max(1.0, proportion)), most);
        height = width / proportion;
    }
    // A direction in which no edge is held grows or shrinks around its middle.
    return frameOf(across.withLength(width), down.withLength(height));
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
    // With the whole photo as its part, the way depends on turns and mirroring but not on what is
    // cut off.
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
    // Original turns along with the photo: 4000 by 3000 has 4:3, and after a quarter turn 3:4.
    return m_ratio == Original ? whole.width() / whole.height() : namedRatios()[m_ratio].proportion;
}

// What is done to the photo

void PhotoCrop::show(const QRectF &part)
{
    PhotoEdit edit = editing().edit();
    const QRectF wanted = standing().inverted().mapRect(part);
    // Whole pixels, at least one each way and no more than the photo has.
    QSize size = wanted.size().toSize().expandedTo({1, 1}).boundedTo(editing().photo().size());
    // Rounding each side alone could leave 301 by 300, which becomes 300 by 300 here.
    if (m_ratio == Square)
        size = QSize(1, 1) * std::min(size.width(), size.height());
    const QSize room = editing().photo().size() - size;
    const QPoint corner = wanted.topLeft().toPoint();
    // Corner and size are rounded apart and could reach over the border by a pixel. A part 1000
    // wide in a photo of 4000 may begin at 0 to 3000.
    edit.frame.part = {{std::clamp(corner.x(), 0, room.width()), std::clamp(corner.y(), 0, room.height())}, size};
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

void PhotoCrop::checkRatio()
{
    // Rounded sides seldom meet a ratio exactly: 1334 by 1000 is 0.67 off 4:3 and still counts.
    constexpr qreal rounding = 2;               // in pixels
    const QSizeF size = part().size();
    if (proportion() <= 0 || std::abs(size.width() - size.height() * proportion()) <= rounding)
        return;
    m_ratio = Free;
    emit ratioChanged();
}

void PhotoCrop::turn(int quarters)
{
    PhotoEdit edit = editing().edit();
    edit.frame.turn(quarters);
    editing().change(edit);
    // A 4:3 part stands as 3:4 after a quarter turn and has to be fitted anew. A square stays one,
    // Original turns along, and Free has nothing to keep. Turn and fit are kept together, as one
    // step.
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
    // The strip goes past the ends by the reach, so that near a corner both of its edges are
    // found.
    const bool isBeside = place.y() > frame.top() - reach && place.y() < frame.bottom() + reach;
    const bool isAbove = place.x() > frame.left() - reach && place.x() < frame.right() + reach;
    Qt::Edges edges;
    // Never two opposite edges: in a frame so narrow that both are near, the right and the lower
    // one win, and it can still be enlarged.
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
    // Photo pixels for one unit of the view. At 3, a drag of 10 moves by 30 pixels and the least
    // side is 144.
    const qreal pixels = lengthIn(m_view->toPhoto());
    const QRectF whole = standing().mapRect(QRectF(editing().photo()));
    show(draggedFrame(m_before, m_held, (place - m_pressed) * pixels, whole, proportion(), leastOnScreen * pixels));
}

void PhotoCrop::release()
{
    // A release without a held frame makes no step.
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
    // In a frame of the least side, 48, the centre is 24 from the edges and so beyond their reach
    // of 20: the frame is held as a whole. The lower right corner holds two edges.
    press(modifiers & Qt::ControlModifier ? frame.bottomRight() : frame.center());
    move(m_pressed + step);
    release();
    return true;
}

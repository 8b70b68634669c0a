/*
 * Turns model changes, drags, the wheel and animations into a wanted place, and leaves the layout
 * to the next polish. Scrolling goes through scrollBy(), which shifts the strip's line and the
 * offset against each other. A movement is a ListMotion that run() starts; the ticker then calls
 * advance(), which scrolls by what the motion has left, until it is over or stop() ends it. Since
 * run() and beginDrag() stop what went before, two movements don't overlap.
 */
#include "endless_list.h"

#include "widgets/text/rich_text.h"

#include <QWheelEvent>

#include <cmath>

namespace {
constexpr qreal wheelStep = 90.0 / 120;         // pixels for an eighth of a degree: 90 for a notch
constexpr qreal wheelTime = 0.05;
constexpr qreal coastTime = 0.4;                // after which a third of the speed is left
constexpr qreal slowestCoast = 50;
constexpr quint64 restTime = 80;                // fingers that lay still so long don't throw the list

// Searches depth first and maps the first place found back through each level, so the answer is in
// the item's own coordinates. The children of a RichText aren't searched.
std::optional<qreal> foundIn(const QQuickItem &item)
{
    for (const QQuickItem *child : item.childItems()) {
        const auto *text = qobject_cast<const RichText *>(child);
        if (const auto place = text ? text->foundAt() : foundIn(*child))
            return child->mapToItem(&item, {0, *place}).y();
    }
    return std::nullopt;
}
}

EndlessList::EndlessList(QQuickItem *parent) : QQuickItem(parent), m_strip(*this, m_content)
{
    m_content.setParentItem(this);
}

EndlessList::~EndlessList()
{
    // A glide's callback refers to m_glide, which is destroyed before m_then, so the callback is
    // dropped first, uncalled.
    m_then = {};
}

void EndlessList::setModel(QAbstractItemModel *model)
{
    if (model == m_model)
        return;
    if (m_model)
        m_model->disconnect(this);
    m_model = model;
    if (model)
        follow(*model);
    reset();
    emit modelChanged();
}

void EndlessList::follow(QAbstractItemModel &model)
{
    // The strip takes in each change at once, to keep its row numbers in step with the model; only
    // the layout waits for the polish.
    const auto andPolish = [this](auto change) {
        return [this, change](const QModelIndex &, int first, int last) {
            (m_strip.*change)(first, last);
            polish();
        };
    };
    connect(&model, &QAbstractItemModel::rowsInserted, this, andPolish(&RowStrip::insert));
    connect(&model, &QAbstractItemModel::rowsRemoved, this, andPolish(&RowStrip::remove));
    connect(&model, &QAbstractItemModel::rowsMoved, this,
            [this](const QModelIndex &, int first, int last, const QModelIndex &, int before) {
                m_strip.move(first, last, before);
                polish();
            });
    connect(&model, &QAbstractItemModel::dataChanged, this,
            [this](const QModelIndex &first, const QModelIndex &last, const QList<int> &roles) {
                m_strip.update(first.row(), last.row(), roles);
            });
    connect(&model, &QAbstractItemModel::modelReset, this, &EndlessList::reset);
    connect(&model, &QAbstractItemModel::layoutChanged, this, &EndlessList::reset);
    // The QPointer is already null when this signal comes, so the strip gets no model.
    connect(&model, &QObject::destroyed, this, &EndlessList::reset);
}

void EndlessList::setDelegate(QQmlComponent *delegate)
{
    if (delegate == m_delegate)
        return;
    m_delegate = delegate;
    reset();
    emit delegateChanged();
}

void EndlessList::reset()
{
    stop();
    m_strip.setSource(m_model, m_delegate);
    m_line = 0;
    m_offset = 0;
    polish();
}

void EndlessList::setTopInset(qreal inset) { setInset(m_topInset, inset); }
void EndlessList::setBottomInset(qreal inset) { setInset(m_bottomInset, inset); }
void EndlessList::setSideInset(qreal inset) { setInset(m_sideInset, inset); }

void EndlessList::setFollowsEnd(bool follows)
{
    if (std::exchange(m_followsEnd, follows) != follows)
        emit followsEndChanged();
}

void EndlessList::setInset(qreal &inset, qreal value)
{
    if (inset == value)
        return;
    inset = value;
    m_content.setX(m_sideInset);
    // The inset is taken from both sides: a width of 400 and an inset of 12 leave 376.
    m_strip.setWidth(width() - 2 * m_sideInset);
    polish();
    emit insetsChanged();
}

void EndlessList::componentComplete()
{
    QQuickItem::componentComplete();
    polish();
}

void EndlessList::geometryChange(const QRectF &newGeometry, const QRectF &oldGeometry)
{
    QQuickItem::geometryChange(newGeometry, oldGeometry);
    if (newGeometry.size() == oldGeometry.size())
        return;
    m_strip.setWidth(width() - 2 * m_sideInset);
    polish();
}

bool EndlessList::isBuilt(qint64 id) const
{
    return m_strip.placed(id);
}

QQuickItem *EndlessList::rowItem(qint64 id) const
{
    const RowDelegate *delegate = m_strip.placed(id);
    return delegate ? delegate->item() : nullptr;
}

QRectF EndlessList::rowRect(qint64 id) const
{
    const RowDelegate *delegate = m_strip.placed(id);
    return delegate ? rectOf(*delegate) : QRectF();
}

QList<EndlessList::BuiltRow> EndlessList::builtRows() const
{
    QList<BuiltRow> rows;
    for (int row = m_strip.firstBuilt(); row <= m_strip.lastBuilt(); ++row) {
        if (const RowDelegate *delegate = m_strip.delegateAt(row))
            rows.append({m_strip.idOf(row), rectOf(*delegate)});
    }
    return rows;
}

QRectF EndlessList::rectOf(const RowDelegate &delegate) const
{
    // The content's y is from the last layout, so a scroll shows here only after the next polish.
    return {m_sideInset, m_content.y() + delegate.y(), width() - 2 * m_sideInset, delegate.height()};
}

qreal EndlessList::middleOf(const RowDelegate &delegate) const
{
    // In a height of 600 with insets of 50 and 50, a row of up to 500 counts as seen whole and
    // gives its plain middle.
    const bool isSeenWhole = delegate.height() <= height() - m_topInset - m_bottomInset;
    const auto found = isSeenWhole || !delegate.item() ? std::nullopt : foundIn(*delegate.item());
    return found.value_or(delegate.height() / 2);
}

qreal EndlessList::maximumOffset() const
{
    // Rows of 1000 with insets of 50 and 20 in a height of 600 give 470; a list shorter than its
    // room gives 0.
    return std::max(0.0, m_strip.end() - m_strip.start() + m_topInset + m_bottomInset - height());
}

void EndlessList::setPointerDown(bool isDown)
{
    if (std::exchange(m_isPointerDown, isDown) != isDown)
        emit pointerDownChanged();
}

void EndlessList::scrollBy(qreal distance)
{
    if (distance == 0)
        return;
    // The offset is the strip's end less m_line, so the two change by opposite amounts. Bounds
    // aren't checked here: layOut() does that and works the offset out anew.
    m_line -= distance;
    m_offset += distance;
    m_hasScrolled = !m_glide.isGliding();
    polish();
}

void EndlessList::jumpTo(qreal offset)
{
    stop();
    scrollTo(std::clamp(offset, 0.0, maximumOffset()));
}

void EndlessList::animateTo(qreal offset, int duration, const QEasingCurve &curve, Then then)
{
    const qreal goal = std::clamp(offset, 0.0, maximumOffset());
    ListMotion motion = ListMotion::eased(m_offset - goal, duration, curve);
    // With this goal advance() takes what remains as the offset itself, so the list still arrives
    // at 0 when rows come meanwhile.
    if (goal == 0)
        motion.goal = ListMotion::Goal::End;
    run(std::move(motion), std::move(then));
}

bool EndlessList::showRow(qint64 id, qreal aboveLine)
{
    if (m_strip.rowOf(id) < 0)
        return false;
    stop();
    // Must follow stop(), which forgets a row to be shown. The row needn't be built yet: the next
    // layout builds it.
    m_shownRow = {id, aboveLine};
    m_hasScrolled = true;
    polish();
    return true;
}

std::optional<qreal> EndlessList::offsetOfRow(qint64 id) const
{
    const RowDelegate *delegate = m_strip.placed(id);
    if (!delegate)
        return {};
    // The line that puts the row's middle at the list's middle. With a middle at 100, a bottom
    // line at 550 and a height of 600 it is 350; a strip that ends at 1000 then gives the offset
    // 650.
    const qreal line = delegate->y() + middleOf(*delegate) + bottomLine() - height() / 2;
    return std::clamp(m_strip.end() - line, 0.0, maximumOffset());
}

bool EndlessList::animateToRow(qint64 id, int duration, const QEasingCurve &curve)
{
    const auto goal = offsetOfRow(id);
    if (!goal)
        return false;
    ListMotion motion = ListMotion::eased(m_offset - *goal, duration, curve);
    motion.goal = ListMotion::Goal::Row;
    motion.rowId = id;
    run(std::move(motion));
    return true;
}

void EndlessList::letGrow(qint64 id)
{
    stop();
    // The height is kept so that the layout can tell when the row has grown; until then it holds
    // the row's top.
    if (const RowDelegate *delegate = m_strip.placed(id))
        m_growingRow = {id, delegate->height()};
}

void EndlessList::run(ListMotion motion, Then then)
{
    stop();
    m_motion = std::move(motion);
    m_then = std::move(then);
    // The first advance() scrolls by the difference from this.
    m_remaining = m_motion->remaining(0);
    m_ticker.start();
    emit movingChanged();
}

void EndlessList::stop()
{
    m_shownRow.reset();
    m_growingRow.reset();
    // Asked before the drag is cleared, as a drag counts as moving too.
    const bool wasMoving = isMoving();
    m_isDragged = false;
    if (!m_motion) {
        if (wasMoving)
            emit movingChanged();
        return;
    }
    m_ticker.stop();
    m_motion.reset();
    m_isCoasting = m_isWheeled = false;
    emit movingChanged();
    // Taken out and called last, when the old movement is cleared away, so that it may start
    // another.
    if (const Then then = std::exchange(m_then, {}))
        then();
}

void EndlessList::advance(qreal time)
{
    m_time = time;
    const qreal remaining = m_motion->remaining(time);
    switch (m_motion->goal) {
    case ListMotion::Goal::Anywhere:
        // Only the difference counts here: from -200 to -150 the offset grows by 50, wherever the
        // list is by now.
        scrollBy(remaining - m_remaining);
        break;
    case ListMotion::Goal::End:
        scrollTo(remaining);
        break;
    case ListMotion::Goal::Row:
        // The goal is asked for each time, since the row may shift or grow on the way. If it is no
        // longer built, the sum is the present offset and the list stays.
        scrollTo(offsetOfRow(m_motion->rowId).value_or(m_offset - remaining) + remaining);
        break;
    }
    m_remaining = remaining;
    if (m_motion->isOver(time))
        stop();
}

void EndlessList::beginDrag()
{
    stop();
    m_isDragged = true;
    // Rows that were to glide in are reported as skipped, so no glide works against the fingers.
    m_glide.disarm();
    emit movingChanged();
    emit dragStarted();
}

void EndlessList::dragBy(qreal distance)
{
    scrollBy(distance);
}

void EndlessList::endDrag(qreal velocity)
{
    m_isDragged = false;
    if (std::abs(velocity) < slowestCoast) {
        emit movingChanged();
        return;
    }
    // The sign turns because a motion counts what is left: 1000 pixels a second downwards leave
    // -400, and the offset grows by 400 as that runs out.
    run(ListMotion::coasting(-velocity * coastTime, coastTime));
    // Set after run(), whose stop() clears it, and only if no listener to movingChanged() has
    // ended the motion already.
    m_isCoasting = m_motion.has_value();
}

void EndlessList::wheelEvent(QWheelEvent *event)
{
    const qreal distance = event->angleDelta().y() * wheelStep;
    switch (event->phase()) {
    case Qt::NoScrollPhase:
        if (distance != 0)
            followWheel(distance);
        else
            event->ignore();
        break;
    case Qt::ScrollBegin:
        m_padSpeed = {event->timestamp(), 0};
        beginDrag();
        break;
    case Qt::ScrollUpdate:
    case Qt::ScrollMomentum: {
        const qreal way = event->pixelDelta().isNull() ? distance : event->pixelDelta().y();
        // In seconds, and at least a millisecond, so that two events with the same timestamp don't
        // divide by zero.
        const qreal time = std::max<qreal>(event->timestamp() - m_padSpeed.at, 1) / 1000;
        // Each event counts for half: steady steps of 8 pixels in 16 ms, 500 a second, give 250,
        // then 375.
        m_padSpeed = {event->timestamp(), (m_padSpeed.velocity + way / time) / 2};
        dragBy(way);
        break;
    }
    case Qt::ScrollEnd:
        endDrag(event->timestamp() - m_padSpeed.at < restTime ? m_padSpeed.velocity : 0);
        break;
    }
}

// A hand that goes on turning only moves the goal of the movement under way.
void EndlessList::followWheel(qreal distance)
{
    if (m_isWheeled) {
        const bool isSameWay = (m_remaining < 0) == (distance > 0);
        // With -60 left, another notch of 90 the same way makes it -150; a notch back drops the
        // rest and leaves 90. The ticker runs on, so the new motion starts at m_time.
        m_remaining = (isSameWay ? m_remaining : 0) - distance;
        m_motion = ListMotion::coasting(m_remaining, wheelTime, m_time);
        return;
    }
    run(ListMotion::coasting(-distance, wheelTime));
    m_isWheeled = m_motion.has_value();
}

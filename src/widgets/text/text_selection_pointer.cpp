/*
 * Decides when a press becomes a selection, and leads it until the release. takePress() notes
 * where and when the button went down, a move that goes far enough calls startSelecting(), and
 * later moves shift the end through follow(). For a press on a child the area only watches at
 * first, and grabs the mouse once it begins to select. stopSelecting() ends the dragging but
 * leaves what is selected.
 */
#include "text_selection_area.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QStyleHints>

namespace {
constexpr int s_selectionDistance = 3;                                  // that the pointer moves before it selects
constexpr milliseconds s_dragDelay = std::chrono::milliseconds(200);    // a longer press picks up what the text stands on
constexpr qreal s_speed = 10;                                           // of scrolling, for each pixel beyond the edge
constexpr qreal s_highestSpeed = 1500;
}

bool TextSelectionArea::childMouseEventFilter(QQuickItem *child, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress) {
        takePress(*static_cast<QMouseEvent *>(event));
    } else if (event->type() == QEvent::MouseButtonRelease) {
        // The child holds the mouse, so the area's own release handler isn't called for this
        // press.
        m_press.reset();
    } else if (event->type() == QEvent::MouseMove && m_press && !child->keepMouseGrab()) {
        const auto &move = *static_cast<QMouseEvent *>(event);
        const bool isText = qobject_cast<RichText *>(child);
        // Children that aren't texts need the longer distance of a drag. Once the delay has
        // passed, further moves fail as well, since the time only grows.
        if (!hasMoved(move, isText ? s_selectionDistance : QGuiApplication::styleHints()->startDragDistance())
            || Clock::current().elapsed() - m_press->time >= s_dragDelay)
            return false;
        // Takes the mouse from the child, which thereby forgets its own press and won't take the
        // release for a click.
        grabMouse();
        startSelecting(move);
        return true;
    }
    return false;
}

void TextSelectionArea::mousePressEvent(QMouseEvent *event)
{
    takePress(*event);
    event->setAccepted(m_press.has_value());
}

void TextSelectionArea::mouseMoveEvent(QMouseEvent *event)
{
    // The press fell on the area itself here, and unlike in the filter no time limit applies.
    if (m_press && hasMoved(*event, s_selectionDistance))
        startSelecting(*event);
    if (!m_isSelecting)
        return;
    m_pointer = event->position();
    // Zero between the visible lines, negative above them. The inner maximum keeps the bounds in
    // order, which std::clamp requires.
    const qreal beyond = m_pointer.y() - std::clamp(m_pointer.y(), m_visibleTop, std::max(m_visibleTop, m_visibleBottom));
    // 30 pixels below the edge scroll at 300 a second, and from 150 on it stays at 1500.
    setScrollSpeed(std::clamp(beyond * s_speed, -s_highestSpeed, s_highestSpeed));
    follow();
}

void TextSelectionArea::mouseReleaseEvent(QMouseEvent *)
{
    // Must come before stopSelecting(), which resets the flag. A mere click offers nothing.
    if (m_isSelecting)
        offerToMiddleButton();
    stopSelecting();
}

void TextSelectionArea::mouseUngrabEvent()
{
    stopSelecting();
}

void TextSelectionArea::takePress(const QMouseEvent &event)
{
    if (event.button() != Qt::LeftButton)
        return;
    clear();
    m_press.reset();
    if (event.deviceType() != QInputDevice::DeviceType::TouchScreen)    // a finger scrolls
        m_press = {mapFromScene(event.scenePosition()), Clock::current().elapsed()};
}

bool TextSelectionArea::hasMoved(const QMouseEvent &event, int distance) const
{
    // Uses scene positions, as a filtered event's own position is relative to the child. Two
    // pixels across and one down make 3. Needs a press.
    return (mapFromScene(event.scenePosition()) - m_press->point).manhattanLength() >= distance;
}

void TextSelectionArea::startSelecting(const QMouseEvent &event)
{
    setKeepMouseGrab(true);
    // Begins where the button went down, not where the distance was reached, and uses up the press
    // so that later moves don't begin again.
    beginAt(std::exchange(m_press, std::nullopt)->point);
    m_isSelecting = true;
    m_pointer = mapFromScene(event.scenePosition());
    follow();
}

void TextSelectionArea::stopSelecting()
{
    setKeepMouseGrab(false);
    m_press.reset();
    m_isSelecting = false;
    setScrollSpeed(0);
}

// Some desktops let it paste what was selected last.
void TextSelectionArea::offerToMiddleButton() const
{
    QClipboard &desktop = *QGuiApplication::clipboard();
    if (desktop.supportsSelection() && hasSelection())
        desktop.setText(selectedText(), QClipboard::Selection);
}

void TextSelectionArea::setScrollSpeed(qreal speed)
{
    if (std::exchange(m_scrollSpeed, speed) != speed)
        emit scrollSpeedChanged();
}

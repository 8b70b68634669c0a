#include "last_tap.h"

#include <QGuiApplication>
#include <QPointerEvent>
#include <QStyleHints>

using namespace std::chrono_literals;

namespace {

QEvent::Type beginningOf(QEvent::Type type)
{
    switch (type) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease:
        return QEvent::MouseButtonPress;
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::TouchCancel:
        return QEvent::TouchBegin;
    case QEvent::TabletPress:
    case QEvent::TabletMove:
    case QEvent::TabletRelease:
        return QEvent::TabletPress;
    default:
        return QEvent::None;
    }
}

} // namespace

void LastTap::watch(QObject &window)
{
    window.installEventFilter(this);
}

QPointF LastTap::alignmentIn(const QSizeF &size) const
{
    if (!m_position || size.isEmpty())
        return {};
    return {std::clamp(m_position->x() / size.width() * 2 - 1, -1.0, 1.0),
            std::clamp(m_position->y() / size.height() * 2 - 1, -1.0, 1.0)};
}

bool LastTap::isAt(const QPointF &point) const
{
    return m_position && (*m_position - point).manhattanLength() < 2;
}

void LastTap::notePress(const QPointerEvent &event)
{
    const QStyleHints &hints = *QGuiApplication::styleHints();
    const QPointF position = event.points().constFirst().position();
    const int button = event.isSinglePointEvent() ? static_cast<const QSinglePointEvent &>(event).button() : Qt::NoButton;
    const Moment now{Clock::current().elapsed(), event.timestamp()};
    const auto last = m_presses.constFind(event.type());
    const milliseconds limit(hints.mouseDoubleClickInterval());
    const int reach = event.type() == QEvent::TouchBegin ? 40 : hints.startDragDistance();      // no finger hits one place twice
    // The desktop's time counts, where it tells any: a busy program hears late of presses, and then of several at once.
    const auto since = [&](const Moment &earlier) {
        return event.timestamp() > earlier.stamp ? milliseconds(event.timestamp() - earlier.stamp) : now.time - earlier.time;
    };
    const milliseconds patience = std::max<milliseconds>(limit, 1s);        // who goes on pressing for so long means it
    const bool isRepeated = last != m_presses.cend() && since(last->moment) < limit && since(last->begin) < patience
        && last->keys == m_keys && last->button == button && (position - last->position).manhattanLength() < reach;
    m_isExpired = m_isExpired && isRepeated;
    const Press press{position, button, now, m_isExpired ? last->begin : now, m_keys, m_isExpired};
    m_presses.insert(event.type(), press);
    m_position = position;
}

bool LastTap::eventFilter(QObject *, QEvent *event)
{
    m_keys += event->type() == QEvent::KeyPress;
    const QEvent::Type beginning = beginningOf(event->type());
    if (beginning == QEvent::None)
        return false;
    if (event->type() == beginning)
        notePress(static_cast<const QPointerEvent &>(*event));
    Press &press = m_presses[beginning];
    const bool isDropped = press.isDropped;
    if (event->isSinglePointEvent() && static_cast<const QSinglePointEvent *>(event)->buttons() == Qt::NoButton)
        press.isDropped = false;
    if (isDropped)
        event->accept();                    // else Qt tries it once more, as a mouse
    return isDropped;
}

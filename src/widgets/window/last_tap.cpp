#include "last_tap.h"

#include "widgets/qt/scene.h"

#include <QGuiApplication>
#include <QPointerEvent>
#include <QQuickItem>
#include <QQuickWindow>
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

LastTap::Target::Target(const QPointerEvent &press, const QPointF &point, const QQuickWindow &window)
    : item(scene::targetOf(press, point, window))
{
    for (QQuickItem *around = item; around && !meaning.isValid(); around = around->parentItem()) {
        meaning = around->property("pressMeaning");
        if (meaning.isValid())
            item = around;                  // words and icons of a button are the button
    }
}

void LastTap::watch(QQuickWindow &window)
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

void LastTap::notePress(const QPointerEvent &event, const QQuickWindow &window)
{
    const QStyleHints &hints = *QGuiApplication::styleHints();
    const QPointF position = event.points().constFirst().position();
    const int button = event.isSinglePointEvent() ? static_cast<const QSinglePointEvent &>(event).button() : Qt::NoButton;
    const Moment now{Clock::current().elapsed(), event.timestamp()};
    Press &last = m_presses[event.type()];
    const milliseconds limit(hints.mouseDoubleClickInterval());
    const int reach = event.type() == QEvent::TouchBegin ? 40 : hints.startDragDistance();      // no finger hits one place twice
    // The desktop's time counts, where it tells any: a busy program hears late of presses, and then of several at once.
    const auto since = [&](const Moment &earlier) {
        return event.timestamp() > earlier.stamp ? milliseconds(event.timestamp() - earlier.stamp) : now.time - earlier.time;
    };
    const milliseconds pause = since(last.latest);
    const bool goesOn = pause < limit && last.keys == m_keys && last.button == button
        && (position - last.position).manhattanLength() < reach;
    // Who goes on for a while means it, and so does who clicks steadily: slower than for a triple click.
    const bool isMeant = since(last.moment) >= std::max<milliseconds>(limit, 1s) || (last.hasDropped && pause >= limit * 2 / 3);
    last.isDropped = goesOn && !isMeant && Target(event, last.position, window) != last.target;
    last.hasDropped = last.isDropped || (goesOn && last.hasDropped);
    last.latest = now;
    m_position = position;
    if (last.isDropped)
        return;
    last.position = position;
    last.button = button;
    last.moment = now;
    last.keys = m_keys;
    last.target = Target(event, position, window);
}

bool LastTap::eventFilter(QObject *window, QEvent *event)
{
    m_keys += event->type() == QEvent::KeyPress;
    const QEvent::Type beginning = beginningOf(event->type());
    if (beginning == QEvent::None)
        return false;
    if (event->type() == beginning)
        notePress(static_cast<const QPointerEvent &>(*event), static_cast<const QQuickWindow &>(*window));
    Press &press = m_presses[beginning];
    const bool isDropped = press.isDropped;
    if (event->isSinglePointEvent() && static_cast<const QSinglePointEvent *>(event)->buttons() == Qt::NoButton)
        press.isDropped = false;
    if (isDropped)
        event->accept();                    // else Qt tries it once more, as a mouse
    return isDropped;
}

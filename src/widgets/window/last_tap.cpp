#include "last_tap.h"

#include <QGuiApplication>
#include <QPointerEvent>
#include <QStyleHints>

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

void LastTap::noteRepetition(QEvent::Type type, const QPointF &position)
{
    const QStyleHints &hints = *QGuiApplication::styleHints();
    const milliseconds now = Clock::current().elapsed();
    m_isRepeated = type == m_type && now - m_time < milliseconds(hints.mouseDoubleClickInterval())
                   && (position - *m_position).manhattanLength() < hints.startDragDistance();
    m_type = type;
    m_time = now;
}

bool LastTap::eventFilter(QObject *, QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::TouchBegin:
    case QEvent::TabletPress: {
        const QPointF position = static_cast<QPointerEvent *>(event)->points().constFirst().position();
        if (event->type() != QEvent::MouseButtonDblClick)   // which follows a press of its own
            noteRepetition(event->type(), position);
        m_position = position;
        break;
    }
    default:
        break;
    }
    return false;
}

#include "last_tap.h"

#include <QPointerEvent>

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

bool LastTap::eventFilter(QObject *, QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::TouchBegin:
    case QEvent::TabletPress:
        m_position = static_cast<QPointerEvent *>(event)->points().constFirst().position();
        break;
    default:
        break;
    }
    return false;
}

#include "sight.h"

#include "attendance.h"
#include "keyboard_focus.h"
#include "widgets/engine/visible_part.h"
#include "widgets/pages/navigator.h"

void Sight::begin()
{
    QQmlEngine *engine = qmlEngine(&m_item);
    connect(engineObject<Attendance>(engine), &Attendance::screenChanged, this, &Sight::look);
    connect(engineObject<KeyboardFocus>(engine), &KeyboardFocus::coverChanged, this, &Sight::look);
    connect(engineObject<Navigator>(engine), &Navigator::isFilledChanged, this, &Sight::look);
    connect(&m_item, &QQuickItem::windowChanged, this, &Sight::watch);
    watch(m_item.window());
}

void Sight::watch(QQuickWindow *window)
{
    if (window)
        connect(window, &QQuickWindow::afterAnimating, this, &Sight::look, Qt::UniqueConnection);
}

void Sight::look()
{
    if (!m_item.window() || m_item.width() <= 0)
        return;
    QQmlEngine *engine = qmlEngine(&m_item);
    const bool isLocked = engineObject<KeyboardFocus>(engine)->cover() != nullptr;          // the program
    const bool isHidden = isLocked || engineObject<Navigator>(engine)->isFilled() || !engineObject<Attendance>(engine)->isOnScreen();
    const QRectF part = isHidden ? QRectF() : visiblePart(m_item);
    m_isSeen = part.width() * part.height() > m_least * m_item.width() * m_item.height();
    emit looked();
}

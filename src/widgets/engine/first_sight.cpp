/*
 * After each frame's animations, checks whether the window is exposed and some part of the item is
 * visible; the first time both hold it emits come() and stops watching for good.
 */
#include "first_sight.h"

#include "visible_part.h"

#include <QQuickWindow>

void FirstSight::itemChange(ItemChange change, const ItemChangeData &data)
{
    QQuickItem::itemChange(change, data);
    if (change != ItemSceneChange || m_hasCome)
        return;
    disconnect(m_watching);
    if (data.window)
        m_watching = connect(data.window, &QQuickWindow::afterAnimating, this, &FirstSight::look);
}

void FirstSight::look()
{
    if (!window() || !window()->isExposed() || visiblePart(*this).isEmpty())
        return;
    disconnect(m_watching);
    m_hasCome = true;
    emit come();
}

#pragma once

#include <QList>
#include <QStringList>

class QAnimationDriver;
class QQuickItem;

// What Qt Quick tells of windows and items only in private headers.
namespace qt_quick {

QAnimationDriver *driverOfWindows();                        // null where they have none of their own
QList<QQuickItem *> childrenAsPainted(const QQuickItem &item);      // the lowest first
QStringList filesOf(const QQuickItem &item);                // of QML: its own, then those that it lies in

}

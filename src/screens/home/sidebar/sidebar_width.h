#pragma once

#include "utils/timer.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

class Preferences;

// How wide the sidebar is: between its bounds, or collapsed to one column of pictures. Device-wide.
class SidebarWidth : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(qreal value READ value NOTIFY changed)
    Q_PROPERTY(bool isCollapsed READ isCollapsed NOTIFY changed)

public:
    explicit SidebarWidth(Preferences &preferences);

    qreal value() const { return m_value; }
    bool isCollapsed() const { return m_value <= collapsed; }
    Q_INVOKABLE void drag(qreal from, qreal distance);      // from how wide it was when the drag began

signals:
    void changed();

private:
    static constexpr qreal collapsed = 72;

    Preferences &m_preferences;
    qreal m_value = 280;
    Timer m_saving;
};

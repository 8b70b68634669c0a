#include "screen_lock.h"

#include <QDBusConnection>

ScreenLock::ScreenLock()
{
    QDBusConnection bus = QDBusConnection::sessionBus();
    for (const char *desktop : {"freedesktop", "gnome", "cinnamon", "mate", "xfce"}) {
        bus.connect(QString(), QString(), QStringLiteral("org.%1.ScreenSaver").arg(QLatin1String(desktop)),
                    QStringLiteral("ActiveChanged"), this, SLOT(setUp(bool)));
    }
}

void ScreenLock::setUp(bool isUp)
{
    if (std::exchange(m_isUp, isUp) != isUp)
        emit changed();
}

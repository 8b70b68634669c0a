/*
 * Broadcasts the count as a launcher signal on the session bus; a count of 0 or less hides the
 * number.
 */
#include "app_badge.h"

#include <QDBusConnection>
#include <QDBusMessage>

void DesktopBadge::setCount(int count)
{
    auto update = QDBusMessage::createSignal("/org/kolta", "com.canonical.Unity.LauncherEntry", "Update");
    update << "application://kolta.desktop"
           << QVariantMap{{"count", qint64(count)}, {"count-visible", count > 0}};
    QDBusConnection::sessionBus().send(update);
}

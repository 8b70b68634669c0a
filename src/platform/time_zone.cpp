#include "time_zone.h"

#include <QFileInfo>

TimeZone::TimeZone(const QString &link) : m_link(link)
{
    if (qEnvironmentVariableIsSet("TZ"))
        return;
    read();
    m_watcher.addPath(QFileInfo(link).absolutePath());
    QObject::connect(&m_watcher, &QFileSystemWatcher::directoryChanged, [this] { read(); });
}

void TimeZone::read()
{
    const QString name = QFileInfo(m_link).symLinkTarget().section(QStringLiteral("/zoneinfo/"), 1);
    if (name == m_name)
        return;
    m_name = name;
    if (name.isEmpty())
        qunsetenv("TZ");
    else
        qputenv("TZ", name.toUtf8());
    if (onChange)
        onChange();
}

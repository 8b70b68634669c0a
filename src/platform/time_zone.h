#pragma once

#include <QFileSystemWatcher>

#include <functional>

// Tells the C library the machine's time zone by name. Without that it looks for a new one whenever a time is made
// local, which costs more than all the rest of it; this looks when the desktop changes it.
class TimeZone
{
public:
    explicit TimeZone(const QString &link = QStringLiteral("/etc/localtime"));

    std::function<void()> onChange;             // times are written otherwise from now on

private:
    void read();

    const QString m_link;
    QString m_name;                             // null: as the environment says
    QFileSystemWatcher m_watcher;
};

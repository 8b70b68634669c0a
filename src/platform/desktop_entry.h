#pragma once

#include <QString>

// Makes the program known to the desktop: its name, its picture, and that its own links are opened by it.
class DesktopEntry
{
public:
    // For this user, where it isn't installed for all of them. `folder` keeps what the entry refers to.
    static void install(const QString &folder);

    // The entry that starts `program`, aimed at the same service; "" = the usual one.
    static QByteArray content(const QString &program, const QString &picture, const QString &service);
};

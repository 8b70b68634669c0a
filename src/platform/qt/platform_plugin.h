#pragma once

#include <QString>

class QKeyEvent;
class QWindow;

// What Qt's plug-in for the desktop at hand offers only in private headers.
namespace platform_plugin {

// The input method makes something of the key, and hands that over itself.
bool composes(QKeyEvent &key);

// The X server's time as it is now; 0 elsewhere. Qt has only that of its last event.
quint32 x11Time();

// By which the desktop's portal knows it; empty where nobody tells.
QString portalName(QWindow &window);

}

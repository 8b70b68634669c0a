#pragma once

#include <QString>

#include <functional>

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

// Asks the desktop, in the window's name, for what lets another window come to the front on Wayland. Empty, and at once, where
// nobody gives such a thing; never, if the desktop doesn't answer or the window goes.
void requestActivationToken(QWindow &window, std::function<void(const QString &token)> use);

}

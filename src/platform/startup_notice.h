#pragma once

#include <QByteArray>

// What the desktop gives whoever is started. On Wayland a window comes to the front only for this, and the pointer looks busy until
// it is used: by the copy that runs, where there is one.
QByteArray startupId();
void useStartupId(const QByteArray &id);

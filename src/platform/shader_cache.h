#pragma once

#include <QString>

// The graphics driver and Qt keep compiled shaders in files. Where there is no room for the driver's, it takes the program
// with it: on a full disk both do without. Before the program has threads. `cacheHome` is the folder of all programs.
void keepShadersOnlyWithRoom(const QString &cacheHome);

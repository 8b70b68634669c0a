#pragma once

#include <QtGlobal>

qint64 residentMemory();                    // of this process, in bytes; 0 = not known
void giveBackMemory();                      // to the system, what the program has freed; others that want some wait meanwhile

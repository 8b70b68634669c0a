#pragma once

#include <QtGlobal>

qint64 residentMemory();                    // of this process, in bytes; 0 = not known

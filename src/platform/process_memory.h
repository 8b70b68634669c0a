#pragma once

#include <QtGlobal>

qint64 residentMemory();                    // of this process, in bytes; 0 = not known

// Pictures that are freed leave the process at once, and no holes behind. Before the program has threads.
void keepPicturesApart();

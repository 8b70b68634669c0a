#pragma once

#include <QtGlobal>

// Of this process, in bytes; 0 = not known.
qint64 residentMemory();
qint64 ownMemory();                         // without what it shares with others: programs' code, the desktop's pictures

// Pictures that are freed leave the process at once, and no holes behind. Before the program has threads.
void keepPicturesApart();

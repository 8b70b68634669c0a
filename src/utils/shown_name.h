#pragma once

#include <QString>

// Breaks a line, or turns the letters around it: with such a one in front, "gpj.exe" reads as "exe.jpg".
bool disguises(QChar character);

// What others call themselves, their groups or a place, as it may stand among the program's own words: in one line, without
// what would turn those, and no longer than anybody reads. Null when nothing of it can be seen.
QString shownName(const QString &name);

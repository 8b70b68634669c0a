#pragma once

#include <QString>

// A name that others gave to a file, fit for a folder of ours: without the way that may lead to it, and no longer than a
// disk takes. `otherwise` where nothing is left of it.
QString safeFileName(const QString &name, const QString &otherwise);

// What follows the last dot, in lower case; all of it without a dot.
QString fileFormat(const QString &name);

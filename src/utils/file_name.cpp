#include "file_name.h"

#include "shown_name.h"

namespace {

constexpr int mostBytes = 240;              // nearly every disk takes 255: a second file of the name gets a number, too
constexpr int longestEnding = 16;

// The ending stays: it says with what the file is opened.
QString shortened(const QString &name)
{
    qsizetype dot = name.lastIndexOf(u'.');
    if (dot < 0 || name.size() - dot > longestEnding)
        dot = name.size();
    const QString ending = name.mid(dot);
    QString start = name.left(std::min<qsizetype>(dot, mostBytes));       // no letter takes less than a byte
    while (!start.isEmpty() && (start + ending).toUtf8().size() > mostBytes)
        start.chop(start.size() > 1 && start.back().isLowSurrogate() ? 2 : 1);
    return start + ending;
}

} // namespace

QString safeFileName(const QString &name, const QString &otherwise)
{
    QString safe = name.mid(std::max(name.lastIndexOf(u'/'), name.lastIndexOf(u'\\')) + 1);
    safe.removeIf(disguises);
    safe = shortened(safe.trimmed());
    return safe.isEmpty() || safe == u"." || safe == u".." ? otherwise : safe;
}

QString fileFormat(const QString &name)
{
    return name.mid(name.lastIndexOf(u'.') + 1).toLower();
}

/*
 * Compares a path with a pattern, segment by segment.
 */
#include "request.h"

namespace standin {

bool pathFits(const QString &path, const QString &pattern)
{
    const QStringList steps = path.split('/');
    const QStringList wanted = pattern.split('/');
    for (int i = 0; i < wanted.size(); ++i) {
        if (wanted[i] == u"**")
            return true;
        if (i >= steps.size() || (wanted[i] != u"*" && wanted[i] != steps[i]))
            return false;
    }
    return steps.size() == wanted.size();
}

}

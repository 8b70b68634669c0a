#include "photo_mark.h"

QRectF changeOf(const PhotoMarks &marks, const PhotoMarks &earlier)
{
    QRectF change;
    const qsizetype shared = std::min(marks.size(), earlier.size());
    for (qsizetype i = 0; i < shared; ++i) {
        if (marks[i] != earlier[i])
            change |= marks[i]->changeFrom(*earlier[i]);
    }
    for (const PhotoMarkPtr &further : (marks.size() > shared ? marks : earlier).mid(shared))
        change |= further->area();
    return change;
}

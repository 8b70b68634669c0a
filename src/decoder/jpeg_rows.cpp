#include "jpeg_rows.h"

#include <QIODevice>
#include <QtEndian>

bool isInRows(QIODevice &jpeg)
{
    constexpr qsizetype headSize = 10;              // of a part: as far as the number of its colours
    int colors = 0;
    for (qint64 place = 2; jpeg.seek(place);) {
        const QByteArray part = jpeg.read(headSize);
        if (part.size() < headSize || part[0] != '\xFF')
            return false;
        const uchar kind = uchar(part[1]);
        if (kind == 0xDA)                           // the first pass over the picture
            return colors > 0 && uchar(part[4]) == colors;
        if (kind == 0xC0 || kind == 0xC1)
            colors = uchar(part[9]);
        place += kind == 0xFF ? 1 : 2 + qFromBigEndian<quint16>(part.constData() + 2);
    }
    return false;
}

#include "jpeg_parts.h"

#include <QByteArray>
#include <QIODevice>
#include <QtEndian>

namespace {

constexpr int s_mostPasses = 100;                   // over the whole picture
constexpr int s_mostParts = 1000;                   // for each the JPEG library may walk along all others
constexpr qint64 s_headSize = 10;                   // of a part: as far as the number of its colours

// A part begins with 0xFF and its kind. Between two of them lie pixels, which mark their rows in the same way, and what the JPEG library
// skips.
bool isKind(uchar byte)
{
    return byte >= 0xC0 && byte != 0xFF && (byte < 0xD0 || byte > 0xD7);
}

// The next one's head; none at the end.
QByteArray findPart(QIODevice &jpeg, qint64 &place)
{
    constexpr qint64 pieceSize = 16 << 10;
    while (jpeg.seek(place)) {
        const QByteArray piece = jpeg.read(pieceSize);
        for (qsizetype start = 0; (start = piece.indexOf('\xFF', start)) >= 0 && start + s_headSize <= piece.size(); ++start) {
            if (isKind(uchar(piece[start + 1]))) {
                place += start;
                return piece.mid(start, s_headSize);
            }
        }
        if (piece.size() < pieceSize)
            break;
        place += pieceSize - s_headSize + 1;        // one may lie across the border
    }
    return {};
}

} // namespace

JpegParts partsOf(QIODevice &jpeg)
{
    JpegParts parts;
    int count = 0, passes = 0, colors = 0;
    qint64 place = 2;
    for (QByteArray part; !parts.areTooMany && !(part = findPart(jpeg, place)).isEmpty(); place += 2 + qFromBigEndian<quint16>(part.constData() + 2)) {
        const uchar kind = uchar(part[1]);
        if (kind == 0xD9)                           // the end; what follows is something else
            break;
        if (kind == 0xC0 || kind == 0xC1)
            colors = uchar(part[9]);
        if (kind == 0xDA && ++passes == 1)
            parts.areRows = colors > 0 && uchar(part[4]) == colors;
        parts.areTooMany = ++count > s_mostParts || passes > s_mostPasses;
    }
    return parts;
}

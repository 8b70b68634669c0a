/*
 * Cuts the touched part of a picture into tiles on a fixed grid and makes them smaller by
 * averaging. The grid starts at the picture's corner, so a tile keeps its place whichever part is
 * asked for, and a newer one can replace it.
 */
#include "photo_tiles.h"

// The middle colour of each square of pixels. At the edges there may be less than a square left.
static QImage reduced(const QImage &picture, const QRect &part, int halvings)
{
    if (halvings == 0)
        return picture.copy(part);
    const int step = 1 << halvings;
    // Rounded up, so that a remainder gets a pixel too: 10 pixels in steps of 4 make 3, the last
    // from only 2.
    QImage small((part.width() + step - 1) / step, (part.height() + step - 1) / step, picture.format());
    for (int y = 0; y < small.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(small.scanLine(y));
        const int top = part.top() + y * step, bottom = std::min(top + step, part.bottom() + 1);
        for (int x = 0; x < small.width(); ++x) {
            const int left = part.left() + x * step, right = std::min(left + step, part.right() + 1);
            const int count = (right - left) * (bottom - top);
            // Half the count first, to round to the nearest.
            int red = count / 2, green = count / 2, blue = count / 2;
            for (int row = top; row < bottom; ++row) {
                const auto *from = reinterpret_cast<const QRgb *>(picture.constScanLine(row));
                for (int column = left; column < right; ++column) {
                    red += qRed(from[column]);
                    green += qGreen(from[column]);
                    blue += qBlue(from[column]);
                }
            }
            line[x] = qRgb(red / count, green / count, blue / count);
        }
    }
    return small;
}

QList<PhotoTile> tilesOf(const QImage &picture, const QRect &part, int halvings)
{
    QList<PhotoTile> tiles;
    // A full tile has 256 pixels a side after the halvings, besides its rim. With 2 halvings it
    // covers 1024 of the picture.
    const int step = 1 << halvings, side = 256 << halvings;
    // Wider by one step, because a changed pixel can also lie in the rim of the next tile, which
    // then has to be made anew.
    const QRect touched = part.adjusted(-step, -step, step, step) & picture.rect();
    if (part.isEmpty() || touched.isEmpty())
        return tiles;
    for (int top = touched.top() / side * side; top <= touched.bottom(); top += side) {
        for (int left = touched.left() / side * side; left <= touched.right(); left += side) {
            const QRect place = QRect(left, top, side, side) & picture.rect();
            // The rim is one reduced pixel wide and is missing at the picture's edges. It begins
            // on a multiple of the step, so neighbouring tiles average the same squares.
            const QRect withRim = place.adjusted(-step, -step, step, step) & picture.rect();
            // Begins at 1 where there is a rim and at 0 where there is none. At the far edges its
            // size can be a fraction.
            const QRectF shown(QPointF(place.topLeft() - withRim.topLeft()) / step, QSizeF(place.size()) / step);
            tiles.append({place, reduced(picture, withRim, halvings), shown});
        }
    }
    return tiles;
}

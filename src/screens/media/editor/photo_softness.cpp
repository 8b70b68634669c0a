/*
 * Blurs, sharpens and coarsens pictures. The blur is built from spread(), which averages along the
 * rows and writes them as columns, so that a second call averages the other direction and turns
 * the picture upright again. softened() repeats that pair, while sharpened() uses one pair to
 * learn how a pixel differs from its surroundings. The rows are shared out among threads by
 * forRows().
 */
#include "photo_softness.h"

#include "picture_rows.h"

#include <cmath>

// One pass over the rows of pixels, which answers them as columns.
static QImage spread(const QImage &picture, int reach)
{
    const int width = picture.width(), height = picture.height(), count = 2 * reach + 1;
    QImage turned(height, width, picture.format());
    auto *const target = reinterpret_cast<QRgb *>(turned.bits());
    const qsizetype targetLine = turned.bytesPerLine() / qsizetype(sizeof(QRgb));
    // Multiplying by this and shifting replaces a division for each channel. It is rounded up so
    // that exact multiples don't fall one short: for 3 pixels it is 5592406, and a sum of 30 gives
    // 10.
    const quint64 share = ((1 << 24) + count - 1) / count;
    forRows(height, [&](int first, int end) {
        for (int y = first; y < end; ++y) {
            const auto *line = reinterpret_cast<const QRgb *>(picture.constScanLine(y));
            const auto at = [&](int x) { return line[std::clamp(x, 0, width - 1)]; };
            // Starting at half the count rounds to the nearest value.
            uint red = count / 2, green = count / 2, blue = count / 2;
            for (int x = -reach; x <= reach; ++x) {
                red += qRed(at(x));
                green += qGreen(at(x));
                blue += qBlue(at(x));
            }
            for (int x = 0; x < width; ++x) {
                const auto middle = [share](uint sum) { return int(sum * share >> 24); };
                // Each thread has its own rows, which are columns here, so no two write the same
                // pixel. qRgb() makes the result opaque.
                target[x * targetLine + y] = qRgb(middle(red), middle(green), middle(blue));
                // The window slides on by one pixel, so the cost doesn't grow with the reach. A
                // negative difference wraps around in the unsigned sum and still comes out right.
                const QRgb next = at(x + reach + 1), last = at(x - reach);
                red += qRed(next) - qRed(last);
                green += qGreen(next) - qGreen(last);
                blue += qBlue(next) - qBlue(last);
            }
        }
    });
    return turned;
}

QImage softened(const QImage &picture, qreal deviation)
{
    constexpr int passes = 3;                   // come close to the bell curve
    // A box of w pixels has the variance (w * w - 1) / 12, and those of the passes add up. A
    // deviation of 2 gives w = 4.12 and a reach of 2; below about 0.87 the reach is 0 and the
    // picture stays as it is.
    const int reach = qRound((std::sqrt(12 * deviation * deviation / passes + 1) - 1) / 2);
    if (reach < 1 || picture.isNull())
        return picture;
    QImage soft = picture;
    for (int pass = 0; pass < passes; ++pass)
        soft = spread(spread(soft, reach), reach);
    return soft;
}

QImage sharpened(const QImage &picture, qreal amount)
{
    const QImage soft = spread(spread(picture, 1), 1);
    const int strength = qRound(amount * 1.5 * 256);
    QImage sharp = picture;
    // Taken before the threads start: bits() detaches the copy from the picture, which must stay
    // unchanged.
    uchar *const pixels = sharp.bits();
    const qsizetype lineLength = sharp.bytesPerLine();
    forRows(picture.height(), [&](int first, int end) {
        for (int y = first; y < end; ++y) {
            auto *line = reinterpret_cast<QRgb *>(pixels + y * lineLength);
            const auto *around = reinterpret_cast<const QRgb *>(soft.constScanLine(y));
            // With a strength of 384, a 100 amid 90 becomes 115. A 250 amid 200 would become 325
            // and is held at 255.
            const auto channel = [strength](int own, int other) { return std::clamp(own + (own - other) * strength / 256, 0, 255); };
            for (int x = 0; x < picture.width(); ++x)
                line[x] = qRgb(channel(qRed(line[x]), qRed(around[x])), channel(qGreen(line[x]), qGreen(around[x])),
                               channel(qBlue(line[x]), qBlue(around[x])));
        }
    });
    return sharp;
}

QImage inCells(const QImage &picture, int side)
{
    // Rounded to the nearest count, at least one: 94 pixels in cells of 10 make 9 cells, each a
    // little wider than asked. The side must not be 0.
    const auto cells = [side](int length) { return std::max(1, (length + side / 2) / side); };
    return picture.scaled(cells(picture.width()), cells(picture.height()), Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
        .scaled(picture.size(), Qt::IgnoreAspectRatio, Qt::FastTransformation);
}

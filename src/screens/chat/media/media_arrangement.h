#pragma once

#include <QList>
#include <QRectF>

#include <functional>

// Where the pictures and videos of a message lie, in a block of the given width.
struct MediaArrangement
{
    QList<QRectF> places;                   // of the tiles from the first; those beyond aren't shown
    int hiddenCount = 0;                    // how many those are
    QSizeF size{0, 0};

    using HeightAt = std::function<qreal(int tile, qreal width)>;

    static MediaArrangement stack(int count, qreal width, const HeightAt &height);
    static MediaArrangement collage(int count, qreal width, const HeightAt &height);
};

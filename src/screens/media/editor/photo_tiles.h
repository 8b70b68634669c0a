#pragma once

#include <QImage>

// A square piece of a large picture, with a rim of its neighbours' pixels, which the screen mixes into its own.
struct PhotoTile
{
    QRect place;                                // in the large picture
    QImage pixels;
    QRectF part;                                // of these pixels that fills the place
};

// Those that hold anything of `part`. `halvings`: how often the picture is made half as large before: a screen that shows
// it small needs no more.
QList<PhotoTile> tilesOf(const QImage &picture, const QRect &part, int halvings);

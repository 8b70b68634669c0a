#pragma once

#include "photo_edit.h"
#include "photo_tiles.h"

#include <QMutex>

#include <optional>

// What has changed of a photo on the screen.
struct PaintedPhoto
{
    PhotoFrame frame;
    QSize size;                                 // of the picture, whose tiles these are
    bool isWhole = false;                       // these are all; older ones are void
    QList<PhotoTile> tiles;
};

// Opens a photo and paints it as it was edited. What the screen shows and what is saved are the same pixels: there is no
// second way to either. For worker threads; one call at a time is served.
class PhotoPainter
{
public:
    PhotoPainter(const QString &path, QSize bounds) : m_path(path), m_bounds(bounds) {}

    QSize open();                               // empty: it can't be shown
    // What is different since the last call. `halvings`: see tilesOf.
    PaintedPhoto paint(const PhotoEdit &edit, int halvings);
    QByteArray jpeg(const PhotoEdit &edit, int quality);        // throws when it can't be made
    QList<QImage> filterSamples(const PhotoEdit &edit, int side);      // the middle of the photo, by filter

private:
    // What was made of the step before, and by which wish.
    template<typename Wish>
    struct Step
    {
        std::optional<Wish> wish;
        QImage picture;
    };
    struct Sheet                                // marks on what lies below them
    {
        QRect follow(const QImage &ground, QRect change, const PhotoMarks &marks, const QTransform &way);

        QImage picture;
        PhotoMarks marks;
    };
    struct Colors
    {
        ColorChange change;
        qreal sharpness = 0;
        bool operator==(const Colors &) const = default;
    };

    QRect follow(const PhotoEdit &edit);        // answers what is different in m_all
    bool paintGround(const PhotoEdit &edit);
    const QImage &ground() const { return m_soft.picture; }

    const QString m_path;
    const QSize m_bounds;
    QMutex m_mutex;
    QImage m_photo;
    Step<QRect> m_part;                         // each made of the one above
    Step<PhotoFrame> m_standing;
    Step<Colors> m_colored;
    Step<qreal> m_soft;
    Sheet m_lower;                              // with all marks but the last, which may still be on its way
    Sheet m_all;
    PhotoFrame m_paintedFrame;
    int m_paintedHalvings = -1;
};

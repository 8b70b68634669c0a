/*
 * Cuts a picture to the shape of its place and can round its corners.
 */
#include "rounded_picture.h"

#include <QPainter>

QImage covering(const QImage &picture, const QSize &place)
{
    // The largest area of the place's shape within the picture: for 400x300 and a square place it
    // is 300x300, from x = 50. At least one pixel remains, as whole numbers can round a thin side
    // down to 0.
    const QSize seen = place.scaled(picture.size(), Qt::KeepAspectRatio).expandedTo({1, 1});
    const QPoint corner((picture.width() - seen.width()) / 2, (picture.height() - seen.height()) / 2);
    return picture.copy({corner, seen}).scaled(place, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage withRoundCorners(const QImage &picture, const QSize &wanted, qreal roundness)
{
    const QSize size = wanted.isEmpty() ? picture.size() : wanted;
    QImage rounded(size, QImage::Format_ARGB32_Premultiplied);
    rounded.fill(Qt::transparent);
    QPainter painter(&rounded);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    // The brush is as large as the rectangle and starts at the same corner, so the picture isn't
    // repeated.
    painter.setBrush(covering(picture, size));
    // Relative radii are percentages of half the side: at 0.5, a 200x100 picture gets corners 50
    // wide and 25 high.
    painter.drawRoundedRect(rounded.rect(), 100 * roundness, 100 * roundness, Qt::RelativeSize);
    return rounded;
}

#pragma once

#include <QPainter>

// The whole picture in the middle of such a place, with nothing around it.
inline QImage fitted(const QImage &picture, QSize place)
{
    const QImage scaled = picture.scaled(place, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    if (scaled.size() == place)
        return scaled.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    QImage whole(place, QImage::Format_ARGB32_Premultiplied);
    whole.fill(Qt::transparent);
    QPainter(&whole).drawImage((place.width() - scaled.width()) / 2, (place.height() - scaled.height()) / 2, scaled);
    return whole;
}

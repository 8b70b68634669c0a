#pragma once

#include "models/live_location.h"

#include <QPointF>
#include <QSizeF>
#include <QUrl>

// Addresses at the outside services for maps.
namespace MapKit {

struct View
{
    GeoPoint centre;
    QSizeF size;                                            // of the place that the picture fills
    std::optional<GeoPoint> marker;
    QList<TrackPoint> track;
    int zoom = 15;

    QSize pixels() const;                                   // of the picture that comes
    GeoPoint placeAt(QPointF fromCentre) const;             // in pixels of that picture
};

QString staticMapUrl(const View &view);
QUrl routeUri(const GeoPoint &to);

} // namespace MapKit

/*
 * Builds addresses for a still picture of a map and for a route page, and works out which place a
 * pixel of the picture shows. Nothing is fetched here.
 */
#include "map_kit.h"

#include "config/api_config.h"

#include <QLocale>
#include <QtMath>

using namespace Qt::StringLiterals;

namespace {

QString exactly(double degrees)
{
    // Writes the fewest digits that still give the same double, without an exponent; a whole
    // number gets a fraction, so 37 becomes "37.0".
    const QString text = QString::number(degrees, 'f', QLocale::FloatingPointShortest);
    return text.contains(u'.') ? text : text + ".0"_L1;
}

QString eastThenNorth(const GeoPoint &place)
{
    return exactly(place.lng) + u',' + exactly(place.lat);
}

// At most about a hundred of its points: addresses can't be endless.
QString lineOf(const QList<TrackPoint> &track)
{
    const auto written = [](const TrackPoint &point) {
        return QString::number(point.place.lng, 'f', 5) + u',' + QString::number(point.place.lat, 'f', 5);
    };
    // Rounds up, so 250 points give a step of 3 and 84 points. The lower bound of 1 keeps the loop
    // moving.
    const qsizetype step = std::clamp<qsizetype>((track.size() + 99) / 100, 1, 1000);
    QStringList points;
    for (qsizetype i = 0; i < track.size(); i += step)
        points.append(written(track[i]));
    // The steps may miss the end of the track, so it is added unless it is written already. The
    // track must not be empty.
    if (const QString last = written(track.last()); last != points.last())
        points.append(last);
    return "&pl=c:32d74bcc,w:4,"_L1 + points.join(u',');
}

} // namespace

QSize MapKit::View::pixels() const
{
    // Each side is doubled and limited on its own: 200 by 300 gives 400 by 450.
    return {std::clamp(qRound(size.width() * 2), 50, 650), std::clamp(qRound(size.height() * 2), 50, 450)};
}

GeoPoint MapKit::View::placeAt(QPointF fromCentre) const
{
    // In Web Mercator the world is 256 * 2^zoom pixels wide. Pixels count downwards, so y is
    // subtracted from the north; remainder() brings a longitude of 181 back to -179.
    const double radiansAPixel = 2 * M_PI / std::ldexp(256.0, zoom);
    const double north = std::asinh(std::tan(qDegreesToRadians(centre.lat))) - fromCentre.y() * radiansAPixel;
    return {qRadiansToDegrees(std::atan(std::sinh(north))), std::remainder(centre.lng + qRadiansToDegrees(fromCentre.x() * radiansAPixel), 360)};
}

QString MapKit::staticMapUrl(const View &view)
{
    QString address = ApiConfig::current().staticMapUrl + "/1.x/?ll="_L1 + eastThenNorth(view.centre)
        + u"&z=%1&l=map&size=%2,%3"_s.arg(view.zoom).arg(view.pixels().width()).arg(view.pixels().height());
    if (view.marker)
        address += "&pt="_L1 + eastThenNorth(*view.marker) + ",pm2blm"_L1;
    // A line needs two points, and lineOf relies on getting at least one.
    if (view.track.size() >= 2)
        address += lineOf(view.track);
    return address;
}

QUrl MapKit::routeUri(const GeoPoint &to)
{
    // Latitude comes first here, the other way round than in the picture's address.
    return QUrl(ApiConfig::current().mapsPageUrl + "/maps/?rtext=~"_L1 + exactly(to.lat) + u',' + exactly(to.lng) + "&rtt=auto"_L1);
}

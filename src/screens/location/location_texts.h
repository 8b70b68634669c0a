#pragma once

#include "models/live_location.h"

// What is said of shared places.
namespace location_text {

QString formatDistance(double metres);
QString radiusLabel(int metres);

enum class Longest { hours, days };
QString ago(const std::optional<QDateTime> &time, Longest unit);

struct Remaining
{
    QString text;
    double share = 0;                                       // of a ring
};
Remaining remaining(const std::optional<QDateTime> &expiry);

QString onTheWay(const GeoPoint &from, const GeoTarget &to);
QString warning(const std::optional<Checkpoint> &checkpoint, const QString &whileAhead);     // %1: the radius

} // namespace location_text

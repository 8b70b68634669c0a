#pragma once

#include "models/live_location.h"

#include <QCoroTask>

#include <memory>

class HttpClient;

struct GeoHit
{
    QString title;
    QString subtitle;
    GeoPoint place;

    bool operator==(const GeoHit &) const = default;
};

// Places by their name, from the outside geocoder.
class GeoSearch
{
public:
    static constexpr int leastLetters = 2;

    GeoSearch();
    ~GeoSearch();

    QCoro::Task<QList<GeoHit>> search(QString text, GeoPoint near);         // best first; none after any failure
    static QList<GeoHit> parse(const QByteArray &answer);

private:
    std::unique_ptr<HttpClient> m_http;                     // from the first search on
};

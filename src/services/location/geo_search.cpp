/*
 * Asks the geocoder for places that match a text near a point and turns its GeoJSON answer into
 * hits with a title, a subtitle and a position. search checks the text, sends the request and
 * passes the body of a 200 to parse, which reads each feature by hitOf and drops repeated lines. A
 * failure gives an empty list, so callers can't tell it from a search that found nothing.
 */
#include "geo_search.h"

#include "config/api_config.h"
#include "services/transport/http_client.h"
#include "utils/debug_log_service.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {

// Numbers are accepted as well, so a house number sent as 12 reads like "12"; other kinds of value
// count as absent.
std::optional<QString> textOf(const QJsonValue &value)
{
    if (value.isString())
        return value.toString();
    return value.isDouble() ? std::optional(value.toVariant().toString()) : std::nullopt;
}

std::optional<GeoHit> hitOf(const QJsonValue &feature)
{
    const QJsonValue about = feature["properties"_L1];
    const QJsonArray coordinates = feature["geometry"_L1]["coordinates"_L1].toArray();
    // at() beyond the end gives an undefined value, so a missing or short list of coordinates is
    // turned away here too.
    if (!about.isObject() || !coordinates.at(0).isDouble() || !coordinates.at(1).isDouble())
        return std::nullopt;
    const auto name = textOf(about["name"_L1]), street = textOf(about["street"_L1]), house = textOf(about["housenumber"_L1]);
    // The house number counts only together with a street.
    const QString address = street.value_or(QString()) + (street && house ? u' ' + *house : QString());

    // GeoJSON puts the longitude first, while the place is filled latitude first, hence the
    // swapped indexes.
    GeoHit hit{.title = name.value_or(QString()), .place = {coordinates[1].toDouble(), coordinates[0].toDouble()}};
    if (hit.title.isEmpty())
        hit.title = address.trimmed();
    if (hit.title.isEmpty())
        return std::nullopt;
    QStringList around;
    if (name && street)
        around.append(address);
    for (const QLatin1StringView key : {"city"_L1, "state"_L1, "country"_L1}) {
        // A city or state that repeats the title is left out, but the country stays: title, city
        // and state "Berlin" with country "Germany" give the subtitle "Germany".
        if (const auto part = textOf(about[key]); part && (*part != hit.title || key == "country"_L1))
            around.append(*part);
    }
    hit.subtitle = around.join(", "_L1);
    return hit;
}

} // namespace

// Both are defined here because the unique_ptr needs the complete HttpClient, which the header
// only declares.
GeoSearch::GeoSearch() = default;
GeoSearch::~GeoSearch() = default;

QCoro::Task<QList<GeoHit>> GeoSearch::search(QString text, GeoPoint near)
{
    text = text.trimmed();
    const ApiConfig &config = ApiConfig::current();
    if (text.size() < leastLetters || config.geocoderUrl.isEmpty())
        co_return {};
    // The text is percent-encoded so that an "&" in it can't start another parameter. arg() works
    // on the last literal alone, out of reach of the percent signs in the text.
    const HttpRequest request{
        .verb = "GET",
        .url = QUrl(config.geocoderUrl + "/api/?q="_L1 + QString::fromLatin1(QUrl::toPercentEncoding(text))
                    + u"&limit=8&lat=%1&lon=%2"_s.arg(near.lat, 0, 'f', 4).arg(near.lng, 0, 'f', 4)),
        .headers = {{"User-Agent", config.geocoderUserAgent.toUtf8()}},
        .limit = 8s,
    };
    if (!m_http)
        m_http = std::make_unique<HttpClient>();
    try {
        const HttpAnswer answer = co_await m_http->send(request);
        if (answer.status == 200)
            co_return parse(answer.body);
    } catch (const std::exception &) {
        DebugLogService::general(u"place search: no answer"_s);             // the failure names the address, and so the place
    }
    co_return {};
}

QList<GeoHit> GeoSearch::parse(const QByteArray &answer)
{
    QList<GeoHit> hits;
    QSet<QString> lines;
    for (const QJsonValue &feature : json::parseObject(answer).value("features"_L1).toArray()) {
        const auto hit = hitOf(feature);
        if (!hit)
            continue;
        const QString line = hit->subtitle.isEmpty() ? hit->title : hit->title + ", "_L1 + hit->subtitle;
        // Hits that would read the same are shown once; the first stays, which keeps the order of
        // the answer.
        if (!lines.contains(line))
            hits.append(*hit);
        lines.insert(line);
    }
    return hits;
}

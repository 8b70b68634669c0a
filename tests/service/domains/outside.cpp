/*
 * Answers requests for an update feed, the terms, a map picture and a place search. The feed is an
 * empty object until offerUpdate() sets the version, the signature and the installer file that its
 * url names; the map and the search are made from the query alone and keep no state.
 */
#include "outside.h"

#include "files.h"
#include "service/samples/picture.h"

namespace standin {

Outside::Outside(World &world)
    : m_world(world)
{
    Router &router = world.router;
    router.addRoot("GET", "/versions.json", [this](const Call &) {
        if (m_version.isEmpty())
            return QJsonObject();
        QJsonObject newest{{"version", m_version}, {"url", m_world.address("/media/setup.exe")}};
        if (!m_signature.isEmpty())
            newest["signature"] = m_signature;
        return QJsonObject{{"windows", newest}, {"linux", newest}, {"macos", newest}};
    });
    router.addRoot("GET", "/terms", [](const Call &) -> Answer {
        return {200, "<!doctype html><meta charset=utf-8><title>Условия</title><h1>Условия использования</h1>",
                "text/html; charset=utf-8"};
    });
    router.addRoot("GET", "/1.x/", [](const Call &call) -> Answer {
        const QStringList size = call.query("size").split(',');
        // A side outside its range is pulled in: "1000,20" gives 650 by 50, and a missing size 50
        // by 50.
        const int width = qBound(50, size.value(0).toInt(), 650), height = qBound(50, size.value(1).toInt(), 450);
        const QStringList middle = call.query("ll").split(','), marked = call.query("pt").split(',');
        // The second number of ll and of pt is passed first, so "37.6,55.7" goes on as 55.7, 37.6.
        // With fewer than two parts in pt there is no pin.
        const auto pin = marked.size() < 2 ? std::nullopt : std::optional(std::array{marked[1].toDouble(), marked[0].toDouble()});
        return {200, streetMap(middle.value(1).toDouble(), middle.value(0).toDouble(), width, height, pin), "image/png"};
    });
    router.addOpen("GET", "/", [](const Call &call) {           // the geocoder, whose path is "/api/"
        const double latitude = call.query("lat").toDouble(), longitude = call.query("lon").toDouble();
        QJsonArray places;
        for (int i = 1; i <= 3; ++i) {
            const QJsonObject place{{"name", call.query("q")}, {"street", "Садовая улица"}, {"housenumber", QString::number(i * 7)},
                                    {"city", "Москва"}, {"country", "Россия"}};
            // Longitude comes first: a search near latitude 55, longitude 37 puts the first place
            // at 37.01, 55.005.
            places << QJsonObject{{"properties", place},
                {"geometry", QJsonObject{{"coordinates", QJsonArray{longitude + i * 0.01, latitude + i * 0.005}}}}};
        }
        return QJsonObject{{"features", places}};
    });
}

void Outside::offerUpdate(const QString &version, const QByteArray &installer, const QByteArray &signature)
{
    m_version = version;
    // An empty signature stays empty here, and the feed then leaves the field out.
    m_signature = QString::fromLatin1(signature.toBase64());
    m_world.files->put("/media/setup.exe", installer, "application/octet-stream");
}

}

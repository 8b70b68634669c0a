/*
 * Sends the requests about live locations through ApiService, nearly all of them under the path of
 * the message that shares one. The destination and the checkpoint each have a path below it, where
 * a put sets them and a remove clears them. No state is kept, so the caller has to hold on to the
 * message's id.
 */
#include "location_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"

namespace {

// Message 5 and "/extend" give "/location/live/5/extend"; the bare path takes new points and, by a
// remove, ends the sharing.
QString livePath(qint64 messageId, const QString &rest = {})
{
    return QStringLiteral("/location/live/%1").arg(messageId) + rest;
}

QJsonObject placeBody(const QString &title, double latitude, double longitude)
{
    return {{"lat", latitude}, {"lng", longitude}, {"title", title}};
}

} // namespace

QCoro::Task<QList<QJsonObject>> LocationService::liveLocations(qint64 chatId)
{
    // The one call that goes by the chat, since it lists what is shared there.
    return objectsOf(m_api.get(QStringLiteral("/chats/%1/location/live").arg(chatId)));
}

QCoro::Task<QJsonObject> LocationService::pushLivePoints(qint64 messageId, QJsonArray points)
{
    return objectOf(m_api.post(livePath(messageId), QJsonObject{{"points", points}}));
}

QCoro::Task<QJsonObject> LocationService::extendLiveLocation(qint64 messageId, int seconds)
{
    return objectOf(m_api.post(livePath(messageId, "/extend"), QJsonObject{{"duration_sec", seconds}}));
}

QCoro::Task<> LocationService::stopLiveLocation(qint64 messageId)
{
    return doneWith(m_api.remove(livePath(messageId)));
}

QCoro::Task<QJsonObject> LocationService::setLiveDestination(qint64 messageId, QString title, double latitude,
                                                             double longitude)
{
    return objectOf(m_api.put(livePath(messageId, "/destination"), placeBody(title, latitude, longitude)));
}

QCoro::Task<> LocationService::clearLiveDestination(qint64 messageId)
{
    return doneWith(m_api.remove(livePath(messageId, "/destination")));
}

QCoro::Task<QJsonObject> LocationService::setLiveCheckpoint(qint64 messageId, int radius, QString title,
                                                            double latitude, double longitude)
{
    // The body is that of a destination with the radius added, so a change to placeBody alters
    // both requests.
    QJsonObject body = placeBody(title, latitude, longitude);
    body.insert("radius_m", radius);
    return objectOf(m_api.put(livePath(messageId, "/checkpoint"), body));
}

QCoro::Task<> LocationService::clearLiveCheckpoint(qint64 messageId)
{
    return doneWith(m_api.remove(livePath(messageId, "/checkpoint")));
}

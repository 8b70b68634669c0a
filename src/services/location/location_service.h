#pragma once

#include <QCoroTask>
#include <QJsonArray>
#include <QJsonObject>

class ApiService;

// The REST calls of live locations, most of them by the id of the message that shares one. They throw what ApiService
// throws, and JsonError for an answer that is not what it should be.
class LocationService
{
public:
    explicit LocationService(ApiService &api) : m_api(api) {}

    QCoro::Task<QList<QJsonObject>> liveLocations(qint64 chatId);
    QCoro::Task<QJsonObject> pushLivePoints(qint64 messageId, QJsonArray points);
    QCoro::Task<QJsonObject> extendLiveLocation(qint64 messageId, int seconds);         // 0 = until it is stopped
    QCoro::Task<> stopLiveLocation(qint64 messageId);
    QCoro::Task<QJsonObject> setLiveDestination(qint64 messageId, QString title, double latitude, double longitude);
    QCoro::Task<> clearLiveDestination(qint64 messageId);
    QCoro::Task<QJsonObject> setLiveCheckpoint(qint64 messageId, int radius, QString title, double latitude,
                                               double longitude);
    QCoro::Task<> clearLiveCheckpoint(qint64 messageId);

private:
    ApiService &m_api;
};

#pragma once

#include "models/news_channel.h"

#include <QCoroTask>

class ApiService;

// The REST calls of news channels.
class NewsService
{
public:
    explicit NewsService(ApiService &api) : m_api(api) {}

    QCoro::Task<QList<NewsChannel>> searchChannels(QString query);      // none after any failure
    QCoro::Task<> subscribe(qint64 channelId);                          // these throw what ApiService throws
    QCoro::Task<> mute(qint64 channelId, bool isMuted);

private:
    ApiService &m_api;
};

#pragma once

#include "models/news_channel.h"

#include <QCoroTask>

class ApiService;

// The REST calls of news channels. Lists are empty after any failure; what changes something throws what ApiService
// throws.
class NewsService
{
public:
    explicit NewsService(ApiService &api) : m_api(api) {}

    QCoro::Task<QList<NewsChannel>> getAllChannels();
    QCoro::Task<QList<NewsChannel>> searchChannels(QString query);
    QCoro::Task<QList<NewsPost>> getChannelPosts(qint64 channelId, int page);       // counted from 1; the newest first
    QCoro::Task<> subscribe(qint64 channelId, bool isSubscribed);
    QCoro::Task<> mute(qint64 channelId, bool isMuted);

    // Sets the user's reaction or takes it back. Answers the post's reactions; absent when they couldn't be read, though
    // the change was made.
    QCoro::Task<std::optional<QList<PostReaction>>> toggleReaction(qint64 postId, QString emoji);

private:
    QCoro::Task<QList<NewsChannel>> channelsAt(QString path);

    ApiService &m_api;
};

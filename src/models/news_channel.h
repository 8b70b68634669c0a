#pragma once

#include "news_post.h"

// A read-only feed of the service.
struct NewsChannel
{
    qint64 id = 0;
    QString name;
    QString handle;
    QString description;
    QString avatarUrl;                      // an address; null without one
    bool isSubscribed = false;
    bool isMuted = false;
    std::optional<qint64> chatId = {};      // of the channel's chat

    static NewsChannel fromJson(const QJsonObject &json);      // throws JsonError

    // The channel behind a chat; null when it isn't among them. Only an old service doesn't say which one that is: then it
    // is the one of the same name.
    static const NewsChannel *ofChat(const QList<NewsChannel> &channels, qint64 chatId, const QString &name);
};

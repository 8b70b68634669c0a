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
};

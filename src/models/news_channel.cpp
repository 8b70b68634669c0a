#include "news_channel.h"

#include "utils/json.h"
#include "utils/shown_name.h"

using namespace Qt::Literals::StringLiterals;

NewsChannel NewsChannel::fromJson(const QJsonObject &json)
{
    const QJsonValue newest = json::firstOf(json, {"last_post", "latest_post"});
    if (newest.isObject())
        NewsPost::fromJson(newest.toObject());              // a channel with a damaged post is a damaged channel
    else if (!newest.isNull() && !newest.isUndefined())
        throw JsonError(u"The newest post is no record"_s);
    return {
        .id = json::requiredStrictInt(json, "id"),
        .name = shownName(json::textAt(json, "name")),
        .handle = json::textAt(json, json::has(json, "telegram_handle") ? "telegram_handle" : "handle"),
        .description = json::textAt(json, "description"),
        .avatarUrl = json::textAt(json, json::has(json, "avatar_url") ? "avatar_url" : "avatar"),
        .isSubscribed = json::isTrue(json["is_subscribed"_L1]),
        .isMuted = json::isTrue(json["is_muted"_L1]),
        .chatId = json::intAt(json, "chat_id"),
    };
}

const NewsChannel *NewsChannel::ofChat(const QList<NewsChannel> &channels, qint64 chatId, const QString &name)
{
    const NewsChannel *namesake = nullptr;
    for (const NewsChannel &channel : channels) {
        if (channel.chatId == chatId)
            return &channel;
        if (!namesake && !channel.chatId && channel.name == name)
            namesake = &channel;
    }
    return namesake;
}

#include "news_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"

#include <QDebug>
#include <QUrl>

namespace {

QString channelPath(qint64 channelId, const QString &rest)
{
    return QStringLiteral("/news/channels/%1/").arg(channelId) + rest;
}

} // namespace

QCoro::Task<QList<NewsChannel>> NewsService::channelsAt(QString path)
{
    const QJsonValue answer = co_await m_api.get(path);
    co_return json::allRecords<NewsChannel>(json::listIn(answer, {"data"}).value_or(QJsonArray()));
}

QCoro::Task<QList<NewsChannel>> NewsService::getAllChannels()
{
    try {
        const QList<NewsChannel> channels = co_await channelsAt("/news/channels?limit=500");
        co_return channels;
    } catch (const std::exception &failure) {
        qWarning("[News] getAllChannels /news/channels failed: %s, trying search fallback", failure.what());
    }
    try {
        const QList<NewsChannel> channels = co_await channelsAt("/news/channels/search?q=&limit=500");
        co_return channels;
    } catch (const std::exception &) {                      // there are none, then
    }
    co_return {};
}

QCoro::Task<QList<NewsChannel>> NewsService::searchChannels(QString query)
{
    try {
        const QList<NewsChannel> channels = co_await channelsAt("/news/channels/search?q=" + QString::fromLatin1(QUrl::toPercentEncoding(query)));
        co_return channels;
    } catch (const std::exception &failure) {
        qWarning("[News] searchChannels error: %s", failure.what());
    }
    co_return {};
}

QCoro::Task<QList<NewsPost>> NewsService::getChannelPosts(qint64 channelId, int page)
{
    try {
        const QJsonValue answer = co_await m_api.get(channelPath(channelId, QStringLiteral("posts?page=%1").arg(page)));
        co_return json::allRecords<NewsPost>(json::listIn(answer, {"data", "posts", "items"}).value_or(QJsonArray()));
    } catch (const std::exception &failure) {
        qWarning("[News] getChannelPosts ERROR: %s", failure.what());
    }
    co_return {};
}

QCoro::Task<> NewsService::subscribe(qint64 channelId, bool isSubscribed)
{
    const QString path = channelPath(channelId, "subscribe");
    return doneWith(isSubscribed ? m_api.post(path) : m_api.remove(path));
}

QCoro::Task<> NewsService::mute(qint64 channelId, bool isMuted)
{
    return doneWith(m_api.put(channelPath(channelId, "mute"), QJsonObject{{"muted", isMuted}}));
}

QCoro::Task<std::optional<QList<PostReaction>>> NewsService::toggleReaction(qint64 postId, QString emoji)
{
    const QString path = QStringLiteral("/news/posts/%1/reactions").arg(postId);
    const QJsonObject body{{"emoji", emoji}};
    co_await m_api.post(path, body);
    try {
        const QJsonValue answer = co_await m_api.get(path);
        if (answer.isArray())
            co_return json::allRecords<PostReaction>(answer);
    } catch (const std::exception &failure) {
        qWarning("[News] the reactions of post %lld can't be read: %s", static_cast<long long>(postId), failure.what());
    }
    co_return std::nullopt;
}

#include "news_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"

#include <QDebug>
#include <QUrl>

QCoro::Task<QList<NewsChannel>> NewsService::searchChannels(QString query)
{
    try {
        const QString path = "/news/channels/search?q=" + QString::fromLatin1(QUrl::toPercentEncoding(query));
        const QJsonValue answer = co_await m_api.get(path);
        co_return json::records<NewsChannel>(listInAnswer(answer));
    } catch (const std::exception &failure) {
        qWarning("[News] searchChannels error: %s", failure.what());
    }
    co_return {};
}

QCoro::Task<> NewsService::subscribe(qint64 channelId)
{
    return doneWith(m_api.post(QStringLiteral("/news/channels/%1/subscribe").arg(channelId)));
}

QCoro::Task<> NewsService::mute(qint64 channelId, bool isMuted)
{
    return doneWith(m_api.put(QStringLiteral("/news/channels/%1/mute").arg(channelId), QJsonObject{{"muted", isMuted}}));
}

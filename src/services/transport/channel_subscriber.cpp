/*
 * Gets a signature for each channel over REST and then subscribes to it through m_send. Up to four
 * workers take channels from m_waiting; m_held has the channels still wanted, m_failed those worth
 * another try, and m_opening those that onDone waits for. Each worker carries the turn of its
 * connection and stops once close() has ended it.
 */
#include "channel_subscriber.h"

#include "refusal.h"
#include "utils/debug_log_service.h"

namespace {

constexpr int mostWorkers = 4;              // leaves connections to the service free for other calls

// A new token may not be known everywhere yet. If it is really refused, the session ends, and the connection with it.
bool mayPass(const std::exception_ptr &failure)
{
    return isPassing(failure) || refusalStatus(failure) == 401;
}

} // namespace

void ChannelSubscriber::open(const QString &socketId, const QStringList &channels, std::function<void()> onDone)
{
    close();
    m_socketId = socketId;
    m_waiting = channels;
    m_held = m_opening = QSet(channels.begin(), channels.end());
    // After opening, onDone runs even if no channel succeeded; after retryFailed() it takes at
    // least one success.
    m_isDoneTold = true;
    m_onDone = std::move(onDone);
    startWorkers();
}

void ChannelSubscriber::close()
{
    m_connections.next();
    m_socketId.clear();
    m_waiting.clear();
    m_failed.clear();
    m_held.clear();
    m_opening.clear();
    m_onDone = nullptr;
    // Workers of the old connection return without counting themselves down, so the count starts
    // afresh here.
    m_workers = 0;
}

void ChannelSubscriber::add(const QString &channel)
{
    if (m_socketId.isNull() || m_held.contains(channel))
        return;
    m_held.insert(channel);
    m_waiting.append(channel);
    startWorkers();
}

void ChannelSubscriber::remove(const QString &channel)
{
    // A subscribe() under way finds its channel gone from m_held and sends nothing.
    if (!m_held.remove(channel))
        return;
    m_waiting.removeOne(channel);
    m_failed.removeOne(channel);
    m_send("pusher:unsubscribe", {{"channel", channel}});
    settle(channel);
}

void ChannelSubscriber::retryFailed()
{
    // While a round is open, its m_opening must not be overwritten.
    if (m_failed.isEmpty() || !m_opening.isEmpty())
        return;
    m_opening = QSet(m_failed.cbegin(), m_failed.cend());
    m_isDoneTold = false;
    m_waiting += std::exchange(m_failed, {});
    startWorkers();
}

void ChannelSubscriber::startWorkers()
{
    // One worker and two waiting channels make three; three workers and five channels stay at
    // four.
    const int wanted = std::min(mostWorkers, m_workers + int(m_waiting.size()));
    while (m_workers < wanted && !m_waiting.isEmpty()) {
        ++m_workers;
        // Runs at once up to its first suspension, so it has already taken a channel when the loop
        // looks at m_waiting again.
        work(m_connections.current());
    }
}

QCoro::Task<> ChannelSubscriber::work(Turn connection)
{
    while (!m_waiting.isEmpty()) {
        const QString channel = m_waiting.takeFirst();
        co_await subscribe(channel, connection);
        if (!connection.isCurrent())
            co_return;
        settle(channel);
        // Checked again because settle() may run onDone, which can close the connection.
        if (!connection.isCurrent())
            co_return;
    }
    --m_workers;
}

QCoro::Task<> ChannelSubscriber::subscribe(QString channel, Turn connection)
{
    const QJsonObject request{{"socket_id", m_socketId}, {"channel_name", channel}};
    QJsonObject answer;
    QString problem;
    bool isRetried = false;
    try {
        answer = (co_await m_api.post("/broadcasting/auth", request)).toObject();
        if (!answer["auth"].isString())
            problem = "no signature";
    } catch (const std::exception &error) {
        problem = error.what();
        isRetried = mayPass(std::current_exception());
    }
    if (!connection.isCurrent() || !m_held.contains(channel))
        co_return;
    if (problem.isNull()) {
        QJsonObject data{{"channel", channel}, {"auth", answer["auth"]}};
        if (answer["channel_data"].isString())
            data["channel_data"] = answer["channel_data"];
        m_send("pusher:subscribe", data);
        m_isDoneTold = true;
        DebugLogService::ws("WebSocket: Subscribed to " + channel);
        co_return;
    }
    DebugLogService::error("WebSocket: " + channel + " not subscribed: " + problem);
    // A channel to be retried stays in m_held, so add() doesn't queue it twice; one refused for
    // good leaves it and can be added anew.
    if (isRetried)
        m_failed.append(channel);
    else
        m_held.remove(channel);
}

void ChannelSubscriber::settle(const QString &channel)
{
    if (!m_opening.remove(channel) || !m_opening.isEmpty() || !m_isDoneTold)
        return;
    const auto onDone = m_onDone;           // it may close the connection
    onDone();
}

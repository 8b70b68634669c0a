#include "web_socket_service.h"

#include "config/api_config.h"
#include "qt/answering_address.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

#include <QHostInfo>
#include <QNetworkProxyFactory>
#include <QWebSocket>

#include <array>

using namespace std::chrono_literals;

namespace {

constexpr milliseconds openLimit = 15s;      // until the service has greeted
constexpr milliseconds firstLimit = 1s;      // for the first address of the service
constexpr milliseconds pingInterval = 30s;
constexpr milliseconds watchInterval = 15s;
constexpr milliseconds longestSilence = 50s;
constexpr milliseconds longestTurn = 4ms;
constexpr milliseconds youngest = 2s;       // a socket started this recently is not replaced
constexpr milliseconds shortLife = 10s;     // a service that ends connections this early wants to be left alone
constexpr std::array<milliseconds, 4> retryDelays{0s, 1s, 4s, 8s};

#if QT_VERSION < QT_VERSION_CHECK(6, 5, 0)
constexpr auto socketFailed = qOverload<QAbstractSocket::SocketError>(&QWebSocket::error);
#else
constexpr auto socketFailed = &QWebSocket::errorOccurred;
#endif

QUrl socketAddress()
{
    const ApiConfig &config = ApiConfig::current();
    QUrl url(config.socketUrl + '/' + config.socketKey);
    url.setQuery("protocol=7&client=kolta");
    return url;
}

QString chatChannel(qint64 chatId)
{
    return "private-chat." + QString::number(chatId);
}

QString userChannel(qint64 userId)
{
    return "private-user." + QString::number(userId);
}

QString problemTitle(const QString &event)
{
    if (event.startsWith(u"game"))
        return "WS game event parse: ";
    if (event.startsWith(u"story.") || event.startsWith(u"call."))
        return "WS " + event + " parse: ";
    return "WS parse: ";
}

// What a hook throws ends its own work and nothing else.
void guarded(const QString &title, const std::function<void()> &work)
{
    try {
        work();
    } catch (const std::exception &error) {
        qWarning().noquote() << "WebSocket parse error:" << error.what();
        DebugLogService::error(title + error.what());
    }
}

} // namespace

WebSocketService::WebSocketService(ApiService &api, QObject *parent)
    : QObject(parent), m_api(api),
      m_channels(api, [this](const QString &event, const QJsonObject &data) { send(event, data); })
{
}

WebSocketService::~WebSocketService()
{
    if (m_socket)
        QObject::disconnect(m_socket, nullptr, this, nullptr);
}

QCoro::Task<> WebSocketService::connect()
{
    if (m_socket || m_isOpening || m_isHeld)
        co_return;
    m_retry.stop();
    m_isOpening = true;
    const auto link = m_links.next();
    const QString token = co_await m_api.token();
    if (!link.isCurrent())
        co_return;
    m_isOpening = false;
    if (token.isNull()) {
        DebugLogService::ws("WebSocket: No auth token");
        co_return;
    }
    co_await open();
}

QCoro::Task<> WebSocketService::open()
{
    m_startedAt = m_lastFrameAt = Clock::current().elapsed();
    m_opened = Deferred<>();
    const auto opened = m_opened;
    m_socket = new QWebSocket(QString(), QWebSocketProtocol::VersionLatest, this);
    QObject::connect(m_socket, &QWebSocket::connected, this, [this] {
        m_lastFrameAt = Clock::current().elapsed();
        m_opened.resolve();
    });
    QObject::connect(m_socket, &QWebSocket::stateChanged, this, [this](QAbstractSocket::SocketState state) {
        if (state == QAbstractSocket::UnconnectedState)
            lost(m_socket->errorString());
    });
    // A refused handshake leaves the connection below open.
    QObject::connect(m_socket, socketFailed, this, [this] { lost(m_socket->errorString()); });
    QObject::connect(m_socket, &QWebSocket::textMessageReceived, this, &WebSocketService::receive);
    m_openLimit.start(openLimit, [this] { lost("no answer"); });
    m_watchdog.startRepeating(watchInterval, [this] {
        if (Clock::current().elapsed() - m_lastFrameAt <= longestSilence)
            return;
        m_api.leaveConnections();           // they go the same way
        lost("silent");
    });
    m_firstLimit.start(firstLimit, [this] { findAddress(); });
    m_socket->open(socketAddress());
    co_await opened;
}

// One of the service's addresses may be dead: in networks with half an IPv6, say.
void WebSocketService::findAddress()
{
    const QUrl url = socketAddress();
    if (QNetworkProxyFactory::proxyForQuery(QNetworkProxyQuery(url)).value(0).type() != QNetworkProxy::NoProxy)
        return;                             // it looks by itself
    QHostInfo::lookupHost(url.host(), m_socket, [socket = m_socket](const QHostInfo &host) {
        goToAnsweringAddress(*socket, host.addresses());
    });
}

void WebSocketService::lost(const QString &reason)
{
    DebugLogService::ws("WebSocket: connection lost: " + reason);
    const auto link = m_links.current();
    handleReceived(milliseconds::max());    // it came before that
    if (!link.isCurrent())
        return;
    auto opened = m_opened;
    if (isConnected())
        m_shortLived = Clock::current().elapsed() - m_establishedAt < shortLife ? m_shortLived + 1 : 0;
    drop();
    const int step = std::max(m_failures++, m_shortLived - 1);
    const auto delay = retryDelays[std::min<size_t>(step, retryDelays.size() - 1)];
    m_retry.start(delay, [this] { connect(); });
    opened.resolve();
}

void WebSocketService::drop()
{
    m_links.next();
    m_isOpening = false;
    for (Timer *timer : {&m_openLimit, &m_firstLimit, &m_ping, &m_watchdog, &m_retry})
        timer->stop();
    m_channels.close();
    m_received.clear();
    if (!m_socket)
        return;
    QObject::disconnect(m_socket, nullptr, this, nullptr);
    const bool hasFailed = m_socket->error() != QAbstractSocket::UnknownSocketError;        // then nobody reads a farewell
    if (m_socket->state() == QAbstractSocket::ConnectedState && !hasFailed)
        m_socket->close();
    std::exchange(m_socket, nullptr)->deleteLater();
    if (m_socketId.isNull())
        return;
    m_replacedId = std::exchange(m_socketId, {});
    emit closed();
    emit connectionChanged();
}

void WebSocketService::pause()
{
    auto opened = m_opened;
    drop();
    endReplacedFocus();
    opened.resolve();
}

QCoro::Task<> WebSocketService::disconnect()
{
    m_chats.clear();
    pause();
    co_return;
}

void WebSocketService::forceReconnect()
{
    if (m_isHeld || (m_startedAt && Clock::current().elapsed() - *m_startedAt < youngest))
        return;
    if (isStale())
        m_api.leaveConnections();
    auto opened = m_opened;
    drop();
    connect();
    opened.resolve();
}

void WebSocketService::leaveConnection()
{
    if (m_isHeld || !(m_socket || m_isOpening || m_retry.isActive()))
        return;
    m_failures = m_shortLived = 0;
    lost("the network has changed");
}

QCoro::Task<> WebSocketService::disconnectForAccountChange()
{
    m_isHeld = true;
    m_userId.reset();
    m_chats.clear();
    pause();
    co_return;
}

void WebSocketService::releaseAccountChangeHold()
{
    m_isHeld = false;
}

// The service may not have noticed yet that the connection before is gone.
void WebSocketService::endReplacedFocus()
{
    if (!m_replacedId.isNull())
        endFocus(std::exchange(m_replacedId, {}));
}

QCoro::Task<> WebSocketService::endFocus(QString socketId)
{
    ApiService &api = m_api;                // may outlive the socket
    try {
        const QJsonObject body{{"socket_id", socketId}};
        co_await api.postFromDevice("/chats/focus/disconnect", body);
    } catch (const std::exception &error) {
        DebugLogService::ws(QString("WebSocket: focus not ended: ") + error.what());
    }
}

bool WebSocketService::isConnected() const
{
    return !m_socketId.isNull();
}

bool WebSocketService::isStale() const
{
    return isConnected() && Clock::current().elapsed() - m_lastFrameAt > longestSilence;
}

QString WebSocketService::socketId() const
{
    return m_socketId;
}

void WebSocketService::subscribeToChat(qint64 chatId)
{
    if (!m_chats.contains(chatId))
        m_chats.append(chatId);
    m_channels.add(chatChannel(chatId));
}

void WebSocketService::unsubscribeFromChat(qint64 chatId)
{
    if (m_chats.removeOne(chatId))
        m_channels.remove(chatChannel(chatId));
}

void WebSocketService::subscribeToUser(qint64 userId)
{
    if (m_userId && *m_userId != userId)
        m_channels.remove(userChannel(*m_userId));
    m_userId = userId;
    if (!isConnected())
        DebugLogService::ws("WebSocket: WARNING channel is null, will subscribe on reconnect");
    m_channels.add(userChannel(userId));
}

void WebSocketService::on(const QString &event, QObject *owner, Hook hook)
{
    m_hooks[event] = {owner, std::move(hook)};
}

void WebSocketService::send(const QString &event, const QJsonObject &data)
{
    m_socket->sendTextMessage(json::compact(QJsonObject{{"event", event}, {"data", data}}));
}

void WebSocketService::receive(const QString &text)
{
    m_lastFrameAt = Clock::current().elapsed();
    m_received.append(text);
    if (!m_isHandling)
        handleSoon();
}

// A thousand frames may come at once: they take several turns of the event loop, and the window goes on in between.
void WebSocketService::handleSoon()
{
    m_isHandling = true;
    QMetaObject::invokeMethod(this, [this] {
        handleReceived(longestTurn);
        m_isHandling = false;
        if (!m_received.isEmpty())
            handleSoon();
    }, Qt::QueuedConnection);
}

void WebSocketService::handleReceived(milliseconds limit)
{
    const milliseconds start = Clock::current().elapsed();
    while (!m_received.isEmpty() && Clock::current().elapsed() - start < limit)
        handle(m_received.takeFirst());
}

void WebSocketService::handle(const QString &text)
{
    const auto frame = SocketFrame::read(text);
    if (!frame)
        DebugLogService::error("WS parse: a frame without an event");
    else if (frame->name == u"pusher:connection_established")
        guarded("WS parse: ", [&] { begin(frame->decoded().data["socket_id"].toString()); });
    else
        dispatch(*frame);
}

void WebSocketService::begin(const QString &socketId)
{
    if (socketId.isEmpty())
        throw JsonError("a connection without a socket id");
    m_socketId = socketId;
    m_establishedAt = Clock::current().elapsed();
    m_failures = 0;
    m_openLimit.stop();
    m_ping.startRepeating(pingInterval, [this] {
        send("pusher:ping");
        m_channels.retryFailed();
        emit m_api.answering();
    });
    endReplacedFocus();
    const auto link = m_links.current();
    emit connectionChanged();
    emit established(socketId);
    if (!link.isCurrent())
        return;

    QStringList channels;
    for (const qint64 chatId : std::as_const(m_chats))
        channels.append(chatChannel(chatId));
    if (m_userId)
        channels.append(userChannel(*m_userId));
    channels.append("presence-online");
    m_channels.open(socketId, channels, [this] {
        emit resubscribed();
        emit m_api.answering();
    });
}

void WebSocketService::dispatch(const SocketFrame &frame)
{
    if (frame.name == u"pusher:ping")
        send("pusher:pong");
    else if (frame.name == u"pusher:error")
        DebugLogService::error("WebSocket: the service reports " + json::compact(frame.data));

    if (onFrame)
        guarded("WS parse: ", [&] { onFrame(frame.name, frame.data, frame.channel); });
    guarded(problemTitle(frame.name), [&] {
        const SocketEvent event = frame.decoded();
        if (frame.name.startsWith(u"game")) {
            QJsonObject game = event.data;
            game["event"] = frame.name;
            emit gameEvent(game);
        }
        if (const OwnedHook hook = m_hooks.value(frame.name); hook.owner)
            hook.call(event);
    });
}

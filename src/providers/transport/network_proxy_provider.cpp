#include "network_proxy_provider.h"

#include "config/api_config.h"
#include "platform/connectivity.h"
#include "platform/preferences.h"
#include "services/transport/connectivity_probe.h"
#include "services/transport/web_socket_service.h"
#include "utils/debug_log_service.h"
#include "utils/file_logger.h"

using namespace std::chrono_literals;

namespace {

const QString modeKey = "proxy_mode";
constexpr milliseconds probeLimit = 3s;
constexpr milliseconds slowAnswer = 1s;
constexpr milliseconds updatingTime = 850ms;
constexpr milliseconds pollInterval = 5s;
constexpr milliseconds checkInterval = 120s;
constexpr int mostLines = 200;

QString nameOf(NetworkProxyProvider::ProxyMode mode)
{
    return mode == NetworkProxyProvider::off ? "off" : "auto";
}

} // namespace

NetworkProxyProvider::NetworkProxyProvider(Connectivity &network, WebSocketService &socket, ConnectivityProbe &probe,
                                           Preferences &preferences, FileLogger &file, QObject *parent)
    : QObject(parent), m_network(network), m_socket(socket), m_probe(probe), m_preferences(preferences), m_file(file),
      m_mode(preferences.getString(modeKey) == nameOf(off) ? off : automatic)
{
}

void NetworkProxyProvider::init()
{
    if (std::exchange(m_isWatching, true))
        return;
    connect(&m_network, &Connectivity::changed, this, [this] { checkAndSwitch(); });
    // A new connection shows at once; a lost one may be back before the next poll.
    connect(&m_socket, &WebSocketService::connectionChanged, this, [this] {
        if (!m_socket.isConnected())
            return;
        poll();
        lookAgain();
    });
    m_polling.startRepeating(pollInterval, [this] { poll(); });
    m_checking.startRepeating(checkInterval, [this] { checkAndSwitch(); });
    poll();
}

QCoro::Task<> NetworkProxyProvider::ensureConnectivity()
{
    if (!m_check.isRunning() && m_mode != off)
        co_await checkAndSwitch();
}

QCoro::Task<> NetworkProxyProvider::checkAndSwitch()
{
    return m_check.run([this] { return check(); });
}

void NetworkProxyProvider::onResumed()
{
    m_updating.start(updatingTime, [this] { update(); });
    update();
}

void NetworkProxyProvider::cycleMode()
{
    const auto next = m_mode == off ? automatic : off;
    log("cycleMode() tapped: " + nameOf(m_mode) + " → " + nameOf(next));
    m_mode = next;
    m_preferences.setString(modeKey, nameOf(m_mode));
    if (m_mode == off)
        setFallback(false);
    else
        checkAndSwitch();
    update();
}

bool NetworkProxyProvider::isSocketLive() const
{
    return m_socket.isConnected() && !m_socket.isStale();
}

NetworkProxyProvider::ConnectionStatus NetworkProxyProvider::currentStatus() const
{
    const bool isLive = isSocketLive();
    // After the network is gone the socket seems alive for a while.
    if (isLive ? m_hasFailed && !m_network.isOnline() : m_hasFailed || !m_network.isOnline())
        return offline;
    if (m_updating.isActive())
        return updating;
    if (!isLive)
        return connecting;
    return m_latency > slowAnswer ? poor : good;
}

void NetworkProxyProvider::update()
{
    const auto before = std::exchange(m_status, currentStatus());
    if ((before == offline) != (m_status == offline))
        emit offlineChanged(m_status == offline);
    emit changed();
}

void NetworkProxyProvider::poll()
{
    const bool isLive = isSocketLive();
    if (std::exchange(m_wasLive, isLive) != isLive) {
        log(QString("WS state changed (poll): connected=") + (isLive ? "true" : "false"));
        if (!isLive)
            checkAndSwitch();               // is the service away, or only the socket?
    }
    if (currentStatus() != m_status)
        update();
}

// The way is there again, and where nothing tells of the network nobody else asks. A check that is under way may have
// begun before that.
QCoro::Task<> NetworkProxyProvider::lookAgain()
{
    const auto life = m_life.current();
    if (m_check.isRunning())
        co_await checkAndSwitch();
    if (life.isCurrent() && m_hasFailed)
        co_await checkAndSwitch();
}

QCoro::Task<> NetworkProxyProvider::check()
{
    const auto life = m_life.current();
    const ApiConfig config = ApiConfig::current();
    const QUrl service(config.baseUrl);
    auto latency = co_await measure(service, service.host());
    if (!life.isCurrent())
        co_return;
    setFallback(!latency && m_mode != off);
    const QString otherName = config.publicDomain.section(':', 0, 0);
    if (m_isFallback && !otherName.isEmpty() && otherName != service.host()) {
        latency = co_await measure(service, otherName);
        if (!life.isCurrent())
            co_return;
    }
    m_hasFailed = !latency;
    m_latency = latency.value_or(0ms);
    update();
}

QCoro::Task<std::optional<milliseconds>> NetworkProxyProvider::measure(QUrl url, QString serverName)
{
    const auto life = m_life.current();
    std::optional<milliseconds> latency;
    QString problem;
    try {
        latency = co_await m_probe.ask(url, serverName, probeLimit);
    } catch (const std::exception &error) {
        problem = error.what();
    }
    if (life.isCurrent()) {
        const QString way = serverName == url.host() ? "Plain HTTPS" : "TLS as " + serverName;
        log(latency ? way + " OK (" + QString::number(latency->count()) + "ms)" : way + " failed: " + problem);
    }
    co_return latency;
}

void NetworkProxyProvider::setFallback(bool isOn)
{
    if (std::exchange(m_isFallback, isOn) != isOn)
        log(isOn ? "Fallback route on" : "Fallback route off");
}

void NetworkProxyProvider::log(const QString &text)
{
    m_log.append(text);
    if (m_log.size() > mostLines)
        m_log.removeFirst();
    DebugLogService::instance().log(LogCategory::proxy, text);
    m_file.log("[Proxy] " + text);
    qInfo().noquote() << "[Proxy]" << text;
}

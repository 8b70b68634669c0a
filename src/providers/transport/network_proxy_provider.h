#pragma once

#include "utils/single_flight.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QObject>
#include <QStringList>

class Connectivity;
class ConnectivityProbe;
class FileLogger;
class Preferences;
class WebSocketService;

// What the program knows of its way to the service.
class NetworkProxyProvider : public QObject
{
    Q_OBJECT
    Q_PROPERTY(ConnectionStatus connectionStatus READ connectionStatus NOTIFY changed)
    Q_PROPERTY(ProxyMode mode READ mode NOTIFY changed)
public:
    enum ConnectionStatus { good, poor, updating, connecting, offline, smart };
    Q_ENUM(ConnectionStatus)
    enum ProxyMode { automatic, off };      // stored as "auto" and "off"
    Q_ENUM(ProxyMode)

    NetworkProxyProvider(Connectivity &network, WebSocketService &socket, ConnectivityProbe &probe,
                         Preferences &preferences, FileLogger &file, QObject *parent = nullptr);

    void init();                            // begins to watch; once
    QCoro::Task<> ensureConnectivity();     // the check at start; nothing while another runs or the mode is off
    QCoro::Task<> checkAndSwitch();
    void onResumed();                       // the program is in the foreground again
    Q_INVOKABLE void cycleMode();

    ConnectionStatus connectionStatus() const { return m_status; }      // never smart
    ProxyMode mode() const { return m_mode; }
    bool hasFailed() const { return m_hasFailed; }                      // the last check did not reach the service
    QStringList logLines() const { return m_log; }                      // the last 200

signals:
    void offlineChanged(bool isOffline);    // before `changed`
    void changed();

private:
    bool isSocketLive() const;
    ConnectionStatus currentStatus() const;
    void update();
    void poll();
    QCoro::Task<> lookAgain();
    QCoro::Task<> check();
    QCoro::Task<std::optional<milliseconds>> measure(QUrl url, QString serverName);
    void setFallback(bool isOn);
    void log(const QString &text);

    Connectivity &m_network;
    WebSocketService &m_socket;
    ConnectivityProbe &m_probe;
    Preferences &m_preferences;
    FileLogger &m_file;

    ProxyMode m_mode;
    ConnectionStatus m_status = connecting;
    bool m_isWatching = false;
    bool m_wasLive = false;
    bool m_hasFailed = false;
    bool m_isFallback = false;              // the direct way failed
    milliseconds m_latency{0};
    QStringList m_log;
    SingleFlight<> m_check;
    Turns m_life;
    Timer m_updating;
    Timer m_polling;
    Timer m_checking;
};

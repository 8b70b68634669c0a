#include "system_connectivity.h"

#include <QNetworkInformation>

using namespace std::chrono_literals;

SystemConnectivity::SystemConnectivity()
{
    connect(&m_sleep, &SleepWatch::woke, this, &Connectivity::interrupted);
    connect(&m_place, &NetworkWatch::moved, this, &Connectivity::interrupted);
    // Qt loads much for it, which the first frame needn't wait for.
    m_asking.start(1s, [this] { followReachability(); });
}

bool SystemConnectivity::isOnline()
{
    if (m_asking.isActive()) {
        m_asking.stop();
        followReachability();
    }
    return m_isOnline;
}

void SystemConnectivity::followReachability()
{
    const bool isKnown = QNetworkInformation::loadBackendByFeatures(QNetworkInformation::Feature::Reachability);
    if (!isKnown)
        return;
    const auto network = QNetworkInformation::instance();
    const auto isReachable = [network] { return network->reachability() != QNetworkInformation::Reachability::Disconnected; };
    m_isOnline = isReachable();                             // nobody has been told otherwise
    connect(network, &QNetworkInformation::reachabilityChanged, this, [this, isReachable] {
        const bool isOnline = isReachable();
        if (std::exchange(m_isOnline, isOnline) != isOnline)
            emit changed(isOnline);
    });
}

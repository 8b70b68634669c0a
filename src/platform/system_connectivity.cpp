#include "system_connectivity.h"

#include <QNetworkInformation>

SystemConnectivity::SystemConnectivity()
{
    connect(&m_sleep, &SleepWatch::woke, this, &Connectivity::interrupted);
    connect(&m_place, &NetworkWatch::moved, this, &Connectivity::interrupted);
    followReachability();
}

void SystemConnectivity::followReachability()
{
#if QT_VERSION >= QT_VERSION_CHECK(6, 4, 0)
    const bool isKnown = QNetworkInformation::loadBackendByFeatures(QNetworkInformation::Feature::Reachability);
#else
    const bool isKnown = QNetworkInformation::load(QNetworkInformation::Feature::Reachability);
#endif
    if (!isKnown)
        return;
    const auto network = QNetworkInformation::instance();
    const auto update = [this, network] {
        const bool isOnline = network->reachability() != QNetworkInformation::Reachability::Disconnected;
        if (std::exchange(m_isOnline, isOnline) != isOnline)
            emit changed(isOnline);
    };
    update();
    connect(network, &QNetworkInformation::reachabilityChanged, this, update);
}

#pragma once

#include "utils/timer.h"

#include <QHostAddress>
#include <QSocketNotifier>

// Notices that the machine is on another network: the address by which it reaches others is another one. The kernel
// tells when to look, so that this works without any network service.
class NetworkWatch : public QObject
{
    Q_OBJECT
public:
    NetworkWatch();
    ~NetworkWatch() override;

signals:
    void moved();

private:
    void read();
    void look();

    QSocketNotifier m_news{QSocketNotifier::Read};      // the kernel's, about addresses and routes
    QList<QHostAddress> m_addresses;
    Timer m_settling;
};

#include "network_watch.h"

#include <QUdpSocket>

#include <array>

#include <linux/netlink.h>
#include <linux/rtnetlink.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr milliseconds settleTime = 200ms;              // a new network comes in many steps

// From where a packet to a far host would go; nothing is sent. The hosts are those of examples.
QList<QHostAddress> ownAddresses()
{
    QList<QHostAddress> addresses;
    for (const char *farAway : {"192.0.2.1", "2001:db8::1"}) {
        QUdpSocket socket;
        socket.connectToHost(QHostAddress(QLatin1String(farAway)), 9);
        addresses.append(socket.localAddress());
    }
    return addresses;
}

} // namespace

NetworkWatch::NetworkWatch()
{
    sockaddr_nl wanted{};
    wanted.nl_family = AF_NETLINK;
    wanted.nl_groups = RTMGRP_IPV4_IFADDR | RTMGRP_IPV4_ROUTE | RTMGRP_IPV6_IFADDR | RTMGRP_IPV6_ROUTE;
    const int news = socket(AF_NETLINK, SOCK_RAW | SOCK_NONBLOCK | SOCK_CLOEXEC, NETLINK_ROUTE);
    if (news < 0)
        return;
    m_news.setSocket(news);
    if (bind(news, reinterpret_cast<const sockaddr *>(&wanted), sizeof wanted) < 0)
        return;
    m_addresses = ownAddresses();
    connect(&m_news, &QSocketNotifier::activated, this, &NetworkWatch::read);
    m_news.setEnabled(true);
}

NetworkWatch::~NetworkWatch()
{
    m_news.setEnabled(false);
    if (m_news.isValid())
        close(int(m_news.socket()));
}

void NetworkWatch::read()
{
    std::array<char, 8192> news;
    while (recv(int(m_news.socket()), news.data(), news.size(), 0) > 0) { }
    if (!m_settling.isActive())
        m_settling.start(settleTime, [this] { look(); });
}

void NetworkWatch::look()
{
    const QList<QHostAddress> addresses = ownAddresses();
    const bool isSame = std::exchange(m_addresses, addresses) == addresses;
    const bool isConnected = std::any_of(addresses.begin(), addresses.end(), [](const auto &own) { return !own.isNull(); });
    if (!isSame && isConnected)
        emit moved();
}

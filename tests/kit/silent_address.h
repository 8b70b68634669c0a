#pragma once

#include <QTcpServer>
#include <QTcpSocket>

// An address where nobody answers, not even to refuse.
class SilentAddress
{
public:
    SilentAddress(const QHostAddress &address, quint16 port)
    {
        m_host.setListenBacklogSize(0);
        m_host.listen(address, port);
        m_host.pauseAccepting();
        m_only.connectToHost(address, port);                // for more it has no room
        m_only.waitForConnected();
    }

private:
    QTcpServer m_host;
    QTcpSocket m_only;
};

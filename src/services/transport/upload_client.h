#pragma once

#include "http_exchange.h"

#include <QPointer>

// The running transfer of one upload. Closing it ends the transfer with TransportException::Cancelled; an upload
// that is given a closed client does not begin.
class UploadClient
{
public:
    void close();
    bool isClosed() const { return m_isClosed; }

private:
    friend class HttpClient;
    void attach(HttpExchange *exchange);

    QPointer<HttpExchange> m_exchange;
    bool m_isClosed = false;
};

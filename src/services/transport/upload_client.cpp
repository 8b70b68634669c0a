#include "upload_client.h"

void UploadClient::close()
{
    m_isClosed = true;
    if (m_exchange)
        m_exchange->end(TransportException::Cancelled, "The upload was cancelled");
}

void UploadClient::attach(HttpExchange *exchange)
{
    m_exchange = exchange;
    if (m_isClosed)
        close();
}

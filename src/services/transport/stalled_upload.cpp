#include "stalled_upload.h"

using namespace std::chrono_literals;

StalledUpload::StalledUpload(HttpExchange &exchange) : QObject(&exchange), m_exchange(exchange)
{
    expect(45s, "upload: idle link");
    m_sending.start(900s, [this] { m_exchange.end(TransportException::TimedOut, "upload: too slow"); });

    connect(&exchange, &HttpExchange::sent, this, [this](qint64 bytes, qint64 total) {
        if (bytes <= m_sent)
            return;
        m_sent = bytes;
        m_isSent = bytes >= total;
        if (!m_isSent)
            expect(45s, "upload: idle link");
        else
            expect(180s, "upload: no server response");
    });
    connect(&exchange, &HttpExchange::doubted, this, [this] {
        if (!m_isSent)
            expect(5s, "upload: idle link");
    });
    connect(&exchange, &HttpExchange::headArrived, this, [this] {
        m_sending.stop();
        expect(180s, "upload: incomplete server response");
    });
}

void StalledUpload::expect(milliseconds limit, const QString &otherwise)
{
    m_step.start(limit, [this, otherwise] { m_exchange.end(TransportException::TimedOut, otherwise); });
}

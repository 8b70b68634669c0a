#include "stalled_upload.h"

using namespace std::chrono_literals;

StalledUpload::StalledUpload(HttpExchange &exchange, bool isWatched)
    : QObject(&exchange), m_exchange(exchange), m_isWatched(isWatched)
{
    expectMore();
    if (isWatched)
        m_sending.start(900s, [this] { m_exchange.end(TransportException::TimedOut, "upload: too slow"); });

    connect(&exchange, &HttpExchange::sent, this, [this](qint64 bytes, qint64 total) {
        if (bytes <= m_sent)
            return;
        m_sent = bytes;
        m_isSent = bytes >= total;
        expectMore();
    });
    connect(&exchange, &HttpExchange::doubted, this, [this] {
        const bool wasWatched = std::exchange(m_isWatched, true);
        if (!m_isSent)
            expect(5s, "upload: idle link");
        else if (!wasWatched)
            expectMore();
    });
    connect(&exchange, &HttpExchange::headArrived, this, [this] {
        m_sending.stop();
        expect(180s, "upload: incomplete server response");
    });
}

void StalledUpload::expectMore()
{
    if (m_isSent)
        expect(180s, "upload: no server response");
    else
        expect(45s, "upload: idle link");
}

void StalledUpload::expect(milliseconds limit, const QString &otherwise)
{
    if (m_isWatched)
        m_step.start(limit, [this, otherwise] { m_exchange.end(TransportException::TimedOut, otherwise); });
}

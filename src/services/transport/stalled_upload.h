#pragma once

#include "http_exchange.h"

// Ends an upload whose link went idle or whose service fell silent, however large the file is.
class StalledUpload : public QObject
{
public:
    explicit StalledUpload(HttpExchange &exchange);

private:
    void expect(milliseconds limit, const QString &otherwise);

    HttpExchange &m_exchange;
    Timer m_step;
    Timer m_sending;
    qint64 m_sent = 0;
    bool m_isSent = false;                          // all of it
};

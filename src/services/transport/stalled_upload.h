#pragma once

#include "http_exchange.h"

// Ends an upload whose link went idle or whose service fell silent, however large the file is.
class StalledUpload : public QObject
{
public:
    StalledUpload(HttpExchange &exchange, bool isWatched);      // else only once its connection is doubted

private:
    void expectMore();
    void expect(milliseconds limit, const QString &otherwise);

    HttpExchange &m_exchange;
    Timer m_step;
    Timer m_sending;
    qint64 m_sent = 0;
    bool m_isSent = false;                          // all of it
    bool m_isWatched;
};

#include "watched_query.h"

#include <QDebug>

void WatchedQuery::refresh()
{
    m_isStale = true;
    if (!m_isRunning && !m_isClosed)
        runWhileStale(m_turns.current());
}

void WatchedQuery::close()
{
    m_isClosed = true;
    m_turns.next();
}

QCoro::Task<> WatchedQuery::runWhileStale(Turn turn)
{
    m_isRunning = true;
    while (m_isStale) {
        m_isStale = false;
        try {
            co_await run(turn);
        } catch (const std::exception &error) {
            qWarning().noquote() << "[DB] watched query error:" << error.what();
        }
        if (!turn.isCurrent())
            co_return;
    }
    m_isRunning = false;
}

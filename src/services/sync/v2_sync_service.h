#pragma once

#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QJsonValue>

class ApiService;
class EventCursor;
class V2Capabilities;
class V2Stack;

// Fetches the events that happened while the client was away. One run at a time; any number of calls during a run
// cause one more. What a run could not fetch is asked for again by itself.
class V2SyncService
{
public:
    V2SyncService(V2Stack &stack, const V2Capabilities &capabilities, EventCursor &cursor)
        : m_stack(stack), m_capabilities(capabilities), m_cursor(cursor) {}

    QCoro::Task<> probe(ApiService &api);
    bool isOffered() const;

private:
    void repeatLater(ApiService &api);
    QCoro::Task<bool> run(ApiService &api);             // false: the service has more, or gave no answer
    QCoro::Task<bool> catchUp(ApiService &api);         // true: nothing is missing any more
    QCoro::Task<qint64> beginning();
    void noteComplete(qint64 position);
    QCoro::Task<bool> seedCursor(ApiService &api);

    V2Stack &m_stack;
    const V2Capabilities &m_capabilities;
    EventCursor &m_cursor;
    Turns m_life;
    Turn m_run;                                         // current while it goes on, and its account is the active one
    bool m_isRerunRequested = false;
    Timer m_retry;
    int m_unfinishedRuns = 0;                           // since the last one that brought everything
    qint64 m_completeUpTo = 0;                          // no event before is missing in the log
    Turn m_completeFor;                                 // the account that this is true of
};

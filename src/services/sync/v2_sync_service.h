#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QJsonValue>

class ApiService;
class EventCursor;
class V2Capabilities;
class V2Stack;

// Fetches the events that happened while the client was away. One run at a time; any number of calls during a run
// cause one more.
class V2SyncService
{
public:
    V2SyncService(V2Stack &stack, const V2Capabilities &capabilities, EventCursor &cursor)
        : m_stack(stack), m_capabilities(capabilities), m_cursor(cursor) {}

    QCoro::Task<> probe(ApiService &api);
    bool isOffered() const;
    bool isUnfinished() const { return m_unfinished.isCurrent(); }      // the next run is likely to bring more

private:
    QCoro::Task<> run(ApiService &api);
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
    Turn m_unfinished;                                  // the account whose last run got no answer, or too much for one
    qint64 m_completeUpTo = 0;                          // no event before is missing in the log
    Turn m_completeFor;                                 // the account that this is true of
};

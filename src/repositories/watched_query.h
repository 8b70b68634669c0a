#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>

// A query that runs again when what it reads has changed. One run at a time; all changes that come meanwhile are
// answered by one more.
class WatchedQuery : public QObject
{
    Q_OBJECT
public:
    void refresh();
    void close();                           // nothing is emitted from now on

protected:
    // Reads, and emits what was read unless the turn has passed. A failure is printed; the next change tries again.
    virtual QCoro::Task<> run(Turn turn) = 0;

private:
    QCoro::Task<> runWhileStale(Turn turn);

    Turns m_turns;
    bool m_isRunning = false;
    bool m_isStale = false;
    bool m_isClosed = false;
};

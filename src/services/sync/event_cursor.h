#pragma once

#include "utils/turns.h"

#include <QCoroTask>

class V2Capabilities;
class V2Stack;

// Raises the event cursor to what the socket brings, but never past a gap. What happened while the socket was away, or
// while it was still joining its channels, is fetched from the cursor on: until then the cursor stays.
class EventCursor
{
public:
    EventCursor(V2Stack &stack, const V2Capabilities &capabilities) : m_stack(stack), m_capabilities(capabilities) {}

    void connectionOpened();
    void channelsJoined();                              // after every pass of subscriptions
    QCoro::Task<> sawLive(qint64 eventId);              // an event of the socket is in the log

    Turn beginCatchUp() const { return m_gap.current(); }
    QCoro::Task<> catchUpEnded(Turn begun);             // nothing that happened before it is missing
    QCoro::Task<> sessionConnected();

private:
    bool isHeld() const;
    QCoro::Task<> release();

    V2Stack &m_stack;
    const V2Capabilities &m_capabilities;
    Turns m_gap;                                        // moves on whenever events may have been missed
    bool m_hasGap = false;
    bool m_isJoining = false;
    qint64 m_newest = 0;                                // seen while the cursor was held
};

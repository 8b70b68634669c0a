#include "event_cursor.h"

#include "v2_capabilities.h"
#include "v2_stack.h"

using namespace Qt::Literals::StringLiterals;

void EventCursor::connectionOpened()
{
    m_gap.next();
    m_hasGap = true;
    m_isJoining = true;
    m_newest = 0;
}

void EventCursor::channelsJoined()
{
    m_gap.next();                           // a catch-up that began before may lack what just happened
    m_isJoining = false;
}

// Without a way to fetch missed events there is nothing to wait for.
bool EventCursor::isHeld() const
{
    return m_hasGap && (!m_capabilities.isProbed() || m_capabilities.isUnanswered() || m_capabilities.supportsGlobal(u"read_v2"_s)
                        || m_capabilities.supportsGlobal(u"multi_device_v2"_s));
}

QCoro::Task<> EventCursor::sawLive(qint64 eventId)
{
    m_newest = std::max(m_newest, eventId);
    if (!isHeld())
        co_await release();
}

QCoro::Task<> EventCursor::catchUpEnded(Turn begun)
{
    if (m_hasGap && !m_isJoining && begun.isCurrent())
        co_await release();
}

// The session's answer holds what was missed up to the connection. A catch-up covers more, where there is one.
QCoro::Task<> EventCursor::sessionConnected()
{
    if (m_hasGap && !m_capabilities.supportsGlobal(u"read_v2"_s))
        co_await release();
}

QCoro::Task<> EventCursor::release()
{
    m_hasGap = false;
    if (const qint64 newest = std::exchange(m_newest, 0))
        co_await m_stack.deviceState().bumpLastEventId(newest);
}

/*
 * Decides what becomes of a socket event: dropped, altered, repeated, sent or kept back. takes()
 * comes first and uses up one count, then apply() works on the frame. Kept frames sit in m_waiting
 * until release() or, for afterAnswer(), until answered() names their request. Setters and
 * releases go through m_home.run(); takes(), apply() and answered() don't.
 */
#include "event_rule.h"

namespace standin {

namespace {

// Descends into "message" and "meta" alone, so message.meta.client_op_id is found. toObject()
// gives a copy, which has to be put back.
void strip(QJsonObject &data, const QStringList &keys)
{
    for (const QString &key : keys)
        data.remove(key);
    for (const QString inner : {"message", "meta"}) {
        if (!data[inner].isObject())
            continue;
        QJsonObject object = data[inner].toObject();
        strip(object, keys);
        data[inner] = object;
    }
}

}

EventRule::EventRule(Home &home, const QString &event, std::function<void(const Frame &)> send)
    : m_home(home), m_event(event), m_send(std::move(send))
{
}

EventRule &EventRule::times(int count) { return set([&] { m_left = count; }); }
void EventRule::remove() { set([&] { m_left = 0; }); }
EventRule &EventRule::leaveOut() { return set([&] { m_leavesOut = true; }); }
EventRule &EventRule::repeat(int count) { return set([&] { m_repeat = count; }); }
EventRule &EventRule::without(const QStringList &keys) { return set([&] { m_without = keys; }); }
EventRule &EventRule::change(std::function<void(QJsonObject &)> change) { return set([&] { m_change = change; }); }
EventRule &EventRule::afterAnswer() { return set([&] { m_waitsForAnswer = true; }); }
EventRule &EventRule::hold() { return set([&] { m_holds = true; }); }
int EventRule::waiting() const { return m_home.run([&] { return int(m_waiting.size()); }); }

void EventRule::release()
{
    m_home.run([&] {
        for (const Frame &frame : std::exchange(m_waiting, {}))
            m_send(frame);
    });
}

void EventRule::releaseReversed()
{
    m_home.run([&] { std::reverse(m_waiting.begin(), m_waiting.end()); });
    release();
}

bool EventRule::takes(const Frame &frame)
{
    // A negative m_left means no limit and is not counted down.
    if (m_left == 0 || (m_event != u"*" && m_event != frame.event))
        return false;
    if (m_left > 0)
        --m_left;
    return true;
}

void EventRule::apply(Frame frame)
{
    if (m_leavesOut)
        return;
    strip(frame.data, m_without);
    if (m_change)
        m_change(frame.data);
    for (int i = 0; i < m_repeat; ++i) {
        // A cause of 0 means no request, so there is no answer to wait for.
        if (m_holds || (m_waitsForAnswer && frame.cause != 0))
            m_waiting << frame;
        else
            m_send(frame);
    }
}

void EventRule::answered(qint64 cause)
{
    // Frames under hold() wait for release(), even when their answer has gone out.
    if (m_holds || !m_waitsForAnswer)
        return;
    // The list is emptied first because the loop refills it with the frames of other requests, in
    // their order.
    for (const Frame &frame : std::exchange(m_waiting, {})) {
        if (frame.cause == cause)
            m_send(frame);
        else
            m_waiting << frame;
    }
}

}

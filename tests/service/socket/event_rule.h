#pragma once

#include "service/home.h"

#include <QJsonObject>
#include <QStringList>

#include <functional>

namespace standin {

// One event on its way to the sockets that hold its channel.
struct Frame
{
    QString channel;
    QString event;
    QJsonObject data;
    QString except;                         // a socket that need not hear of it
    QList<qint64> members;                  // who hears of it on their user channel while they don't hold this one
    qint64 cause = 0;                       // number of the request that raised it
    qint64 only = 0;                        // the one user who hears of it; 0 = all
};

// What shall happen to socket events of one name ("message.sent", or "*" for all). The log behind /v2/sync always
// keeps them. It holds until remove(), or for as many as once() and times() say; the newest rule that fits counts.
class EventRule
{
public:
    EventRule(Home &home, const QString &event, std::function<void(const Frame &)> send);

    EventRule &once() { return times(1); }
    EventRule &times(int count);
    void remove();

    EventRule &leaveOut();
    EventRule &repeat(int count);                       // so often in all
    EventRule &without(const QStringList &keys);        // "event_id", "seq", "client_op_id", ... wherever they stand
    EventRule &change(std::function<void(QJsonObject &data)> change);
    EventRule &afterAnswer();                           // goes out behind the answer of the call that raised it
    EventRule &hold();

    void release();
    void releaseReversed();
    int waiting() const;

private:
    friend class Hub;

    template<typename F>
    EventRule &set(F change)
    {
        m_home.run(change);
        return *this;
    }
    bool takes(const Frame &frame);
    void apply(Frame frame);
    void answered(qint64 cause);

    Home &m_home;
    QString m_event;
    std::function<void(const Frame &)> m_send;
    int m_left = -1;
    int m_repeat = 1;
    bool m_leavesOut = false;
    bool m_holds = false;
    bool m_waitsForAnswer = false;
    QStringList m_without;
    std::function<void(QJsonObject &)> m_change;
    QList<Frame> m_waiting;
};

}

#pragma once

#include "models/call.h"
#include "utils/timer.h"

#include <QHash>
#include <QObject>

// Whoever calls again and again would have the whole window: of one person's calls two a minute ring, counted anew after each
// answered call with them. Of what comes beyond that there is one notice, which leads to the latest that still comes in.
class QuietCalls : public QObject
{
    Q_OBJECT

public:
    bool takes(const Call &call);                           // false: it is to ring
    void end(qint64 callId, bool isAnswered);               // by another device of the user's
    void welcome(qint64 personId) { m_rings.remove(personId); }     // a call with them was answered
    QList<Call> release();                                  // those that still come in, the latest last
    void forgetAccount();

signals:
    void told(const Call &call);                            // by a new notice
    void over();                                            // it goes

private:
    void tell();

    QHash<qint64, QList<milliseconds>> m_rings;             // when calls of each person rang, in the last minute
    QList<Call> m_calls;                                    // one of each person, the latest last
    std::optional<qint64> m_toldOf;                         // the person
    Timer m_notice;
};

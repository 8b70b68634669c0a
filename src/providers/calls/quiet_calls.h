#pragma once

#include "models/call.h"
#include "utils/timer.h"

#include <QHash>
#include <QObject>

// Whoever was declined, or gave up, may call again at once, and any number of times. For a minute that takes nobody's window:
// there is one notice of all such calls, which leads to the latest.
class QuietCalls : public QObject
{
    Q_OBJECT

public:
    void noteRefusal(const Call &call);
    bool takes(const Call &call);                           // false: it rings like any other
    void end(qint64 callId);
    std::optional<Call> release();                          // the latest, if it still rings; its caller is forgiven
    void forgetAccount();
    bool areTold() const { return m_notice.isActive(); }

signals:
    void told(const Call &call);                            // by a new notice
    void over();                                            // it goes

private:
    QHash<qint64, milliseconds> m_refusals;                 // the last one of each caller
    std::optional<Call> m_latest;
    Timer m_notice;                                         // runs as long as there is one
};

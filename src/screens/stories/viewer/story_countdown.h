#pragma once

#include "utils/timer.h"

#include <QtQml/qqmlregistration.h>

// The time that one story is given. It tells only when it starts, stops or jumps: who draws it moves on evenly.
class StoryCountdown : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS

public:
    void setDuration(milliseconds duration);
    void setRunning(bool isRunning);
    void rewind();

    Q_INVOKABLE bool isRunning() const { return m_since.has_value(); }
    Q_INVOKABLE double share() const;                       // that has gone by, 0 to 1
    Q_INVOKABLE int remainingMs() const { return int((m_duration - elapsed()).count()); }

signals:
    void changed();
    void ended();

private:
    milliseconds elapsed() const;
    void goOn(milliseconds elapsed, bool isRunning);

    milliseconds m_duration{0};
    milliseconds m_before{0};                               // gone by when it last started or stopped
    std::optional<milliseconds> m_since;
    Timer m_end;
};

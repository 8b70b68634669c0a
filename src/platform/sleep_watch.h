#pragma once

#include "utils/timer.h"

#include <QObject>

// Notices that the machine has slept: at once where the system tells of it, else by the time that is missing.
class SleepWatch : public QObject
{
    Q_OBJECT
public:
    SleepWatch();

signals:
    void woke();

private slots:
    void onSleepChanged(bool isFallingAsleep);

private:
    void look();

    Timer m_looking;
    milliseconds m_lastLook;
};

#pragma once

#include <QString>

#include <chrono>

// "00:07", "12:30", and from an hour on "01:02:03".
inline QString formatCallDuration(std::chrono::seconds duration)
{
    const int seconds = int(duration.count());
    const QString withinHour = QString::asprintf("%02d:%02d", seconds / 60 % 60, seconds % 60);
    return seconds < 3600 ? withinHour : QString::asprintf("%02d:", seconds / 3600) + withinHour;
}

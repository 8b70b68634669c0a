#pragma once

#include <QString>

// Times and durations as the screens write them.
namespace time_text {

QString minutesAndSeconds(qint64 seconds);      // "01:15"; from 100 minutes on "100:00"

} // namespace time_text

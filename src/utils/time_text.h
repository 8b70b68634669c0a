#pragma once

#include <QDateTime>

// Times and durations as the screens write them.
namespace time_text {

// Durations, from whole seconds
QString minutesAndSeconds(qint64 seconds);      // "01:15", "62:05"
QString withinHour(qint64 seconds);             // "01:15"; whole hours are left out
QString withHours(qint64 seconds);              // "01:15", "1:02:05"
QString callLength(qint64 seconds);             // "01:15", "01:02:05"
QString countdown(qint64 seconds);              // "4:07"

// Times of day and file names, in local time
QString hourAndMinute(const QDateTime &time);           // "09:05"
QString fileStamp(const QDateTime &time);               // "20260303_140509"

} // namespace time_text

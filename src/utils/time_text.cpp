/*
 * Writes durations by dividing whole seconds, and moments by a fixed pattern after turning them to
 * local time. The durations share one helper that pads to two digits; they differ in how they
 * treat hours.
 */
#include "time_text.h"

#include <algorithm>

namespace {

QString twoDigits(qint64 number)
{
    return QString::number(std::max<qint64>(number, 0)).rightJustified(2, u'0');        // nothing lasts less than no time
}

} // namespace

namespace time_text {

QString minutesAndSeconds(qint64 seconds)
{
    return twoDigits(seconds / 60) + u':' + twoDigits(seconds % 60);
}

QString withinHour(qint64 seconds)
{
    return minutesAndSeconds(seconds % 3600);
}

QString withHours(qint64 seconds)
{
    // 3725 seconds give 1 hour, and withinHour() makes "02:05" of the other 125: "1:02:05".
    return seconds < 3600 ? minutesAndSeconds(seconds) : QString::number(seconds / 3600) + u':' + withinHour(seconds);
}

QString callLength(qint64 seconds)
{
    return seconds < 3600 ? minutesAndSeconds(seconds) : twoDigits(seconds / 3600) + u':' + withinHour(seconds);
}

QString countdown(qint64 seconds)
{
    return QString::number(seconds / 60) + u':' + twoDigits(seconds % 60);
}

QString hourAndMinute(const QDateTime &time)
{
    return time.toLocalTime().toString(u"HH:mm");
}

QString fileStamp(const QDateTime &time)
{
    return time.toLocalTime().toString(u"yyyyMMdd_HHmmss");
}

} // namespace time_text

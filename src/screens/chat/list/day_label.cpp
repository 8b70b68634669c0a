#include "day_label.h"

#include "utils/clock.h"

QString dayLabel(const Texts &texts, const QDateTime &time)
{
    const QDate day = time.toLocalTime().date();
    const qint64 age = day.daysTo(Clock::current().now().date());
    if (age == 0)
        return texts.get<"today">();
    if (age == 1)
        return texts.get<"yesterday">();
    if (age <= 6) {                             // also a day to come: clocks differ
        const QString weekdays[] = {texts.get<"weekdayMon">(), texts.get<"weekdayTue">(), texts.get<"weekdayWed">(), texts.get<"weekdayThu">(),
                                    texts.get<"weekdayFri">(), texts.get<"weekdaySat">(), texts.get<"weekdaySun">()};
        return weekdays[day.dayOfWeek() - 1];
    }
    const QString month = texts.get<"shortMonths">().section(u' ', day.month() - 1, day.month() - 1);
    return texts.isRussian() ? QStringLiteral("%1 %2 %3").arg(day.day()).arg(month).arg(day.year())
                             : QStringLiteral("%1 %2, %3").arg(month).arg(day.day()).arg(day.year());
}

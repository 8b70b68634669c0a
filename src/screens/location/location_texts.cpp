/*
 * Puts distances, ages and remaining times into words for the cards and the map page. Each
 * function picks a unit by size and then rounds or cuts the number to it. Times are measured
 * against Clock::current(), so a text holds only for the moment it was made and callers must ask
 * again.
 */
#include "location_texts.h"

#include "texts/interface_text.h"
#include "utils/clock.h"

using namespace Qt::StringLiterals;

QString location_text::formatDistance(double metres)
{
    // Short distances are rounded to tens, so 944 gives 940. From 950 on there is one decimal with
    // a comma, 1240 giving 1,2, and from 10 000 on whole kilometres.
    if (metres < 950)
        return fixedText<"placeMetres">().arg(std::lround(metres / 10) * 10);
    if (metres >= 10'000)
        return fixedText<"placeKilometres">().arg(std::lround(metres / 1000));
    return fixedText<"placeKilometres">().arg(QString::number(metres / 1000, 'f', 1).replace(u'.', u','));
}

QString location_text::radiusLabel(int metres)
{
    // The division drops parts of a kilometre: 2000 gives 2, and 1500 would give 1.
    return metres < 1000 ? fixedText<"placeMetres">().arg(metres) : fixedText<"placeKilometres">().arg(metres / 1000);
}

QString location_text::ago(const std::optional<QDateTime> &time, Longest unit)
{
    // A missing time counts as 0 seconds, and a time in the future is negative; both end as "just
    // now".
    const qint64 seconds = time ? time->msecsTo(Clock::current().now()) / 1000 : 0;
    if (seconds < 15)
        return fixedText<"placeJustNow">();
    if (seconds < 60)
        return fixedText<"placeSecondsAgo">().arg(seconds);
    if (seconds < 3600)
        return fixedText<"placeMinutesAgo">().arg(seconds / 60);
    // Without leave to use days, 90 000 seconds are told as 25 hours.
    if (seconds >= 86400 && unit == Longest::days)
        return fixedText<"placeDaysAgo">().arg(seconds / 86400);
    return fixedText<"placeHoursAgo">().arg(seconds / 3600);
}

location_text::Remaining location_text::remaining(const std::optional<QDateTime> &expiry)
{
    if (!expiry)
        return {u"∞"_s, 1};
    const qint64 left = Clock::current().now().msecsTo(*expiry), minutes = left / 60'000;
    if (left < 0)
        return {u"0"_s, 0};
    // Below an hour the ring stands for 60 minutes: 30 give "30" and 0.5. The last minute still
    // reads "1", though its share is 0.
    if (minutes < 60)
        return {QString::number(std::max<qint64>(minutes, 1)), minutes / 60.0};
    // Hours are rounded up, so 61 minutes read as 2. The ring now stands for 480 minutes: 240 fill
    // half of it, and more than 480 stay at 1.
    return {fixedText<"placeHoursLeft">().arg((minutes + 59) / 60), std::min(minutes / 480.0, 1.0)};
}

QString location_text::onTheWay(const GeoPoint &from, const GeoTarget &to)
{
    const QString distance = formatDistance(from.metresTo(to.place));
    // Both values go into one arg() call, which fills them in a single pass, so a title containing
    // "%2" stays as it was typed.
    return to.title.isEmpty() ? fixedText<"placeHeadingToGoal">().arg(distance) : fixedText<"placeHeadingTo">().arg(to.title, distance);
}

QString location_text::warning(const std::optional<Checkpoint> &checkpoint, const QString &whileAhead)
{
    // Empty without a checkpoint, so callers can append the result unasked.
    if (!checkpoint)
        return {};
    return checkpoint->reachedAt ? fixedText<"placeChatWarned">() : whileAhead.arg(radiusLabel(checkpoint->radiusM));
}

/*
 * Builds the rows of the map page's card for its three states: adjusting a target, an own share,
 * and a place that is only shown. LocationMap::refresh() chooses among them and compares the
 * result with the rows before. The name of a row comes back to LocationMap::choose() on a click,
 * so the two must agree.
 */
#include "map_rows.h"

#include "location_texts.h"
#include "texts/interface_text.h"

using namespace Qt::StringLiterals;
using namespace location_text;

QList<MapRow> MapRow::whileAdjusting()
{
    return {{u"commit"_s, u"check"_s, u"unreadColor"_s, fixedText<"placeDone">(), fixedText<"placeSaveDestination">()},
            {u"cancel"_s, u"close"_s, u"primaryColor"_s, fixedText<"placeCancel">()}};
}

QList<MapRow> MapRow::ofOwn(const LiveLocation &own)
{
    QString way = fixedText<"placeTapToPick">();
    // Without a destination the row invites to pick one. With one it reads title, dot and
    // distance, followed by the warning if there is a checkpoint; an untitled destination gets a
    // general word.
    if (const auto &to = own.destination) {
        way = (to->title.isEmpty() ? fixedText<"placeGoal">() : to->title) + u" · "_s + formatDistance(own.place.metresTo(to->place))
            + warning(own.checkpoint, fixedText<"placeToWarn">());
    }
    // Only this row has a counter; the other two leave `remaining` empty.
    return {{u"extend"_s, u"share_location"_s, u"smartColor"_s, fixedText<"placeBroadcasting">(), fixedText<"placeTapToExtend">(),
             location_text::remaining(own.expiresAt).text},
            {u"destination"_s, u"flag"_s, u"warningColor"_s, fixedText<"placeWhereTo">(), way},
            {u"stop"_s, u"stop"_s, u"dangerColor"_s, fixedText<"placeStop">(), fixedText<"placeUpdated">().arg(ago(own.updatedAt, Longest::hours))}};
}

QList<MapRow> MapRow::ofShown(const LiveLocation &shown, const QString &sharer)
{
    // These texts stay for a place that was sent once or a share that has ended. A sharer whose
    // name isn't known gives way to the general title.
    MapRow row{u"route"_s, u"directions"_s, u"smartColor"_s, sharer.isEmpty() ? fixedText<"placeTitle">() : sharer, fixedText<"placeTapForRoute">()};
    if (shown.isLiveNow()) {
        // A running share tells its way or its age instead of the hint for the route.
        row.subtitle = shown.destination ? onTheWay(shown.place, *shown.destination)
                                         : fixedText<"placeLiveUpdated">().arg(ago(shown.updatedAt, Longest::hours));
        row.remaining = location_text::remaining(shown.expiresAt).text;
    }
    return {row};
}

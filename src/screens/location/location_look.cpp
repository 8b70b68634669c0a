/*
 * Works out what a location card says and which map picture it asks for. The attachment gives what
 * was sent, the live state goes before it where there is one, and completed() fills the gaps. From
 * this come the title, the subtitle by courseOf(), the time left and the address of the map.
 */
#include "location_look.h"

#include "location_texts.h"
#include "services/location/map_kit.h"
#include "texts/interface_text.h"

using namespace Qt::StringLiterals;
using namespace location_text;

namespace {

constexpr qreal mapHeight = 180;

// Fills only what is empty, so a value in the live state wins over the one that was sent.
LiveLocation completed(LiveLocation live, const LiveLocation &sent)
{
    if (!live.expiresAt)
        live.expiresAt = sent.expiresAt;
    if (!live.destination)
        live.destination = sent.destination;
    if (!live.checkpoint)
        live.checkpoint = sent.checkpoint;
    return live;
}

// The order decides: an ended share tells only the age of its last point, a destination goes
// before a checkpoint, and a checkpoint without a destination counts only once it is reached.
QString courseOf(const LiveLocation &shown, bool isLiveNow)
{
    const QString age = ago(shown.updatedAt, Longest::days);
    if (!isLiveNow)
        return fixedText<"placeLastPoint">().arg(age);
    if (shown.destination)
        return onTheWay(shown.place, *shown.destination) + warning(shown.checkpoint, fixedText<"placeWillWarn">());
    return shown.checkpoint && shown.checkpoint->reachedAt ? fixedText<"placeCheckpointPassed">() : fixedText<"placeUpdated">().arg(age);
}

} // namespace

LocationLook LocationLook::of(const Attachment &file, const std::optional<LiveLocation> &live, qreal width)
{
    Attachment told = file;
    if (live)
        told.track = {};                                    // it can be long, and the live state has read it
    // The zeros stand in for the chat, message and user ids, which the look doesn't use.
    const LiveLocation sent = LiveLocation::fromAttachment(told, 0, 0, 0).value_or(LiveLocation());
    const LiveLocation shown = live ? completed(*live, sent) : sent;
    LocationLook look;
    look.isLive = file.live;
    look.isLiveNow = file.live && (live ? live->isLiveNow() : file.isLiveNow());
    if (look.isLive) {
        look.title = look.isLiveNow ? fixedText<"placeIsLive">() : fixedText<"placeHasEnded">();
        look.subtitle = courseOf(shown, look.isLiveNow);
    } else {
        look.title = file.title.isEmpty() ? fixedText<"placeTitle">() : file.title;
        look.subtitle = file.accuracy ? fixedText<"placeAccuracy">().arg(*file.accuracy) : QString();
    }
    if (look.isLiveNow) {
        const Remaining left = location_text::remaining(shown.expiresAt);
        look.remaining = left.text;
        look.remainingShare = left.share;
    }

    // Rounding to a thousandth of a degree keeps small moves from asking for a new picture:
    // 52.5167 and 13.3777 become 52517 and 13378 in the key, and 52.517 and 13.378 as the centre.
    // The track counts in steps of five, so 10 to 14 points give the same key.
    const double north = std::round(shown.place.lat * 1000), east = std::round(shown.place.lng * 1000);
    const GeoPoint centre{north / 1000, east / 1000};
    look.mapUrl = MapKit::staticMapUrl({centre, {width, mapHeight}, file.live ? std::nullopt : std::optional(centre), shown.track});
    look.mapKey = u"floor-%1,%2-%3"_s.arg(north, 0, 'f', 0).arg(east, 0, 'f', 0).arg(shown.track.size() / 5);
    return look;
}

/*
 * Holds the live locations by message id, as told by messages, by the service's list of a chat and
 * by events, and passes news of the user's own share on to `m_own`. `m_moment` counts the starts
 * and stops told by events, and `m_switchedAt` keeps the count of the latest for each message. A
 * list that was asked for before such a switch is thereby ignored for that message. Answers that
 * arrive after the account has changed are dropped.
 */
#include "live_location_provider.h"

#include "models/message.h"
#include "position_uploads.h"
#include "providers/chat/chat_session.h"
#include "services/location/location_service.h"
#include "utils/background.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {

// Lets merge() skip what brings nothing new. If 40 points up to 10:05 are held, a list with 40
// points up to 10:04 changes nothing, but one with 42 points replaces them, older or not.
bool knowsAsMuch(const LiveLocation &held, const LiveLocation &told)
{
    const auto destination = [](const LiveLocation &one) { return one.destination ? std::optional(one.destination->place.lat) : std::nullopt; };
    const auto reached = [](const LiveLocation &one) { return one.checkpoint ? one.checkpoint->reachedAt : std::nullopt; };
    return held.updatedAt >= told.updatedAt && held.active == told.active && held.track.size() == told.track.size()
        && destination(held) == destination(told) && reached(held) == reached(told);
}

// Another device has extended it just before it ran out here.
bool isExtended(const LiveLocation &held, const LiveLocation &started)
{
    // A share that ended at 12:00 is extended by a start that runs until 13:00 or names no end,
    // but not by one that ends at 12:00 too.
    return !held.active && held.expiresAt && (!started.expiresAt || *started.expiresAt > *held.expiresAt);
}

// The way as the service has it, and the newest positions of this machine, of which it has yet to hear.
QList<TrackPoint> withUnsent(const QList<TrackPoint> &told, const QList<TrackPoint> &own)
{
    const auto isLastTold = [&told](const TrackPoint &point) { return !told.isEmpty() && point.place.metresTo(told.last().place) < 1; };
    // Searched from the back, so that on a way that passes a place twice only what follows the
    // later visit is added. With A B told and A B C D held, the match is B, two points from the
    // end, and C D are appended. Without a match the told way stands alone.
    const auto sent = std::find_if(own.rbegin(), own.rend(), isLastTold);
    return sent == own.rend() ? told : told + own.last(std::distance(own.rbegin(), sent));
}

// From an event that doesn't name all that a record needs.
LiveLocation movedBy(LiveLocation held, const QJsonObject &payload)
{
    // A coordinate that is missing keeps its held value, as do the other fields; a missing time
    // becomes the present.
    held.place = {LiveLocation::parseNum(payload["lat"_L1]).value_or(held.place.lat),
                  LiveLocation::parseNum(payload["lng"_L1]).value_or(held.place.lng)};
    if (const auto accuracy = wholeNumberAt(payload, "accuracy_m"_L1))
        held.accuracyM = *accuracy;
    if (const auto heading = LiveLocation::parseNum(payload["heading"_L1]))
        held.heading = heading;
    if (const auto expiry = json::time(payload["expires_at"_L1]))
        held.expiresAt = expiry;
    held.updatedAt = json::time(payload["updated_at"_L1]).value_or(Clock::current().now());
    return held;
}

} // namespace

std::optional<qint64> wholeNumberAt(const QJsonObject &payload, QLatin1StringView key)
{
    // Only a JSON number is taken; the same digits in a string give null.
    return payload[key].isDouble() ? json::looseInt(payload[key]) : std::nullopt;
}

LiveLocationProvider::LiveLocationProvider(const Ports &ports) : m_ports(ports) {}
LiveLocationProvider::~LiveLocationProvider() = default;

std::optional<LiveLocation> LiveLocationProvider::of(qint64 messageId) const
{
    const auto found = m_locations.find(messageId);
    return found == m_locations.end() ? std::nullopt : std::optional(*found);
}

// Those that are live now, the latest update first.
QList<LiveLocation> LiveLocationProvider::inChat(qint64 chatId) const
{
    QList<LiveLocation> running;
    for (const LiveLocation &location : m_locations) {
        if (location.chatId == chatId && location.isLiveNow())
            running.append(location);
    }
    std::ranges::stable_sort(running, std::greater(), &LiveLocation::updatedAt);
    return running;
}

void LiveLocationProvider::seed(const Message &message)
{
    const auto file = std::ranges::find_if(message.attachments, &Attachment::isLocation);
    if (file == message.attachments.end() || message.id <= 0)
        return;
    const auto held = m_locations.constFind(message.id);    // an event can be quicker than its message
    // A message loaded later can carry an older state than an event has brought: with 10:05 held,
    // an attachment of 10:03 is ignored. One without a time is taken.
    const bool isNews = held == m_locations.cend() || !file->updatedAt || held->updatedAt < *file->updatedAt;
    if (isNews)
        m_locations.insert(message.id, *LiveLocation::fromAttachment(*file, message.chatId, message.id, message.userId));
    const LiveLocation known = m_locations.value(message.id);
    if (!message.forwardedFrom)                             // the user is the author of a copy of somebody else's share
        offer(known);
    if (isNews && known.isLiveNow())
        emit seeded();
}

QCoro::Task<> LiveLocationProvider::loadChat(qint64 chatId)
{
    const Turn account = m_account.current();
    // Taken before the request goes out, so that merge() can recognise switches made during the
    // wait.
    const quint64 askedAt = m_moment;
    try {
        const QList<QJsonObject> listed = co_await m_ports.service.liveLocations(chatId);
        if (account.isCurrent())
            merge(chatId, listed, askedAt);
    } catch (const std::exception &failure) {
        DebugLogService::general(u"live-location loadChat(%1) failed: %2"_s.arg(chatId).arg(QString::fromUtf8(failure.what())));
    }
}

// Many positions may come at once, as after a pause, and each of them asks. Those that come while an answer is on its way
// ask once more, together: it may not know of them.
QCoro::Task<> LiveLocationProvider::readTracks(qint64 chatId)
{
    if (m_readingTracks.contains(chatId)) {
        m_readingTracks[chatId] = true;
        co_return;
    }
    const Turn account = m_account.current();
    do {
        // Lowered before each read, so a mark found afterwards was set during it. If five
        // positions ask in a burst, the first one reads and the other four cause one more read
        // together.
        m_readingTracks[chatId] = false;
        co_await loadChat(chatId);
        if (!account.isCurrent())
            co_return;
    } while (m_readingTracks.value(chatId));
    m_readingTracks.remove(chatId);
}

void LiveLocationProvider::merge(qint64 chatId, const QList<QJsonObject> &listed, quint64 askedAt)
{
    bool isChanged = false;
    // Signals once at the end, after the offers below, however many locations have changed.
    const auto tell = qScopeGuard([&] {
        if (isChanged)
            emit changed();
    });
    // If the list was asked for at moment 4 and a stop came as moment 5, the list may still show
    // the share as running. It is then neither taken over nor used to end anything.
    const auto isOutdated = [&](qint64 id) { return m_switchedAt.value(id) > askedAt; };
    QList<qint64> seen;
    for (const QJsonObject &object : listed) {
        auto told = LiveLocation::fromJson(object, chatId);
        if (!told || isOutdated(told->id))
            continue;
        seen.append(told->id);
        if (isOwn(told->id)) {                              // else the next position would bring back the shorter way
            told->track = m_own->track = withUnsent(told->track, m_own->track);
            followOwn(*told);
        }
        if (const auto held = of(told->id); !held || !knowsAsMuch(*held, *told)) {
            m_locations.insert(told->id, *told);
            isChanged = true;
        }
    }
    // An active share of this chat that the list leaves out has ended, unless it was switched
    // after the question: a share that has just started can't be in an older list.
    for (const qint64 id : m_locations.keys()) {
        LiveLocation &held = m_locations[id];
        if (held.chatId != chatId || !held.active || seen.contains(id) || isOutdated(id))
            continue;
        held.active = false;
        isChanged = true;
        if (isOwn(id))                                      // a machine that stands still would never hear a refusal
            endOwn();
    }
    for (const qint64 id : seen)                            // in place of one that has just ended, too
        offer(m_locations[id]);
}

void LiveLocationProvider::onEvent(const QString &kind, const QJsonObject &payload)
{
    const auto id = wholeNumberAt(payload, "message_id"_L1);
    if (!id)
        return;
    if (kind == "started"_L1 || kind == "updated"_L1) {
        if (!takePosition(*id, kind == "started"_L1, payload))
            return;
    } else if (kind == "stopped"_L1) {
        // Noted even for a location that isn't held, or a list asked for earlier would bring it
        // back as running.
        m_switchedAt[*id] = ++m_moment;
        if (m_locations.contains(*id))
            m_locations[*id].active = false;
        if (isOwn(*id))
            endOwn();
    } else if ((kind != "destination"_L1 && kind != "checkpoint"_L1) || !takeMark(*id, kind, payload[kind])) {
        // An unknown kind, or a mark for a location that isn't held: nothing has changed, so
        // nothing is signalled.
        return;
    }
    emit changed();
}

bool LiveLocationProvider::takePosition(qint64 messageId, bool isStart, const QJsonObject &payload)
{
    const auto held = of(messageId);
    // Null if the payload lacks what a record needs; it can then only move a location that is
    // already held.
    auto next = LiveLocation::fromJson(payload);
    const bool isWhole = next.has_value();
    if (!isWhole && !held)
        return false;
    // The log tells once more what the socket has told. Of an old start only its end counts, while that lies ahead.
    const bool isOld = isWhole && held && held->updatedAt > next->updatedAt && !(isStart && isExtended(*held, *next));
    // With 12:05 held, a repeated update of 12:00 is dropped. A repeated start of 12:00 that ends
    // at 13:00 goes on if the share is running and 13:00 lies ahead: the position of 12:05 stays
    // and the end becomes 13:00.
    if (isOld && (!isStart || !held->active || !next->isLiveNow()))
        return false;
    if (isOld) {
        const auto end = next->expiresAt;
        next = held;
        next->expiresAt = end;
    } else if (!isWhole) {
        next = movedBy(*held, payload);
    } else if (!held) {
        next->track = next->trackWith(next->updatedAt, next->place);
    } else {
        next->track = held->trackWith(next->updatedAt, next->place);
        // A position without marks doesn't remove them; they change through takeMark().
        if (!next->destination)
            next->destination = held->destination;
        if (!next->checkpoint)
            next->checkpoint = held->checkpoint;
    }
    next->active = true;
    m_locations.insert(messageId, *next);
    // Plain updates aren't counted: they neither start nor end a share, so a list on its way stays
    // usable.
    if (isStart)
        m_switchedAt[messageId] = ++m_moment;
    const auto length = isWhole && !isOld ? wholeNumberAt(payload, "track_len"_L1) : std::nullopt;
    // A difference of more than two points means that some were missed. With a `track_len` of 40,
    // a held track of 38 passes, while one of 37 is read from the service.
    if (length && std::abs(*length - next->track.size()) > 2)
        inBackground(readTracks(next->chatId));
    if (isOwn(messageId))
        followOwn(*next);
    // A start of the user's own share may be an extension from elsewhere, so its deadline moves
    // with it.
    if (isStart && isOwn(messageId)) {
        m_own->expiresAt = next->expiresAt;
        armDeadline();
    }
    return true;
}

bool LiveLocationProvider::takeMark(qint64 messageId, const QString &kind, const QJsonValue &mark)
{
    const auto held = m_locations.find(messageId);
    if (held == m_locations.end())
        return false;
    // What the event carries replaces the mark, so one that can't be read as a mark clears it.
    if (kind == "destination"_L1)
        held->destination = GeoTarget::fromJson(mark);
    else
        held->checkpoint = Checkpoint::fromJson(mark);
    // The own share is a separate copy, which would otherwise keep the old mark.
    if (isOwn(messageId))
        m_own = *held;
    return true;
}

QCoro::Task<bool> LiveLocationProvider::ensurePermission()
{
    using enum PositionSource::Permission;
    PositionSource &positions = m_ports.positions;
    if (!positions.isSwitchedOn())
        co_return false;
    auto permission = positions.permission();
    // The user is asked only after a denial; other states are taken as they are. With positioning
    // switched off nobody is asked.
    if (permission == denied)
        permission = co_await positions.requestPermission();
    co_return permission == always || permission == whileInUse;
}

QCoro::Task<std::optional<Position>> LiveLocationProvider::currentPosition()
{
    PositionSource &positions = m_ports.positions;
    const bool isAllowed = co_await ensurePermission();
    if (!isAllowed)
        co_return std::nullopt;
    const auto now = co_await positions.current(12s);
    // Without a fresh position the last known one serves, which may be old or missing too.
    co_return now ? now : positions.lastKnown();
}

void LiveLocationProvider::forgetAccount()
{
    // Comes first, so that lists still on their way are dropped. A waiting readTracks() then
    // leaves without removing its entry, which is why `m_readingTracks` is cleared here.
    m_account.next();
    m_untoldStops.stop();
    m_next = 0;
    endOwn();
    m_locations.clear();
    m_switchedAt.clear();
    m_stopped.clear();
    m_readingTracks.clear();
    // Signalled last, when listeners find nothing of the old account's locations.
    emit changed();
}

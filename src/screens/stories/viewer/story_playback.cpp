/*
 * Walks through the items of a sequence with at most one bound medium and a countdown for it.
 * Whatever may change whether the item runs, be it the medium, a hold, a pause or the sequence,
 * ends in steer(), which works the state out anew and passes it to medium and countdown. The end
 * of the countdown calls next(), which binds the following item or stops and emits finished().
 * Without a medium, steer() returns at once.
 */
#include "story_playback.h"

#include "providers/media/audio_focus.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "services/stories/stories_service.h"
#include "story_sequence.h"
#include "utils/background.h"

// The sequence must have at least one item, or the upper bound of the clamp would be -1 and lie
// below the lower one. An initial index of 7 among 3 items becomes 2.
StoryPlayback::StoryPlayback(StorySequence &sequence, SessionProviders &providers)
    : m_sequence(sequence), m_providers(providers), m_index(std::clamp(sequence.reel().initialIndex, 0, sequence.count() - 1))
{
    connect(&sequence, &StorySequence::changed, this, &StoryPlayback::followSequence);
    connect(&m_countdown, &StoryCountdown::ended, this, &StoryPlayback::next);
}

int StoryPlayback::count() const
{
    return m_sequence.count();
}

void StoryPlayback::start()
{
    takeSound();
    bind(m_index);
}

void StoryPlayback::stop()
{
    if (!m_media)
        return;
    m_countdown.setRunning(false);
    m_media.reset();
    emit itemChanged();
}

// From item to item

void StoryPlayback::next()
{
    if (!m_media)
        return;
    if (const auto following = neighbour(1)) {
        bind(*following);
        return;
    }
    stop();
    emit finished();
}

void StoryPlayback::previous()
{
    if (!m_media)
        return;
    if (const auto before = neighbour(-1))
        bind(*before);
    else
        restart();
}

std::optional<int> StoryPlayback::neighbour(int step) const
{
    // Withdrawn items are stepped over: from index 2, with 3 withdrawn, a step of 1 leads to 4.
    // Nothing is returned when the end is reached first.
    for (int index = m_index + step; index >= 0 && index < count(); index += step) {
        if (!m_sequence.isWithdrawnAt(index))
            return index;
    }
    return std::nullopt;
}

void StoryPlayback::bind(int index)
{
    // The assignment destroys the old medium, which pauses its player, before load() below asks
    // for anything new.
    m_media = std::make_unique<StoryMedia>(m_sequence.at(index), m_providers.films);
    m_index = index;
    m_isPending = m_sequence.isPendingAt(index);
    m_isPlaying = m_isMarked = false;
    m_holds.subtract({Outvoiced, Draft});                   // these concern what was shown until now
    m_countdown.rewind();
    // Connected before load(), which emits changed at once for a missing local file; steer() must
    // hear that to skip the item.
    connect(m_media.get(), &StoryMedia::changed, this, &StoryPlayback::steer);
    emit itemChanged();
    markViewed();
    m_media->load();
    m_media->setSeen(!m_isAway);
}

// Its author isn't told of somebody who hasn't unlocked the program yet.
void StoryPlayback::markViewed()
{
    const qint64 id = m_sequence.idAt(m_index);
    // The order counts: while Unseen holds, m_isMarked stays untouched, so that the call from
    // setHeld() still gets through when the hold ends. An id below 1 has nothing that the service
    // could mark.
    if (m_holds.contains(Unseen) || std::exchange(m_isMarked, true) || id < 1)
        return;
    inBackground(m_providers.stories.service.markViewed(id));
    if (!m_sequence.reel().isOwn)
        m_providers.stories.feed.applyViewed(id, true);
}

void StoryPlayback::restart()
{
    m_holds.subtract({Outvoiced, Draft});
    m_countdown.rewind();
    m_media->rewind();
    steer();
}

void StoryPlayback::followSequence()
{
    if (!m_media)
        return;
    const bool wasPending = std::exchange(m_isPending, m_sequence.isPendingAt(m_index));
    // Only the end of an upload needs more than steer(). If the item is still equal, its medium is
    // kept and starts over for its counted run; if it differs, a new medium is bound.
    if (!wasPending || m_isPending)
        steer();
    else if (m_media->item() == m_sequence.at(m_index))
        restart();
    else
        bind(m_index);
}

// What was deleted meanwhile stays while the user is busy with it.
bool StoryPlayback::isSkipped() const
{
    return m_media->isBroken() || (!isPaused() && m_sequence.isWithdrawnAt(m_index));
}

// Not at once: it may be the medium itself that is speaking.
void StoryPlayback::skipSoon()
{
    // Several calls may be queued for one medium. The first that skips destroys it, and the others
    // find a null pointer instead of skipping the next item as well. isSkipped() is asked again
    // because a hold may have come in between.
    QMetaObject::invokeMethod(this, [this, media = QPointer(m_media.get())] {
        if (media && isSkipped())
            next();
    }, Qt::QueuedConnection);
}

// Running and waiting

void StoryPlayback::setHeld(Hold hold, bool isHeld)
{
    if (isHeld == m_holds.contains(hold))
        return;
    if (isHeld) {
        m_holds.insert(hold);
    } else {
        m_holds.remove(hold);
        // The end of any hold lifts Outvoiced, too: a press and release brings back a film that
        // gave way to another sound.
        m_holds.remove(Outvoiced);
        if (hold == Press || hold == Pinch)                 // who lets go wants it to go on
            m_holds.remove(Draft);
        if (hold == Unseen && m_media)
            markViewed();
    }
    steer();
}

void StoryPlayback::setAway(bool isAway)
{
    m_isAway = isAway;
    if (m_media)
        m_media->setSeen(!isAway);
}

StoryPlayback::Pause StoryPlayback::pause()
{
    ++m_pauses;
    steer();
    // A shared_ptr runs its deleter even for a null pointer, so the count goes down when the last
    // copy is dropped. That may be after the playback has gone, hence the QPointer.
    return Pause(nullptr, [self = QPointer(this)](void *) {
        if (!self)
            return;
        --self->m_pauses;
        self->steer();
    });
}

void StoryPlayback::steer()
{
    if (!m_media)
        return;
    if (isSkipped())
        skipSoon();
    const bool wasPlaying = std::exchange(m_isPlaying, m_media->isReady() && !isPaused() && !isSkipped());
    // The sound is taken only on the step from standing to playing; pictures leave it to whoever
    // has it.
    if (m_isPlaying && !wasPlaying && m_media->isFilm())
        takeSound();
    m_media->setLooping(m_isPending);
    m_media->setPlaying(m_isPlaying);
    // While the film is stalled its duration may read 0, so the countdown keeps the one it has and
    // merely stands still. A pending item loops without any countdown.
    if (!m_media->isStalled())
        m_countdown.setDuration(m_media->duration());
    m_countdown.setRunning(m_isPlaying && !m_isPending && !m_media->isStalled());
}

void StoryPlayback::takeSound()
{
    m_providers.audioFocus.take(*this, [this] { setHeld(Outvoiced, true); });
}

/*
 * Keeps the viewers of the own story that is shown. follow() is the centre: it runs when the
 * sequence or the item changes and after each fetch, takes over the story and its counts, decides
 * whether to ask the service, and lets show() fill the models. Lists are remembered by story, so
 * coming back to one shows what is known at once. For other people's reels nothing is connected,
 * so there is no story and open() does nothing.
 */
#include "story_audience.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/people/nickname_provider.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "services/stories/stories_service.h"
#include "story_people.h"
#include "story_playback.h"
#include "story_sequence.h"
#include "utils/background.h"

StoryAudience::StoryAudience(const StorySequence &sequence, StoryPlayback &playback, SessionProviders &providers)
    : m_sequence(sequence), m_playback(playback), m_providers(providers)
{
    if (!sequence.reel().isOwn)
        return;
    connect(&sequence, &StorySequence::changed, this, &StoryAudience::follow);
    connect(&playback, &StoryPlayback::itemChanged, this, &StoryAudience::follow);
}

void StoryAudience::open()
{
    // The story is tested first, so the flag isn't set when there is nothing to open.
    if (m_story.id == 0 || std::exchange(m_isOpen, true))
        return;
    m_playback.setHeld(StoryPlayback::Audience, true);
    // Asks even if the list seems complete. A QCoro task starts at once, so the request is counted
    // by the time show() makes QML read isLoading again.
    inBackground(fetch(m_story.id));
    show();
}

void StoryAudience::close()
{
    if (!std::exchange(m_isOpen, false))
        return;
    m_playback.setHeld(StoryPlayback::Audience, false);
    emit changed();
}

void StoryAudience::follow()
{
    const int index = m_playback.index();
    // A story that has vanished from the sequence while its id is still the shown one is kept as
    // last known.
    const Story story = m_sequence.storyAt(index).value_or(m_sequence.idAt(index) == m_story.id ? m_story : Story());
    const bool isAnother = std::exchange(m_story, story).id != story.id;
    m_viewCount = story.viewCount;
    const QList<StoryWatcher> watchers = m_known.value(m_story.id).watchers.value_or(QList<StoryWatcher>());
    // The larger count wins: with 1 like in the feed and 3 in the list, 3 are shown.
    m_likeCount = std::max(story.likeCount, int(std::ranges::count(watchers, true, &StoryWatcher::hasLiked)));      // no event tells the feed of likes
    // Coming to a story allows one more request, even if its list fell short last time.
    if (isAnother)
        m_known[m_story.id].askedAtCount = 0;
    if (m_story.id != 0 && ((isAnother && m_isOpen) || isBehind()))
        inBackground(fetch(m_story.id));
    show();
}

// With 5 views and a list of 3, it is behind if last asked at 4 views, but not if asked at 5. A
// story without views isn't asked for at all.
bool StoryAudience::isBehind() const
{
    const Known known = m_known.value(m_story.id);
    return known.requests == 0 && known.askedAtCount < m_viewCount && (!known.watchers || known.watchers->size() < m_viewCount);
}

bool StoryAudience::isLoading() const
{
    const Known known = m_known.value(m_story.id);
    return !known.watchers && known.requests > 0;
}

QCoro::Task<> StoryAudience::fetch(qint64 storyId)
{
    const Turn life = m_life.current();
    // Noted before the reply, so a failed request isn't repeated until the count rises or the
    // story is entered again.
    m_known[storyId].askedAtCount = m_viewCount;
    // A count and not a flag, since open() may ask while another request is on its way.
    ++m_known[storyId].requests;
    try {
        const auto entries = co_await m_providers.stories.service.getViewers(storyId);
        if (life.isCurrent())
            m_known[storyId].watchers = named(StoryWatcher::listOf(entries));
    } catch (const std::exception &error) {
        qInfo("[StoryViewer] the viewers of %lld are unknown: %s", static_cast<long long>(storyId), error.what());
    }
    if (!life.isCurrent())
        co_return;
    // Has to precede follow(), as isBehind waits for 0 requests; views that came in meanwhile then
    // lead to the next fetch.
    --m_known[storyId].requests;
    follow();
}

QList<StoryWatcher> StoryAudience::named(QList<StoryWatcher> watchers) const
{
    for (StoryWatcher &watcher : watchers) {
        watcher.name = m_providers.nicknames.displayName(watcher.id, watcher.name);
        watcher.avatarUrl = story_people::avatarOf(m_providers.chat.list(), watcher.id, watcher.avatarUrl);
    }
    return watchers;
}

void StoryAudience::show()
{
    constexpr int mostViewsForFaces = 5, mostFaces = 4;
    const QList<StoryWatcher> watchers = m_known.value(m_story.id).watchers.value_or(QList<StoryWatcher>());
    // With 5 views the 4 newest faces are shown, with 6 none.
    QList<StoryWatcher> newest = m_viewCount <= mostViewsForFaces ? watchers : QList<StoryWatcher>();
    std::ranges::stable_sort(newest, std::greater(), &StoryWatcher::viewedAt);
    m_faces.show(newest.mid(0, mostFaces));
    // A closed list isn't refilled; open() does that through show().
    if (m_isOpen)
        m_rows.show(watchers);
    emit changed();
}

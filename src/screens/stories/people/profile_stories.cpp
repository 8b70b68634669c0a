#include "profile_stories.h"

#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "screens/stories/viewer/story_viewer.h"
#include "services/stories/stories_service.h"
#include "utils/background.h"
#include "utils/clock.h"

void ProfileStories::setUserId(qint64 userId)
{
    if (std::exchange(m_userId, userId) == userId)
        return;
    show({});
    emit userIdChanged();
    inBackground(load());
}

QCoro::Task<> ProfileStories::load()
{
    const Turn turn = m_loads.next();
    if (m_userId == 0)
        co_return;
    try {
        const QList<Story> stories = co_await engineObject<SessionProviders>(qmlEngine(this))->stories.service.getUserStories(m_userId);
        if (turn.isCurrent())
            show(stories);
    } catch (const std::exception &error) {
        qInfo("the stories of a card are unknown: %s", error.what());
    }
}

void ProfileStories::show(const QList<Story> &stories)
{
    m_stories = stories;
    QList<ProfileStoryTile> tiles;
    for (const Story &story : stories)
        tiles.prepend({story.id, story.fullThumbnailUrl(), story.isVideo(), story.expiresAt < Clock::current().now(), story.viewCount});
    m_tiles.show(tiles);
}

void ProfileStories::open(int tile)
{
    inBackground(watch(int(m_stories.size()) - tile - 1));
}

QCoro::Task<> ProfileStories::watch(int index)
{
    const QPointer<ProfileStories> self(this);
    StoryViewer &viewer = *engineObject<StoryViewer>(qmlEngine(this));
    const StoryReel reel = viewer.reelOf(m_userId, m_stories, index);
    co_await viewer.open(reel);
    if (self)
        co_await load();
}

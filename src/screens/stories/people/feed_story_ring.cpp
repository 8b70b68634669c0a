#include "feed_story_ring.h"

#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "widgets/engine/engine_object.h"

void FeedStoryRing::componentComplete()
{
    StoryRingPainter::componentComplete();
    m_feed = &engineObject<SessionProviders>(qmlEngine(this))->stories.feed;
    connect(m_feed, &StoriesFeedProvider::changed, this, &FeedStoryRing::follow);
    follow();
}

void FeedStoryRing::setUserId(qint64 userId)
{
    set(m_userId, userId, &FeedStoryRing::userIdChanged);
    if (m_feed)
        follow();
}

void FeedStoryRing::follow()
{
    QList<bool> viewed;
    if (const auto group = m_feed->groupForUser(m_userId))
        std::ranges::transform(group->stories, std::back_inserter(viewed), &Story::viewedByMe);
    setViewedFlags(viewed);
    setSegmentCount(int(viewed.size()));
}

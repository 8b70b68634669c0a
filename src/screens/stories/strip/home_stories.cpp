#include "home_stories.h"

#include "providers/account/auth_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "providers/stories/stories_upload_provider.h"
#include "screens/stories/viewer/story_people.h"
#include "screens/stories/viewer/story_viewer.h"
#include "theme/motion.h"
#include "utils/background.h"

static constexpr qsizetype pileSize = 4;

void HomeStories::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    const Stories &stories = m_providers->stories;
    connect(&stories.feed, &StoriesFeedProvider::changed, this, &HomeStories::showPeople);
    connect(&m_providers->auth, &AuthProvider::changed, this, &HomeStories::showPeople);
    connect(&stories.feed, &StoriesFeedProvider::changed, this, &HomeStories::showOwn);
    connect(&stories.uploads, &StoriesUploadProvider::changed, this, &HomeStories::showOwn);
    showPeople();
    showOwn();
}

void HomeStories::componentComplete()
{
    if (m_providers->auth.user())
        inBackground(m_providers->stories.feed.refresh());
}

qreal HomeStories::heightFactor(qreal shown) const
{
    static const QEasingCurve curve = Motion::easeOut();
    return curve.valueForProgress(shown);
}

void HomeStories::showPeople()
{
    QList<StoryStripItem> entries;
    for (const StoryGroup &group : m_providers->stories.feed.contactGroups())
        entries.append(entryOf(group));
    m_pile.show(entries.mid(0, pileSize));
    const User me = m_providers->auth.user().value_or(User());
    entries.prepend({.isOwn = true, .name = me.name, .avatarUrl = me.fullAvatarUrl()});
    m_entries.show(entries);
}

StoryStripItem HomeStories::entryOf(const StoryGroup &group) const
{
    StoryStripItem entry{.id = group.user.id, .name = group.user.name,
                         .avatarUrl = story_people::avatarOf(m_providers->chat.list(), group.user.id, group.user.avatar)};
    for (const Story &story : group.stories)
        entry.viewedFlags.append(story.viewedByMe);
    return entry;
}

void HomeStories::showOwn()
{
    const Stories &stories = m_providers->stories;
    const OwnStoryRing own = OwnStoryRing::of(int(stories.feed.ownGroup().value_or(StoryGroup()).stories.size()), stories.uploads.tasks());
    if (std::exchange(m_own, own) != own)
        emit ownChanged();
}

void HomeStories::watch(qint64 userId)
{
    const std::optional<StoryGroup> group = m_providers->stories.feed.groupForUser(userId);
    if (!group || group->stories.isEmpty())
        return;
    play({.items = StoryReel::itemsOf(group->stories), .initialIndex = group->firstUnviewedIndex(), .authorUserId = userId});
}

void HomeStories::watchOwn()
{
    const Stories &stories = m_providers->stories;
    const StoryReel reel = strip_look::ownReel(stories.feed.ownGroup().value_or(StoryGroup()).stories, stories.uploads.tasks());
    if (reel.items.isEmpty())
        emit newStoryWanted();
    else
        play(reel);
}

void HomeStories::play(const StoryReel &reel)
{
    setOpen(false);
    inBackground(engineObject<StoryViewer>(qmlEngine(this))->open(reel));
}

void HomeStories::publish(const QVariant &story)
{
    inBackground(enqueue(story.value<StoryEditResult>()));
}

QCoro::Task<> HomeStories::enqueue(StoryEditResult story)
{
    const Turn life = m_life.current();
    co_await m_providers->stories.uploads.enqueue(story);
    if (life.isCurrent())
        setOpen(true);                      // the own ring tells how it goes on
}

void HomeStories::setOpen(bool isOpen)
{
    if (std::exchange(m_isOpen, isOpen) != isOpen)
        emit openChanged();
}

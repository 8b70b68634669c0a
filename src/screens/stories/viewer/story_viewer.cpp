#include "story_viewer.h"

#include "providers/chat/chat_provider.h"
#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "services/stories/stories_service.h"
#include "story_viewing.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/pages/navigator.h"
#include "widgets/toast/app_toast.h"

#include <QQuickItem>

using namespace Qt::StringLiterals;

namespace {

std::optional<int> indexOf(const QList<Story> &stories, qint64 storyId)
{
    const auto found = std::ranges::find(stories, storyId, &Story::id);
    return found == stories.end() ? std::nullopt : std::optional(int(found - stories.begin()));
}

} // namespace

StoryViewer::StoryViewer(SessionProviders &providers, Navigator &navigator, AppToast &toast, QObject *parent)
    : QObject(parent), m_providers(providers), m_navigator(navigator), m_toast(toast)
{
}

QCoro::Task<> StoryViewer::open(StoryReel reel)
{
    m_openings.next();
    if (reel.items.isEmpty())
        co_return;
    auto *viewing = new StoryViewing(reel, StorySurroundings(m_providers, m_toast), m_navigator);
    viewing->setParent(this);                               // until its screen takes it
    const Deferred<> ending = viewing->ending();
    m_navigator.showPopup(u"StoryViewerScreen"_s, {{u"viewing"_s, QVariant::fromValue(viewing)}});
    co_await ending;
}

StoryReel StoryViewer::reelOf(qint64 authorId, const QList<Story> &stories, int initialIndex) const
{
    return {StoryReel::itemsOf(stories), initialIndex, authorId == m_providers.chat.session().currentUserId, authorId};
}

bool StoryViewer::openStoriesFor(qint64 userId, qint64 storyId)
{
    const auto group = m_providers.stories.feed.groupForUser(userId);
    if (!group || group->stories.isEmpty())
        return false;
    inBackground(open(reelOf(userId, group->stories, indexOf(group->stories, storyId).value_or(group->firstUnviewedIndex()))));
    return true;
}

void StoryViewer::openAnswered(qint64 authorId, qint64 storyId, QQuickItem *place)
{
    if (authorId != 0 && storyId != 0)
        inBackground(fetchAnswered(authorId, storyId, place));
}

QCoro::Task<> StoryViewer::fetchAnswered(qint64 authorId, qint64 storyId, QPointer<QQuickItem> place)
{
    const Turn opening = m_openings.next();
    QList<Story> stories;
    try {
        stories = co_await m_providers.stories.service.getUserStories(authorId);
    } catch (const std::exception &error) {
        qInfo("[StoryViewer] the stories of %lld are unknown: %s", static_cast<long long>(authorId), error.what());
    }
    if (!opening.isCurrent() || !place || !place->isVisible())
        co_return;
    if (const auto index = indexOf(stories, storyId))
        inBackground(open(reelOf(authorId, stories, *index)));
    else
        m_toast.show(fixedText<"answeredStoryIsGone">());
}

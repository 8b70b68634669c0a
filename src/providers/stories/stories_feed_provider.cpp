#include "stories_feed_provider.h"

#include "services/chat/user_patch.h"
#include "services/stories/stories_service.h"
#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "utils/background.h"

using namespace Qt::Literals::StringLiterals;

namespace {

using Groups = QList<StoryGroup>;

constexpr int mostLikes = 1 << 30;

template<typename List>
auto *groupOf(List &groups, qint64 authorId)
{
    const auto found = std::ranges::find(groups, authorId, [](const StoryGroup &group) { return group.user.id; });
    return found == groups.end() ? nullptr : &*found;
}

bool changeStory(Groups &groups, qint64 storyId, const std::function<bool(Story &, StoryGroup &)> &change)
{
    for (StoryGroup &group : groups) {
        const auto story = std::ranges::find(group.stories, storyId, &Story::id);
        if (story != group.stories.end())
            return change(*story, group);
    }
    return false;
}

void noteWhatIsUnviewed(StoryGroup &group)
{
    group.hasUnviewed = !group.isSelf && !std::ranges::all_of(group.stories, &Story::viewedByMe);
}

qint64 latestTimeOf(const StoryGroup &group)
{
    qint64 latest = 0;
    for (const Story &story : group.stories)
        latest = std::max(latest, story.createdAt.toMSecsSinceEpoch());
    return latest;
}

} // namespace

QList<StoryGroup> StoriesFeedProvider::contactGroups() const
{
    Groups others = m_groups;
    others.removeIf([](const StoryGroup &group) { return group.isSelf; });
    std::ranges::stable_sort(others, std::greater(), latestTimeOf);
    return others;
}

std::optional<StoryGroup> StoriesFeedProvider::ownGroup() const
{
    const auto own = std::ranges::find(m_groups, true, &StoryGroup::isSelf);
    return own == m_groups.end() ? std::nullopt : std::optional(*own);
}

std::optional<StoryGroup> StoriesFeedProvider::groupForUser(qint64 userId) const
{
    const StoryGroup *group = groupOf(m_groups, userId);
    return group ? std::optional(*group) : std::nullopt;
}

std::optional<Story> StoriesFeedProvider::story(qint64 storyId) const
{
    for (const StoryGroup &group : m_groups) {
        const auto found = std::ranges::find(group.stories, storyId, &Story::id);
        if (found != group.stories.end())
            return *found;
    }
    return std::nullopt;
}

QCoro::Task<> StoriesFeedProvider::refresh()
{
    const Turn account = m_accounts.current();
    const quint64 reading = ++m_lastReading;
    m_readings.insert(reading, {});
    emit changed();
    std::optional<Groups> read;
    try {
        read = co_await m_service.getFeed();
    } catch (const std::exception &failure) {
        DebugLogService::api(u"stories not read: "_s + QString::fromUtf8(failure.what()));
        if (account.isCurrent() && isPassing(std::current_exception())) {
            m_service.api().askLater(account, [this, reading] {
                if (reading == m_lastReading)
                    inBackground(refresh());
            });
        }
    }
    if (!account.isCurrent())
        co_return;
    if (read && m_readings.contains(reading)) {
        for (const Change &change : m_readings.value(reading))
            change(*read);
        m_groups = *read;
        m_readings.erase(m_readings.cbegin(), m_readings.constFind(reading));       // those asked for earlier know less
    }
    m_readings.remove(reading);
    emit changed();
}

void StoriesFeedProvider::reset()
{
    m_accounts.next();
    m_readings.clear();
    m_groups.clear();
    emit changed();
}

void StoriesFeedProvider::applyCreated(const Story &story)
{
    const bool isKnownAuthor = apply([story](Groups &groups) {
        StoryGroup *group = groupOf(groups, story.userId);
        if (!group)
            return false;
        Story told = story;
        const auto known = std::ranges::find(group->stories, story.id, &Story::id);
        if (known != group->stories.end()) {
            told.viewedByMe |= known->viewedByMe;
            group->stories.erase(known);
        }
        group->stories = StoryGroup::sortChrono(group->stories << told);
        noteWhatIsUnviewed(*group);
        return true;
    });
    if (!isKnownAuthor)
        inBackground(refresh());
}

void StoriesFeedProvider::applyUpdated(const Story &story)
{
    apply([story](Groups &groups) {
        return changeStory(groups, story.id, [&story](Story &known, StoryGroup &) {
            known = story;
            return true;
        });
    });
}

void StoriesFeedProvider::applyViewed(qint64 storyId, bool viewedByMe)
{
    const auto viewing = [storyId, viewedByMe](int views) {
        return [=](Groups &groups) {
            return changeStory(groups, storyId, [=](Story &story, StoryGroup &group) {
                story.viewCount += views;
                story.viewedByMe |= viewedByMe;
                noteWhatIsUnviewed(group);
                return true;
            });
        };
    };
    repeatOnAnswers(viewing(0));            // they may have counted this view
    if (viewing(1)(m_groups))
        emit changed();
}

void StoriesFeedProvider::applyDeleted(qint64 storyId, qint64 authorId)
{
    apply([storyId, authorId](Groups &groups) {
        StoryGroup *group = groupOf(groups, authorId);
        if (!group)
            return false;
        group->stories.removeIf([storyId](const Story &story) { return story.id == storyId; });
        if (group->stories.isEmpty())
            groups.removeAt(group - groups.constData());
        return true;
    });
}

void StoriesFeedProvider::applyAuthorHidden(qint64 authorId)
{
    apply([authorId](Groups &groups) {
        return groups.removeIf([authorId](const StoryGroup &group) { return group.user.id == authorId; }) > 0;
    });
}

void StoriesFeedProvider::applyProfile(const UserPatch &patch)
{
    apply([patch](Groups &groups) {
        StoryGroup *group = groupOf(groups, patch.userId);
        if (!group)
            return false;
        const User before = std::exchange(group->user, patch.apply(group->user));
        return group->user != before;
    });
}

void StoriesFeedProvider::applyLike(qint64 storyId, bool likedByMe)
{
    apply([storyId, likedByMe](Groups &groups) {
        return changeStory(groups, storyId, [likedByMe](Story &story, StoryGroup &) {
            if (std::exchange(story.likedByMe, likedByMe) == likedByMe)
                return false;
            story.likeCount = int(std::clamp<qint64>(qint64(story.likeCount) + (likedByMe ? 1 : -1), 0, mostLikes));
            return true;
        });
    });
}

void StoriesFeedProvider::applyAuthorMuteChange(qint64 authorId, bool muted)
{
    apply([authorId, muted](Groups &groups) {
        StoryGroup *group = groupOf(groups, authorId);
        if (!group || group->notificationsMuted == muted)
            return false;
        *group = group->copyWith(muted);
        return true;
    });
}

bool StoriesFeedProvider::apply(const Change &change)
{
    repeatOnAnswers(change);
    const bool isChanged = change(m_groups);
    if (isChanged)
        emit changed();
    return isChanged;
}

// An answer tells of the moment when it was asked for.
void StoriesFeedProvider::repeatOnAnswers(const Change &change)
{
    for (QList<Change> &since : m_readings)
        since.append(change);
}

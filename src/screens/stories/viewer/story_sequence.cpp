#include "story_sequence.h"

#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "providers/stories/stories_upload_provider.h"

StorySequence::StorySequence(const StoryReel &reel, Stories &stories) : m_reel(reel), m_stories(stories)
{
    connect(&stories.feed, &StoriesFeedProvider::changed, this, &StorySequence::follow);
    connect(&stories.uploads, &StoriesUploadProvider::changed, this, &StorySequence::follow);
    follow();
}

void StorySequence::follow()
{
    for (int index = 0; index < count(); ++index) {
        const auto task = taskAt(index);
        if (task && task->isDone() && QFile::exists(task->compressedPath)) {
            m_reel.items[index].mediaUrl = task->compressedPath;
            m_reel.items[index].endMs = 0;
        }
        if (task && task->isDone() && task->serverStory && idAt(index) < 1)
            m_resolvedIds.insert(index, task->serverStory->id);
        if (!m_listed.contains(index) && storyAt(index))
            m_listed.insert(index);
    }
    emit changed();
}

qint64 StorySequence::idAt(int index) const
{
    return m_resolvedIds.value(index, at(index).storyId);
}

std::optional<Story> StorySequence::storyAt(int index) const
{
    return idAt(index) > 0 ? m_stories.feed.story(idAt(index)) : std::nullopt;
}

std::optional<StoryUploadTask> StorySequence::taskAt(int index) const
{
    const StoryItem &item = at(index);
    if (!m_reel.isOwn || item.isRemote())
        return std::nullopt;
    for (const StoryUploadTask &task : m_stories.uploads.tasks()) {
        const bool hasItsFile = task.compressedPath == item.mediaUrl || task.localPath == item.mediaUrl;
        if (item.taskId.isEmpty() ? hasItsFile : task.id == item.taskId)
            return task;
    }
    return std::nullopt;
}

QString StorySequence::captionAt(int index) const
{
    const auto story = storyAt(index);
    return story ? story->caption : at(index).caption;
}

bool StorySequence::isPendingAt(int index) const
{
    if (!m_reel.isOwn || m_resolvedIds.contains(index))
        return false;
    const auto task = taskAt(index);
    return task ? !task->isDone() : at(index).storyId < 1;
}

bool StorySequence::isWithdrawnAt(int index) const
{
    return m_listed.contains(index) && !storyAt(index);
}

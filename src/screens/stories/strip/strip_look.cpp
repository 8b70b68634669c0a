/*
 * Works out what the strip of own stories needs: the state of the ring, the gap between entries,
 * and the reel to open. For the reel, each story claims the upload it came from out of a copy of
 * the task list, and the unclaimed ones still under way are appended as items of their own.
 * Whether a task can be shown depends on bestLocalPath, which looks at the disk each time, so the
 * same tasks may give another reel once files are gone.
 */
#include "strip_look.h"

#include "utils/debug_log_service.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

// The first task that isn't done decides the state; later ones add only to the failure count. With
// 3 stories, a first unfinished task at 0.4 and a failed one behind it, the ring has 4 segments,
// is active at 0.4 and counts "1". Had the first one failed, segments would be 0.
OwnStoryRing OwnStoryRing::of(int storyCount, const QList<StoryUploadTask> &tasks)
{
    const auto current = std::ranges::find(tasks, false, &StoryUploadTask::isDone);
    // Has to come before current is dereferenced below.
    if (current == tasks.end())
        return {.segments = storyCount};
    const auto failures = std::ranges::count(tasks, true, &StoryUploadTask::hasFailed);
    return {.segments = current->hasFailed() ? 0 : storyCount + 1,
            .isActive = !current->hasFailed(),
            .progress = current->progress,
            .hasFailed = current->hasFailed(),
            .failures = failures == 0 ? QString() : failures > 9 ? u"9+"_s : QString::number(failures)};
}

namespace strip_look {

namespace {

// Applies to either side and includes the limit: 30 s apart still pairs, 31 s doesn't.
constexpr qint64 sameMomentMs = 30'000;

// Takes the first of the tasks that fits and still has a file.
std::optional<StoryUploadTask> claim(QList<StoryUploadTask> &tasks, const std::function<bool(const StoryUploadTask &)> &fits)
{
    // The file belongs to the condition, so a fitting task without one is passed over and stays in
    // the list while the search goes on.
    const auto found = std::ranges::find_if(tasks, [&fits](const StoryUploadTask &task) { return fits(task) && !bestLocalPath(task).isNull(); });
    // Taken out of the caller's list, so that no second story can claim the same upload.
    return found == tasks.end() ? std::nullopt : std::optional(tasks.takeAt(found - tasks.begin()));
}

// Only the film is left from which a part was chosen.
bool isUncut(const StoryUploadTask &task)
{
    // bestLocalPath falls back to localPath only when the compressed file isn't there.
    return task.durationMs && bestLocalPath(task) == task.localPath;
}

StoryItem ownItemOf(const Story &story, QList<StoryUploadTask> &tasks)
{
    StoryItem item = StoryItem::of(story);
    // Certain match: the service has answered this upload with the story's id.
    const auto isOfStory = [&story](const StoryUploadTask &task) { return task.serverStory && task.serverStory->id == story.id; };
    const bool isAnswered = std::ranges::any_of(tasks, isOfStory);              // its file may be gone
    const auto exact = claim(tasks, isOfStory);
    // The feed may have heard of a story before its upload is answered.
    const auto paired = isAnswered ? exact : claim(tasks, [&story](const StoryUploadTask &task) {
        // Only a guess by kind and time, hence limited to tasks at work. It is skipped for an
        // answered story, which would otherwise take the file of a neighbouring upload when its
        // own is gone.
        return task.isAtWork() && task.isVideo == story.isVideo() && std::abs(task.createdAt.msecsTo(story.createdAt)) <= sameMomentMs;
    });
    // A task left out here for being uncut has still been claimed, so ownReel doesn't append it as
    // a second item for the same story.
    const bool isLocal = paired && !isUncut(*paired);       // else the service alone has what was chosen
    if (isLocal) {
        item.mediaUrl = bestLocalPath(*paired);
        item.taskId = paired->id;
    }
    const QString way = !isLocal ? u"REMOTE"_s : exact ? u"LOCAL"_s : u"LOCAL (race-paired)"_s;
    DebugLogService::upload(u"[StoryViewer] storyId=%1 → %2 "_s.arg(story.id).arg(way) + item.mediaUrl);
    return item;
}

QString orNull(const QString &text)
{
    return text.isEmpty() ? u"null"_s : text;
}

QString statusOf(const StoryUploadTask &task)
{
    return "StoryUploadStatus."_L1 + task.toJson().value("status"_L1).toString();
}

} // namespace

// For 4 entries in a width of 400 this is (400 - 24 - 352) / 3 = 8; in 500 it would be 41.3 and is
// cut to 28; in 370 it is negative, so there is none. Fewer than two entries have no gap, and
// returning early also avoids dividing by zero.
std::optional<qreal> gapBetween(int entries, qreal width)
{
    if (entries < 2)
        return 0;
    const qreal gap = (width - 24 - entryWidth * entries) / (entries - 1);
    return gap < 0 ? std::nullopt : std::optional(std::min(gap, 28.0));
}

// Prefers the compressed file. Callers test the result with isNull, which an existing path can't
// be.
QString bestLocalPath(const StoryUploadTask &task)
{
    for (const QString &path : {task.compressedPath, task.localPath}) {
        if (QFileInfo::exists(path))
            return path;
    }
    return {};
}

StoryReel ownReel(const QList<Story> &stories, const QList<StoryUploadTask> &tasks)
{
    DebugLogService::upload(u"[StoryViewer] open: %1 tasks, %2 stories"_s.arg(tasks.size()).arg(stories.size()));
    for (const StoryUploadTask &task : tasks) {
        DebugLogService::upload(u"[StoryViewer] task id=%1 status=%2 serverStoryId=%3 cp=%4"_s.arg(
            task.id, statusOf(task), task.serverStory ? QString::number(task.serverStory->id) : u"null"_s, orNull(task.compressedPath)));
    }
    StoryReel reel{.isOwn = true};
    QList<StoryUploadTask> left = tasks;
    // Going backwards and prepending keeps the items in the order of the stories.
    for (auto story = stories.rbegin(); story != stories.rend(); ++story)       // the newer ones have the first claim
        reel.items.prepend(ownItemOf(*story, left));
    left.removeIf([](const StoryUploadTask &task) { return task.isDone() || task.hasFailed() || bestLocalPath(task).isNull(); });
    std::ranges::stable_sort(left, std::less(), &StoryUploadTask::createdAt);
    // Must be taken before the loop below appends: with 3 stories and 2 uploads under way it is 3,
    // the oldest of the uploads.
    reel.initialIndex = left.isEmpty() ? 0 : int(reel.items.size());
    for (const StoryUploadTask &task : std::as_const(left)) {
        const QString path = bestLocalPath(task);
        // The whole film is limited to the chosen part by its start and end; any other file gets 0
        // for both.
        const bool isPart = isUncut(task);
        reel.items.append({.mediaUrl = path, .mediaType = task.isVideo ? u"video"_s : u"image"_s, .caption = task.caption, .taskId = task.id,
                           .startMs = isPart ? *task.trimStartMs : 0, .endMs = isPart ? *task.trimEndMs : 0});
        DebugLogService::upload(u"[StoryViewer] in-flight task=%1 status=%2 → %3"_s.arg(task.id, statusOf(task), path));
    }
    return reel;
}

} // namespace strip_look

#include "story_upload_queue.h"

#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_upload_provider.h"
#include "providers/stories/story_upload_failure.h"
#include "strip_look.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {

QString labelOf(const StoryUploadTask &task)
{
    const int percent = qRound(task.progress * 100);
    switch (task.status) {
    case StoryUploadStatus::pending: return fixedText<"queuedStoryWaits">();
    case StoryUploadStatus::compressing: return fixedText<"queuedStoryCompressing">().arg(percent);
    case StoryUploadStatus::uploading: return fixedText<"queuedStoryUploading">().arg(percent);
    case StoryUploadStatus::done: return fixedText<"queuedStoryDone">();
    case StoryUploadStatus::failed: break;
    }
    return fixedText<"queuedStoryFailed">();
}

QString ageOf(qint64 minutes)
{
    if (minutes < 1)
        return fixedText<"queuedJustNow">();
    if (minutes < 60)
        return fixedText<"queuedMinutesAgo">().arg(minutes);
    return minutes < 24 * 60 ? fixedText<"queuedHoursAgo">().arg(minutes / 60) : fixedText<"queuedDaysAgo">().arg(minutes / (24 * 60));
}

QString detailOf(const StoryUploadTask &task)
{
    if (task.isDone())
        return task.serverStory ? u"storyId=%1"_s.arg(task.serverStory->id) : fixedText<"queuedStoryOnlyHere">();
    return task.hasFailed() ? StoryUploadFailure::forTheUser(task.error) : QString();
}

} // namespace

StoryUploadRow StoryUploadRow::of(const StoryUploadTask &task, const QDateTime &now)
{
    return {.id = qint64(qHash(task.id)), .taskId = task.id, .isVideo = task.isVideo,
            .picture = task.isVideo ? QString() : strip_look::bestLocalPath(task), .status = int(task.status), .label = labelOf(task),
            .age = ageOf(task.createdAt.secsTo(now) / 60), .detail = detailOf(task), .isAtWork = task.isAtWork(),
            .hasFailed = task.hasFailed(), .progress = std::clamp(task.progress, 0.0, 1.0)};
}

void StoryUploadQueue::classBegin()
{
    m_uploads = &engineObject<SessionProviders>(qmlEngine(this))->stories.uploads;
    connect(m_uploads, &StoriesUploadProvider::changed, this, &StoryUploadQueue::show);
    m_ageing.startRepeating(20s, [this] { show(); });
    show();
}

void StoryUploadQueue::show()
{
    const QDateTime now = Clock::current().now();
    QList<StoryUploadRow> rows;
    for (const StoryUploadTask &task : m_uploads->tasks())
        rows.append(StoryUploadRow::of(task, now));
    m_rows.show(rows);
}

void StoryUploadQueue::retry(const QString &taskId)
{
    inBackground(m_uploads->retry(taskId));
}

void StoryUploadQueue::cancel(const QString &taskId)
{
    inBackground(m_uploads->cancel(taskId));
}

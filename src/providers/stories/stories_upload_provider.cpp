#include "stories_upload_provider.h"

#include "config/api_config.h"
#include "database/database_service.h"
#include "database/storage_janitor.h"
#include "repositories/upload_rows.h"
#include "services/account/account_prefs.h"
#include "services/media/story_compressor.h"
#include "services/stories/stories_service.h"
#include "services/transport/api_service.h"
#include "story_upload_failure.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/json.h"
#include "utils/short_text.h"
#include "utils/waiting.h"

#include <QFileInfo>
#include <QJsonDocument>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;
using StoryUploadStatus::compressing, StoryUploadStatus::failed, StoryUploadStatus::pending, StoryUploadStatus::uploading;

namespace {

constexpr int mostRetries = 3;
constexpr qint64 megabyte = 1024 * 1024, largestFile = 50 * megabyte;
constexpr milliseconds compressionLimit = 300s, failedTasksStay = 600s, passInterval = 90s;
const QString earlierQueueKey = u"stories_upload_tasks_v1"_s;

bool isAddress(const QString &path)
{
    return path.startsWith("http://"_L1) || path.startsWith("https://"_L1);
}

milliseconds backoffFor(int retries)
{
    return std::min<milliseconds>(2s * (1 << std::clamp(retries, 0, 5)), 60s);
}

qint64 millisecondsSince(milliseconds start)
{
    return (Clock::current().elapsed() - start).count();
}

bool isGivenUp(const StoryUploadTask &task)
{
    return task.hasFailed() && task.createdAt.msecsTo(Clock::current().now()) > failedTasksStay.count();
}

bool isOrphan(const StoryUploadTask &task)
{
    if (task.isDone())
        return !task.serverStory && !QFileInfo::exists(task.compressedPath);
    const QString source = task.fileToSend();
    return isGivenUp(task) || (!source.isEmpty() && !isAddress(source) && !QFileInfo::exists(source));
}

void startOver(StoryUploadTask &task)
{
    task.status = pending;
    task.retries = 0;
    task.error = QString();
}

// What the end of the program has cut off begins anew; a compressed copy that is lost is made again.
void resume(StoryUploadTask &task)
{
    if (task.isAtWork()) {
        task.status = pending;
        task.progress = 0;
    }
    if (!task.isDone() && !task.compressedPath.isEmpty() && !QFileInfo::exists(task.compressedPath))
        task.compressedPath = QString();
}

QString orDash(const std::optional<int> &number)
{
    return number ? QString::number(*number) : u"-"_s;
}

} // namespace

StoriesUploadProvider::StoriesUploadProvider(const Ports &ports) : m_ports(ports)
{
    ports.janitor.addPendingSource([this, life = m_life.current()] {
        QStringList files;
        for (const StoryUploadTask &task : life.isCurrent() ? tasks() : QList<StoryUploadTask>()) {
            if (!task.isDone())
                files << task.localPath << task.compressedPath;
        }
        files.removeAll(QString());
        return files;
    });
}

StoriesUploadProvider::~StoriesUploadProvider()
{
    m_life.next();
    m_accounts.next();
    m_retryWait.resolve();
}

QList<StoryUploadTask> StoriesUploadProvider::tasks() const
{
    QList<StoryUploadTask> copies;
    for (const TaskPointer &task : m_tasks)
        copies.append(*task);
    return copies;
}

std::optional<StoryUploadTask> StoriesUploadProvider::currentInFlight() const
{
    const TaskPointer task = find(std::not_fn(&StoryUploadTask::isDone));
    return task ? std::optional(*task) : std::nullopt;
}

bool StoriesUploadProvider::hasActiveUpload() const
{
    return m_running || find([](const StoryUploadTask &task) { return task.status == pending || task.isAtWork(); });
}

QString StoriesUploadProvider::resolveStoryMediaUrl(const QString &url)
{
    return isAddress(url) ? url : ApiConfig::current().serviceOrigin + (url.startsWith(u'/') ? url : u'/' + url);
}

QCoro::Task<> StoriesUploadProvider::enqueue(StoryEditResult story)
{
    if (m_isSuspended)
        co_return;
    const Turn account = m_accounts.current();
    const auto task = std::make_shared<StoryUploadTask>(StoryUploadTask::of(story));
    m_tasks.prepend(task);
    DebugLogService::upload(u"STORY enqueue id=%1 video=%2 trim=%3-%4 cap=%5 hide=%6 archive=%7 path="_s
                                .arg(task->id, QVariant(task->isVideo).toString(), orDash(task->trimStartMs), orDash(task->trimEndMs))
                                .arg(task->caption.size()).arg(task->hiddenFromUserIds.size())
                                .arg(QVariant(task->archiveInProfile).toString()) + task->localPath);
    co_await storeAndNotify();
    if (account.isCurrent())
        kick();
}

QCoro::Task<> StoriesUploadProvider::retry(QString id)
{
    const TaskPointer task = find(id);
    if (!task || !(task->hasFailed() || task->status == pending))
        co_return;
    const Turn account = m_accounts.current();
    startOver(*task);
    DebugLogService::upload(u"STORY manual retry id="_s + id);
    if (task == m_running)
        m_retryWait.resolve();
    co_await storeAndNotify();
    if (account.isCurrent())
        kick();
}

QCoro::Task<> StoriesUploadProvider::cancel(QString id)
{
    drop([&id](const StoryUploadTask &task) { return task.id == id; });
    return storeAndNotify();
}

QCoro::Task<> StoriesUploadProvider::withdraw(QString id)
{
    const Turn account = m_accounts.current();
    const TaskPointer task = find(id);
    const std::optional<Story> published = task ? task->serverStory : std::nullopt;
    m_isRunningWithdrawn |= task && task == m_running;
    co_await cancel(id);
    if (published && account.isCurrent())
        co_await takeBack(*published, account);
}

QCoro::Task<> StoriesUploadProvider::removeByServerId(qint64 storyId)
{
    const bool isChanged = drop([storyId](const StoryUploadTask &task) { return task.serverStory && task.serverStory->id == storyId; });
    return isChanged ? storeAndNotify() : done();
}

void StoriesUploadProvider::setOffline(bool isOffline)
{
    const bool wasOffline = std::exchange(m_wasOffline, isOffline);
    if (isOffline)
        return;
    if (const qsizetype rearmed = wasOffline ? rearm(0) : 0) {
        DebugLogService::upload(u"STORY connectivity restored — rearmed %1 task(s)"_s.arg(rearmed));
        inBackground(storeAndNotify());
    }
    kick();
}

void StoriesUploadProvider::suspendForAccountSwitch()
{
    m_accounts.next();
    m_isSuspended = true;
    m_isRestored = false;
    m_passes.stop();
    drop([](const StoryUploadTask &) { return true; });
    emit changed();
}

void StoriesUploadProvider::resumeAccount()
{
    inBackground(reloadForAccount());
}

QCoro::Task<> StoriesUploadProvider::reloadForAccount()
{
    suspendForAccountSwitch();
    m_isSuspended = false;
    const Turn account = m_accounts.current();
    m_passes.startRepeating(passInterval, [this] { tidyPeriodically(); });
    co_await restore();
    if (!account.isCurrent() || m_tasks.isEmpty())
        co_return;
    tidyAtStart();
    co_await storeAndNotify();
    if (account.isCurrent())
        kick();
}

StoriesUploadProvider::TaskPointer StoriesUploadProvider::find(const Rule &rule) const
{
    const auto found = std::ranges::find_if(m_tasks, [&rule](const TaskPointer &task) { return rule(*task); });
    return found == m_tasks.end() ? nullptr : *found;
}

StoriesUploadProvider::TaskPointer StoriesUploadProvider::find(const QString &id) const
{
    return find([&id](const StoryUploadTask &task) { return task.id == id; });
}

// Nobody waits or computes for a task that has left the list.
qsizetype StoriesUploadProvider::drop(const Rule &rule)
{
    const bool wasListed = m_tasks.contains(m_running);
    const qsizetype dropped = m_tasks.removeIf([&rule](const TaskPointer &task) { return rule(*task); });
    if (wasListed && !m_tasks.contains(m_running)) {
        if (m_running->status == compressing)
            m_ports.compressor.cancelCompression();
        m_retryWait.resolve();
    }
    return dropped;
}

qsizetype StoriesUploadProvider::rearm(int leastRetries)
{
    qsizetype rearmed = 0;
    for (const TaskPointer &task : std::as_const(m_tasks)) {
        if (task->hasFailed() && task->retries >= leastRetries && StoryUploadFailure::isTransient(task->error)) {
            startOver(*task);
            ++rearmed;
        }
    }
    return rearmed;
}

void StoriesUploadProvider::tidyAtStart()
{
    if (const qsizetype dropped = drop(isOrphan))
        DebugLogService::upload(u"STORY queue purge: %1 orphan tasks dropped (kept=%2)"_s.arg(dropped).arg(m_tasks.size()));
    if (const qsizetype rearmed = rearm(0))
        DebugLogService::upload(u"STORY rearmed %1 task(s) at startup (transient net errs)"_s.arg(rearmed));
}

void StoriesUploadProvider::tidyPeriodically()
{
    const qsizetype dropped = drop(isGivenUp), rearmed = rearm(mostRetries);
    if (dropped)
        DebugLogService::upload(u"STORY periodic purge — dropped %1 stale failed task(s)"_s.arg(dropped));
    if (rearmed)
        DebugLogService::upload(u"STORY periodic retry — re-armed %1 task(s)"_s.arg(rearmed));
    if (!dropped && !rearmed)
        return;
    inBackground(storeAndNotify());
    kick();
}

// The stored tasks join those that were made meanwhile.
QCoro::Task<> StoriesUploadProvider::restore()
{
    const Turn account = m_accounts.current();
    QStringList texts;
    try {
        texts = co_await m_ports.database.getStoryUploadJsons();
    } catch (const std::exception &failure) {
        DebugLogService::error(u"[StoriesUpload] restore failed: "_s + QString::fromUtf8(failure.what()));
        co_return;
    }
    if (!account.isCurrent() || std::exchange(m_isRestored, true))
        co_return;
    QJsonArray rows;
    for (const QString &text : std::as_const(texts))
        rows.append(json::parseObject(text.toUtf8()));
    if (rows.isEmpty()) {
        const AccountPrefs prefs(m_ports.preferences, m_ports.accounts.scope());
        rows = QJsonDocument::fromJson(prefs.getString(earlierQueueKey).value_or(QString()).toUtf8()).array();
    }
    for (const QJsonValue &row : std::as_const(rows)) {
        std::optional<StoryUploadTask> task = json::readable<StoryUploadTask>(row);
        if (!task) {
            DebugLogService::error(u"[StoriesUpload] a stored task can't be read"_s);
            continue;
        }
        resume(*task);
        m_tasks.append(std::make_shared<StoryUploadTask>(*task));
    }
}

QCoro::Task<> StoriesUploadProvider::storeAndNotify()
{
    const Turn account = m_accounts.current();
    if (!m_isSuspended && !m_isRestored)
        co_await restore();
    if (!account.isCurrent())
        co_return;
    if (m_isRestored) {
        QList<DbStoryUpload> rows;
        for (const TaskPointer &task : std::as_const(m_tasks))
            rows.append({task->id, QString::fromUtf8(json::compact(task->toJson())), task->createdAt});
        AccountPrefs prefs(m_ports.preferences, m_ports.accounts.scope());
        try {
            co_await m_ports.database.replaceStoryUploads(rows);
            if (account.isCurrent() && prefs.getString(earlierQueueKey))
                prefs.remove(earlierQueueKey);
        } catch (const std::exception &failure) {
            DebugLogService::error(u"[StoriesUpload] persist failed: "_s + QString::fromUtf8(failure.what()));
        }
    }
    if (account.isCurrent())
        emit changed();
}

void StoriesUploadProvider::kick()
{
    if (m_running)
        return;
    const auto isDue = [](const StoryUploadTask &task) { return task.status == pending || (task.hasFailed() && task.retries < mostRetries); };
    if (const TaskPointer task = find(isDue))
        inBackground(work(task));
}

QCoro::Task<> StoriesUploadProvider::work(TaskPointer task)
{
    const Turn life = m_life.current(), account = m_accounts.current();
    m_running = task;
    m_isRunningWithdrawn = false;
    std::optional<StoryUploadFailure> failure;
    try {
        co_await process(task, account);
    } catch (const std::exception &error) {
        failure = StoryUploadFailure::of(error);
    }
    if (failure && goesOn(task, account)) {
        DebugLogService::error(u"STORY FAIL id=%1 retries=%2 err="_s.arg(task->id).arg(task->retries) + failure->cause);
        task->error = failure->text;
        if (failure->isPermanent)
            task->retries = mostRetries;
        const int retries = task->retries;
        co_await enter(task, failed, task->progress);
        if (account.isCurrent())
            emit uploadFailed(failure->text, retries);
    }
    if (!life.isCurrent())
        co_return;
    m_running.reset();
    kick();
}

QCoro::Task<> StoriesUploadProvider::process(TaskPointer task, Turn account)
{
    if (task->hasFailed())
        co_await waitForRetry(task, account);
    if (goesOn(task, account) && task->isVideo && task->compressedPath.isEmpty())
        co_await compress(task, account);
    if (goesOn(task, account))
        co_await enter(task, uploading, 0);
    if (goesOn(task, account))
        co_await checkRoom(task);
    if (goesOn(task, account))
        co_await send(task, account);
}

QCoro::Task<> StoriesUploadProvider::waitForRetry(TaskPointer task, Turn account)
{
    const milliseconds wait = backoffFor(task->retries);
    DebugLogService::upload(u"STORY retry id=%1 attempt=%2/%3 waiting=%4ms"_s.arg(task->id).arg(task->retries + 1).arg(mostRetries).arg(wait.count()));
    const Deferred<> over = m_retryWait = {};
    m_retryDelay.start(wait, [this] { m_retryWait.resolve(); });
    co_await over;
    if (!account.isCurrent() || !task->hasFailed())         // else it was started over meanwhile
        co_return;
    ++task->retries;
    task->error = QString();
}

QCoro::Task<> StoriesUploadProvider::compress(TaskPointer task, Turn account)
{
    co_await enter(task, compressing, 0);
    if (!goesOn(task, account))
        co_return;
    DebugLogService::upload(u"STORY compress START id="_s + task->id);
    const milliseconds start = Clock::current().elapsed();
    std::optional<VideoTrim> trim;
    if (task->trimStartMs && task->trimEndMs && *task->trimStartMs < *task->trimEndMs)
        trim = {milliseconds(*task->trimStartMs), milliseconds(*task->trimEndMs)};
    try {
        auto compression = withLimit(m_ports.compressor.compressStory(task->localPath, trim, progressOf(task, account)), compressionLimit);
        task->compressedPath = co_await compression;
    } catch (const TimeLimitExceeded &) {
        DebugLogService::error(u"STORY compress TIMEOUT id=%1 %2ms — cancelling"_s.arg(task->id).arg(millisecondsSince(start)));
        if (account.isCurrent())
            m_ports.compressor.cancelCompression();
        throw DamagedVideo(fixedText<"storyCompressionHangs">().toStdString());
    }
    if (!goesOn(task, account))
        co_return;
    DebugLogService::upload(u"STORY compress OK id=%1 %2ms size=%3MB"_s.arg(task->id).arg(millisecondsSince(start))
                                .arg(double(QFileInfo(task->compressedPath).size()) / megabyte, 0, 'f', 2));
    co_await enter(task, compressing, 1);
}

QCoro::Task<> StoriesUploadProvider::checkRoom(TaskPointer task)
{
    const qint64 size = QFileInfo(task->fileToSend()).size();
    if (size > largestFile)
        throw ApiException(fixedText<"storyVideoTooLarge">(), 413);
    if (size <= 0)
        co_return;
    std::optional<qint64> free;
    try {
        const QJsonObject storage = co_await m_ports.api.getMyStorageBytes();
        free = json::looseInt(storage["free"_L1]);
    } catch (const std::exception &failure) {
        DebugLogService::upload(u"STORY pre-flight skipped: "_s + QString::fromUtf8(failure.what()));
    }
    if (!free || *free >= size)
        co_return;
    DebugLogService::upload(u"STORY pre-flight FAIL: file=%1 free=%2"_s.arg(size).arg(*free));
    throw ApiException(interfaceText<"storageLimitExceeded">(Language::Russian), 413);
}

QCoro::Task<> StoriesUploadProvider::send(TaskPointer task, Turn account)
{
    DebugLogService::upload(u"STORY upload START id=%1 idem=%1"_s.arg(task->id));
    const milliseconds start = Clock::current().elapsed();
    const StoryUpload upload{task->fileToSend(), task->isVideo ? u"video"_s : u"image"_s, task->isVideo ? task->durationMs : std::nullopt,
                             task->caption, task->hiddenFromUserIds, task->archiveInProfile, task->id};
    const Story story = co_await m_ports.service.upload(upload, progressOf(task, account));
    if (!account.isCurrent())
        co_return;
    task->serverStory = story;
    task->remoteUrl = resolveStoryMediaUrl(story.mediaUrl);
    DebugLogService::upload(u"STORY upload OK id=%1 %2ms storyId=%3 url="_s.arg(task->id).arg(millisecondsSince(start)).arg(story.id)
                            + shortened(task->remoteUrl, 60));
    if (m_isRunningWithdrawn)
        co_await takeBack(story, account);
    else
        co_await enter(task, StoryUploadStatus::done, 1);
    if (account.isCurrent())
        emit storyPublished(story);
}

QCoro::Task<> StoriesUploadProvider::takeBack(Story story, Turn account)
{
    try {
        co_await m_ports.service.remove(story.id);
    } catch (const std::exception &failure) {
        if (const auto *refusal = dynamic_cast<const ApiException *>(&failure); refusal && refusal->status == 404)
            co_return;                                      // it is gone already
        DebugLogService::error(u"STORY not taken back storyId=%1 err="_s.arg(story.id) + QString::fromUtf8(failure.what()));
        if (account.isCurrent())
            emit withdrawalFailed();
    }
}

QCoro::Task<> StoriesUploadProvider::enter(TaskPointer task, StoryUploadStatus status, double progress)
{
    task->status = status;
    task->progress = progress;
    return storeAndNotify();
}

std::function<void(double)> StoriesUploadProvider::progressOf(const TaskPointer &task, const Turn &account)
{
    return [this, task, account, step = task->status](double part) {
        if (!account.isCurrent() || task->status != step)
            return;
        task->progress = std::clamp(part, 0.0, 1.0);
        emit changed();
    };
}

bool StoriesUploadProvider::goesOn(const TaskPointer &task, const Turn &account) const
{
    return account.isCurrent() && m_tasks.contains(task);
}

#include "media_uploads.h"

#include "database/database_service.h"
#include "honeycomb_upload_run.h"
#include "media_upload_run.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_previews.h"
#include "providers/chat/messages/file_types.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/sending/text_sender.h"
#include "providers/chat/sending/unsent_changes.h"
#include "services/media/file_facts.h"
#include "services/media/image_compressor.h"
#include "services/media/media_tools.h"
#include "services/sync/untaken_texts.h"
#include "services/transport/refusal.h"
#include "upload_failure.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/waiting.h"

#include <QFileInfo>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

namespace {

constexpr milliseconds progressInterval = 100ms;
constexpr milliseconds kickInterval = 300ms;
constexpr milliseconds replyTargetInterval = 500ms;
constexpr milliseconds textInterval = 10s;
constexpr milliseconds doneIsReadable = 30s;
constexpr milliseconds longestHold = 1min;
constexpr std::chrono::seconds transientDelays[] = {5s, 15s, 45s, 120s};
constexpr std::chrono::seconds quickDelay = 5s;
const QString honeycomb = u"honeycomb"_s;

// Whoever gives the answer before the tools do has taken the film back.
QCoro::Task<> cancelWhenAnswered(Deferred<QString> copy, MediaTools &tools, std::shared_ptr<const bool> isRunning)
{
    co_await copy;
    if (*isRunning)
        tools.cancelCompression();
}

void stopWork(UploadTask &task)
{
    if (task.precompressedPath)
        task.precompressedPath->resolve({});
    if (task.abort)
        task.abort();
}

Deferred<> nextChange(const ChatProvider &chats)
{
    Deferred<> next;
    const auto go = [next]() mutable { next.resolve(); };
    QObject::connect(&chats, &ChatProvider::changed, &chats, go, Qt::SingleShotConnection);
    return next;
}

Deferred<> nextPhase(const UploadTask &task)            // or its end
{
    Deferred<> next;
    const auto go = [next]() mutable { next.resolve(); };
    QObject::connect(&task, &UploadTask::phaseChanged, &task, go, Qt::QueuedConnection);
    QObject::connect(&task, &QObject::destroyed, go);
    return next;
}

// Who waits for its next phase looks whether that is still necessary.
void wakeFollowers(UploadTask &task)
{
    emit task.phaseChanged();
}

} // namespace

MediaUploads::MediaUploads(ChatParts &parts)
    : m_parts(parts), m_stored(parts.services.database, parts.services.folders), m_pictures(parts)
{
}

// New messages

qint64 MediaUploads::sendMediaInBubble(const MediaDraft &draft)
{
    if (!m_parts.session.currentUserId)
        return 0;
    const QString opId = OutboxRepository::newOpId();
    QJsonObject meta{{"client_op_id", opId}};
    if (!draft.customEmoji.isEmpty())
        meta["custom_emoji"] = draft.customEmoji;
    Message message = Message::temporary({
        .chatId = draft.chatId, .userId = *m_parts.session.currentUserId,
        .createdAt = m_parts.sender.monotonicSendTime(draft.chatId), .text = draft.text, .type = draft.attachmentType,
        .meta = meta, .replyToId = draft.replyToId, .replyTo = draft.replyTo, .mediaGroupId = draft.mediaGroupId,
        .attachment = Attachment{.type = draft.attachmentType, .path = u""_s, .size = draft.fileSize,
                                 .filename = draft.fileName, .mimeType = draft.mimeType, .width = draft.width,
                                 .height = draft.height, .localFilePath = draft.filePath,
                                 .localFileTime = QFileInfo(draft.filePath).lastModified()},
        .previousId = m_parts.messages.lastTemporaryId(draft.chatId)});
    message.attachments.first().id = message.id;        // several may be sent within a millisecond

    auto task = std::make_unique<UploadTask>(message.id, draft.chatId, draft.filePath, opId, draft.uploadType);
    task->text = draft.text;
    task->customEmoji = draft.customEmoji;
    task->shouldCompress = draft.shouldCompress;
    task->sendAsFile = draft.sendAsFile;
    task->originalSize = draft.fileSize;
    task->originalWidth = draft.width;
    task->originalHeight = draft.height;
    task->originalFilename = draft.fileName;
    task->mediaGroupId = draft.mediaGroupId;
    task->replyToId = draft.replyToId;
    task->precompressedPath = draft.precompressedPath;
    task->sentAt = draft.sentAt;
    addBubble(message, std::move(task));
    return message.id;
}

Deferred<QString> MediaUploads::precompressVideo(const QString &path)
{
    const Deferred<QString> copy;
    precompress(path, copy);
    return copy;
}

QCoro::Task<> MediaUploads::precompress(QString path, Deferred<QString> copy)
{
    MediaTools &tools = m_parts.services.mediaTools;
    const Turn account = m_parts.session.generation.current();
    const MediaTools::Progress progress = [this, path, account](double fraction) {
        if (!account.isCurrent())
            return;
        for (UploadTask *task : tasks()) {                      // that waits for it by now
            if (task->precompressedPath && task->filePath == path && task->phase() == UploadTask::Compressing)
                task->setProgress(std::clamp(fraction, 0.0, 1.0));
        }
    };
    const Turnstile::Pass place = co_await m_videoCompressions.enter();
    if (!account.isCurrent())
        copy.resolve({});
    if (copy.isReady())                     // taken back while it waited
        co_return;
    const auto isRunning = std::make_shared<bool>(true);
    cancelWhenAnswered(copy, tools, isRunning);
    QString smaller;
    try {
        smaller = co_await tools.compressVideo(path, false, progress);
    } catch (const std::exception &failure) {
        qWarning("[Upload] precompression failed: %s", failure.what());         // the upload tries itself, and tells the user
    }
    *isRunning = false;
    copy.resolve(smaller);
}

void MediaUploads::sendHoneycombInBubble(qint64 chatId, const QString &filePath, int duration)
{
    if (!m_parts.session.currentUserId)
        return;
    const QString opId = OutboxRepository::newOpId();
    const qint64 id = -Clock::current().now().toMSecsSinceEpoch();
    const Message message = Message::temporary({
        .chatId = chatId, .userId = *m_parts.session.currentUserId,
        .createdAt = m_parts.sender.monotonicSendTime(chatId), .type = honeycomb,
        .meta = QJsonObject{{"client_op_id", opId}},
        .attachment = Attachment{.id = id, .type = honeycomb, .path = u""_s, .mimeType = u"video/mp4"_s,
                                 .duration = duration, .localFilePath = filePath},
        .honeycomb = Honeycomb{.id = id, .videoUrl = u""_s, .thumbnailUrl = u""_s, .duration = duration,
                               .width = 0, .height = 0},
        .previousId = m_parts.messages.lastTemporaryId(chatId)});
    addBubble(message, std::make_unique<UploadTask>(message.id, chatId, filePath, opId, honeycomb));
    showThumbnail(chatId, message.id, filePath);
}

void MediaUploads::addBubble(const Message &message, std::unique_ptr<UploadTask> newTask)
{
    const auto shown = std::make_shared<const Message>(message);
    m_parts.messages.appendToLists(message.chatId, shown);
    m_parts.previews.updateChatLastMessage(message.chatId, message);
    m_parts.messages.bumpMessageVersion(message.chatId);
    m_parts.services.database.upsertMessage(message);
    const UploadTaskPtr task = addTask(std::move(newTask));
    persist(*task);
    m_parts.notify();
    execute(task, shown);
}

QCoro::Task<> MediaUploads::showThumbnail(qint64 chatId, qint64 tempId, QString path)
{
    const Turn account = m_parts.session.generation.current();
    const QString thumbnail = co_await m_parts.services.mediaTools.extractThumbnail(path, true);
    if (thumbnail.isEmpty() || !account.isCurrent())
        co_return;
    m_parts.messages.updateMessageInBothCaches(chatId, tempId, [thumbnail](const Message &message) {
        Message changed = message;
        if (!changed.attachments.isEmpty())
            changed.attachments.first().thumbnail = thumbnail;
        return changed;
    });
    m_parts.notify();
}

// The tasks

UploadTaskPtr MediaUploads::addTask(std::unique_ptr<UploadTask> task)
{
    // A bubble may be bound to the task while its last owner lets it go.
    const UploadTaskPtr shared(task.release(), [](UploadTask *task) { task->deleteLater(); });
    m_tasks[shared->tempMessageId] = shared;
    return shared;
}

UploadTask *MediaUploads::getUploadTask(qint64 tempId) const
{
    const auto task = m_tasks.find(tempId);
    return task == m_tasks.end() ? nullptr : task->second.get();
}

QList<UploadTask *> MediaUploads::tasks() const
{
    QList<UploadTask *> tasks;
    for (const auto &[tempId, task] : m_tasks)
        tasks.append(task.get());
    return tasks;
}

QStringList MediaUploads::filesInUse() const
{
    QStringList files;
    for (const auto &[tempId, task] : m_tasks) {
        files.append(task->filePath);
        if (!task->localPreviewPath.isEmpty())
            files.append(task->localPreviewPath);
    }
    return files;
}

void MediaUploads::notifyProgress(bool isLast)
{
    const milliseconds now = Clock::current().elapsed();
    if (!isLast && m_lastProgress && now - *m_lastProgress <= progressInterval)
        return;
    m_lastProgress = now;
    m_parts.notify();
}

Message MediaUploads::withTaskKnowledge(qint64 tempId, const Message &echo)
{
    const UploadTask *task = getUploadTask(tempId);
    if (!task || echo.attachments.isEmpty())
        return echo;
    const bool isForced = task->type == u"file" || task->type == u"audio";
    Message known = echo;
    for (Attachment &attachment : known.attachments) {
        if (isForced) {
            attachment.type = task->type;
            attachment.size = task->originalSize ? task->originalSize : attachment.size;
        }
        if (isForced || (attachment.type == u"video" && task->originalWidth && task->originalHeight)) {
            attachment.width = task->originalWidth ? task->originalWidth : attachment.width;
            attachment.height = task->originalHeight ? task->originalHeight : attachment.height;
        }
        if (attachment.localPreviewPath.isEmpty())
            attachment.localPreviewPath = task->localPreviewPath;
    }
    if (isForced) {
        m_parts.fileTypes.saveFileTypeOverride(known.id, task->type, task->originalSize, task->originalWidth,
                                               task->originalHeight);
    }
    return known;
}

// Attempts

// The service makes a message of each file as it arrives. So what was sent to a chat at one go goes one after another. Its pictures
// always do, and the parts of its albums: another's would cut them. What else is said about a long film later doesn't wait for it.
// Nothing waits long for what a service that is there doesn't take.
const UploadTask *MediaUploads::earlierOne(const UploadTask &task) const
{
    const auto isAwaited = [&](const auto &entry) {
        const UploadTask &other = *entry.second;
        const bool goesOn = other.phase() == UploadTask::Waiting ? m_retries.contains(other.tempMessageId) : other.isActive();
        if (!goesOn || other.chatId != task.chatId || m_parts.services.untaken.isStuck(other.clientOpId, longestHold))
            return false;
        const bool areOfOneGo = task.sentAt && other.sentAt == task.sentAt;
        const bool areOfAlbums = !task.mediaGroupId.isEmpty() && !other.mediaGroupId.isEmpty();
        return areOfOneGo || areOfAlbums || (ImageCompressor::isImage(task.filePath) && ImageCompressor::isImage(other.filePath));
    };
    const auto latest = std::make_reverse_iterator(m_tasks.find(task.tempMessageId));
    const auto earlier = std::find_if(latest, m_tasks.rend(), isAwaited);
    return earlier == m_tasks.rend() ? nullptr : earlier->second.get();
}

// A film is made smaller while the file before it is sent.
void MediaUploads::prepareAhead(UploadTask &task)
{
    const bool isPrepared = task.precompressedPath || !task.preparedPath.isEmpty();
    if (!isPrepared && !task.sendAsFile && ImageCompressor::isVideo(task.filePath))
        task.precompressedPath = precompressVideo(task.filePath);
}

QCoro::Task<> MediaUploads::execute(UploadTaskPtr task, MessagePtr temp)
{
    const Turn account = m_parts.session.generation.current();
    task->hasPlace = false;
    co_await m_parts.temps.findAnswered(*temp);
    if (task->cancelled || !account.isCurrent())
        co_return;
    if (task->type != honeycomb)
        co_await m_pictures.find(task);
    if (task->cancelled || !account.isCurrent())
        co_return;
    while (m_parts.sender.awaitsReplyTarget(task->chatId, task->replyToId)) {       // it may need a place itself
        co_await sleepFor(replyTargetInterval);
        if (task->cancelled || !account.isCurrent())
            co_return;
    }
    while (const UploadTask *earlier = earlierOne(*task)) {                         // so may that
        if (earlier->hasPlace)
            prepareAhead(*task);
        const Deferred<> next = nextPhase(*earlier);
        co_await next;
        if (task->cancelled || !account.isCurrent())
            co_return;
    }
    co_await awaitEarlierTexts(task);
    if (task->cancelled || !account.isCurrent())
        co_return;
    const Turnstile::Pass place = co_await m_places.enter();
    if (task->cancelled || !account.isCurrent() || task->phase() == UploadTask::Completed)
        co_return;
    task->hasPlace = true;
    std::unique_ptr<UploadRun> run;
    if (task->type == honeycomb)
        run = std::make_unique<HoneycombUploadRun>(m_parts, task, temp);
    else
        run = std::make_unique<MediaUploadRun>(m_parts, task, temp);
    co_await run->run();
}

// What was written first comes first, also after a restart.
QCoro::Task<> MediaUploads::awaitEarlierTexts(UploadTaskPtr task)
{
    const Turn account = m_parts.session.generation.current();
    m_parts.sender.sendLine(task->chatId, task->tempMessageId);
    while (!task->cancelled && account.isCurrent()) {
        Deferred<> change = nextChange(m_parts.provider);               // from now on: it may come during the question
        const bool isBehind = co_await m_parts.sender.sendEarlierFirst(task->chatId, task->tempMessageId);
        if (!isBehind)
            co_return;
        Timer limit;
        limit.start(textInterval, [change]() mutable { change.resolve(); });
        co_await change;
    }
}

void MediaUploads::after(milliseconds delay, const UploadTaskPtr &task, std::function<void()> action)
{
    m_retries[task->tempMessageId].start(delay, [this, task, action] {
        m_retries.erase(task->tempMessageId);
        if (!task->cancelled && getUploadTask(task->tempMessageId) == task.get())
            action();
    });
}

QCoro::Task<> MediaUploads::noteUntaken(UploadTaskPtr task)
{
    const Turn account = m_parts.session.generation.current();
    co_await m_parts.services.untaken.note(task->clientOpId);
    if (account.isCurrent())
        wakeFollowers(*task);
}

void MediaUploads::retrySoon(const UploadTaskPtr &task, const MessagePtr &temp, const QString &error)
{
    noteUntaken(task);
    const int number = ++task->quickRetries;
    const auto delay = quickDelay * number;
    qWarning("[ChatProvider] Upload network error, retrying (%d/3) in %llds: %s", number, qint64(delay.count()),
             qUtf8Printable(error));
    DebugLogService::upload(u"Network error, retry %1/3: %2"_s.arg(QString::number(number), error), true);
    task->setPhase(UploadTask::Uploading);
    task->setProgress(0);
    m_parts.notify();
    after(delay, task, [this, task, temp] { execute(task, temp); });
}

void MediaUploads::scheduleTransientRetry(const UploadTaskPtr &task, const QString &error)
{
    noteUntaken(task);
    const int number = ++task->transientRetries;
    const auto delay = transientDelays[std::min<int>(number, std::size(transientDelays)) - 1];
    DebugLogService::upload(u"upload temp=%1 transient #%2, retry in %3s: %4"_s.arg(task->tempMessageId).arg(number)
                                .arg(delay.count()).arg(error), true);
    task->setPhase(UploadTask::Waiting);
    m_parts.notify();
    after(delay, task, [this, task] { inBackground(retryUpload(task->tempMessageId)); });
}

void MediaUploads::kickWaitingUploads()
{
    int kicked = 0;
    for (const auto &[tempId, task] : m_tasks) {
        if (task->phase() == UploadTask::Waiting && !task->cancelled)
            after(kickInterval * kicked++, task, [this, task] { inBackground(retryUpload(task->tempMessageId)); });
    }
}

QCoro::Task<> MediaUploads::retryUpload(qint64 tempId)
{
    const auto found = m_tasks.find(tempId);
    const UploadTaskPtr task = found == m_tasks.end() ? nullptr : found->second;
    const auto phase = task ? task->phase() : UploadTask::Completed;
    if (phase != UploadTask::Failed && phase != UploadTask::Waiting)
        co_return;
    m_retries.erase(tempId);
    task->setPhase(UploadTask::Uploading);
    const Turn account = m_parts.session.generation.current();
    const MessagePtr temp = co_await m_parts.messages.loadUnsent(tempId);
    if (task->cancelled || !account.isCurrent() || task->hasArrived)
        co_return;
    if (!temp) {
        task->setPhase(phase);
        co_return;
    }
    task->setProgress(0);
    task->quickRetries = 0;
    if (task->errorCode) {
        task->errorCode.reset();
        persist(*task);                     // a refusal of before doesn't keep the next start from going on
    }
    m_parts.messages.setStatus(task->chatId, tempId, MessageStatus::sending);
    m_parts.notify();
    execute(task, temp);
}

// The end of a task

void MediaUploads::scheduleUploadTaskCleanup(qint64 tempId)
{
    m_stored.remove(tempId);
    if (UploadTask *task = getUploadTask(tempId))
        task->setPhase(UploadTask::Completed);
    m_cleanups[tempId].start(doneIsReadable, [this, tempId] {
        m_cleanups.erase(tempId);
        m_tasks.erase(tempId);
    });
}

// Once all of the file is sent, the answer is worth having. A file that is only half sent is being sent again.
void MediaUploads::noteArrived(qint64 tempId)
{
    UploadTask *task = getUploadTask(tempId);
    if (!task)
        return;
    task->hasArrived = true;
    scheduleUploadTaskCleanup(tempId);
    stopWork(*task);
}

void MediaUploads::drop(const UploadTaskPtr &task)
{
    const qint64 tempId = task->tempMessageId;
    m_retries.erase(tempId);
    m_tasks.erase(tempId);
    wakeFollowers(*task);
    m_stored.remove(tempId);
    m_parts.messages.removeMessageFromChat(task->chatId, tempId);
    m_parts.messages.removeMessageFromBothCaches(task->chatId, tempId);     // also when its chat isn't loaded
    m_parts.messages.bumpMessageVersion(task->chatId);
    m_parts.notify();
}

void MediaUploads::cancelUpload(qint64 tempId)
{
    const auto found = m_tasks.find(tempId);
    if (found == m_tasks.end())
        return;
    const UploadTaskPtr task = found->second;
    task->cancelled = true;
    m_parts.unsent.withdraw(task->chatId, tempId, task->clientOpId);
    drop(task);
    if (const auto realId = m_parts.temps.realIdForTemp(tempId))        // it got through while the user was asked
        m_parts.unsent.takeBack(task->chatId, *realId, task->clientOpId);
    stopWork(*task);
}

// Who comes back may send them again, from their bubbles.
void MediaUploads::endUploadsOf(qint64 chatId)
{
    for (const auto &[tempId, task] : std::map(m_tasks)) {
        if (task->chatId != chatId || task->phase() == UploadTask::Completed)
            continue;
        task->suspended = task->cancelled = true;
        m_retries.erase(tempId);
        m_tasks.erase(tempId);
        wakeFollowers(*task);
        m_stored.remove(tempId);
        m_parts.messages.setStatus(chatId, tempId, MessageStatus::failed);
        stopWork(*task);
    }
}

void MediaUploads::dropRefusedUpload(const UploadTaskPtr &task, const QString &text)
{
    m_parts.list.markVoiceBlocked(task->chatId);
    drop(task);
    emit m_parts.provider.uploadRefused(task->chatId, text.isEmpty() ? fixedText<"voiceMessagesRefused">() : text);
}

void MediaUploads::suspendUploads()
{
    m_retries.clear();
    for (const auto &[tempId, task] : m_tasks) {
        task->suspended = task->cancelled = true;
        stopWork(*task);
    }
}

void MediaUploads::reset()
{
    suspendUploads();
    m_places = Turnstile(mostAtOnce);       // those that end may take their time
    m_tasks.clear();
    m_cleanups.clear();
}

// Going on with what was interrupted

QCoro::Task<> MediaUploads::restoreMediaUploads()
{
    const Turn account = m_parts.session.generation.current();
    try {
        std::vector<StoredUploads::Entry> entries = co_await m_stored.read();
        if (!account.isCurrent() || entries.empty())
            co_return;
        for (StoredUploads::Entry &entry : entries)
            restore(std::move(entry));
        m_parts.notify();
    } catch (const std::exception &failure) {
        DebugLogService::upload(u"restoreMediaUploads failed: "_s + QString::fromUtf8(failure.what()), true);
    }
}

void MediaUploads::restore(StoredUploads::Entry entry)
{
    const qint64 tempId = entry.task->tempMessageId, chatId = entry.task->chatId;
    if (getUploadTask(tempId))
        return;
    m_parts.messages.setStatus(chatId, tempId, MessageStatus::failed);
    if (!entry.isAlive) {
        m_stored.remove(tempId);
        return;
    }
    const UploadTaskPtr task = addTask(std::move(entry.task));
    const bool wasSignedOut = task->errorCode == 401;       // and is in again
    if (isLastingRefusal(task->errorCode) && !wasSignedOut)
        return;                             // until the user tries again
    inBackground(retryUpload(tempId));
    DebugLogService::upload(u"restored media upload temp=%1 chat=%2 age=%3m auto=true"_s.arg(tempId).arg(chatId)
                                .arg(entry.age.count()));
}

bool MediaUploads::resurrectUploadFromMessage(const Message &message)
{
    const Attachment file = message.attachments.value(0);
    const QString path = file.localFilePath;
    if (!message.isTemporary() || getUploadTask(message.id) || !QFileInfo::exists(path))
        return false;
    const QString opId = message.clientOpId();
    const bool isRecording = file.type == u"file" && file.isVoice();            // its own kind was only in the upload
    const QString kind = file.type == u"image" ? QString() : file.type;         // the service finds out itself
    const QString type = message.honeycomb ? honeycomb : isRecording ? u"voice"_s : kind;
    auto task = std::make_unique<UploadTask>(message.id, message.chatId, path,
                                             opId.isNull() ? OutboxRepository::newOpId() : opId, type);
    if (!message.honeycomb) {
        task->text = message.text;
        task->customEmoji = message.meta.value_or(QJsonObject())["custom_emoji"_L1].toArray();
        task->mediaGroupId = message.mediaGroupId;
        task->originalFilename = file.filename;
        task->originalSize = file.size;
        task->originalWidth = file.width;
        task->originalHeight = file.height;
        task->localPreviewPath = file.localPreviewPath;
        task->sendAsFile = type == u"file";
        task->shouldCompress = !task->sendAsFile;
    }
    task->replyToId = message.replyToId;
    task->wasSent = true;
    task->setPhase(UploadTask::Failed);
    persist(*addTask(std::move(task)));
    DebugLogService::upload(u"resurrected upload task from bubble temp=%1 type=%2"_s.arg(QString::number(message.id), type));
    return true;
}

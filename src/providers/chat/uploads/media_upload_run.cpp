#include "media_upload_run.h"

#include "media_uploads.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/sending/text_sender.h"
#include "services/media/image_compressor.h"
#include "services/media/media_tools.h"
#include "services/transport/api_service.h"
#include "upload_failure.h"
#include "texts/interface_text.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

#include <QFileInfo>

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr int mostQuickRetries = 3;

qint64 sizeOf(const QString &path)
{
    const QFileInfo file(path);
    if (!file.exists())
        throw MissingFile("the file is gone");
    return file.size();
}

// A pending compression of the sender's window; null when it came to nothing.
QCoro::Task<QString> readyFile(Deferred<QString> compression)
{
    try {
        co_return co_await compression;
    } catch (const std::exception &failure) {
        qWarning("[Upload] precompression failed: %s", failure.what());
    }
    co_return QString();
}

} // namespace

QCoro::Task<Message> MediaUploadRun::send()
{
    beginPhase(UploadTask::Compressing);
    const ChatPtr chat = m_parts.list.getChat(m_task->chatId);
    QCoro::Task<FreeSpace> space = freeSpace(
        m_parts.services.api, chat && !chat->isPersonal() ? std::optional(chat->id) : std::nullopt,
        m_parts.session.generation.current());
    const QString path = co_await preparedFile();
    checkStopped();

    beginPhase(UploadTask::Uploading);
    const qint64 size = sizeOf(path);
    if (size > 0) {
        const FreeSpace free = co_await space;
        checkStopped();
        checkFits(size, free);
    }
    std::optional<Message> server;
    if (mayBeKnown()) {
        const auto hash = co_await m_parts.uploads.hasher().computeHash(path);
        checkStopped();
        if (hash)
            server = co_await sendKnownFile(*hash);
    }
    if (!server)
        server = co_await transfer(path);
    if (isStopped())
        co_return *server;
    const Message known = m_parts.uploads.withTaskKnowledge(m_temp->id, *server);
    co_await seedMediaCache(known, path);
    co_return known;
}

// The file to send

QCoro::Task<QString> MediaUploadRun::preparedFile()
{
    const QString picked = m_task->filePath;
    QString path = picked;
    if (QFileInfo::exists(m_task->preparedPath))
        co_return QString(m_task->preparedPath);        // from an attempt before this one
    if (m_task->sendAsFile)                             // the same bytes
        co_return path;
    MediaTools &tools = m_parts.services.mediaTools;
    if (ImageCompressor::isImage(picked)) {
        const QString upright = co_await tools.normalizeExif(picked);
        if (!upright.isEmpty())
            path = upright;
        checkStopped();
        if (m_task->shouldCompress) {
            const QString smaller = co_await tools.compressImage(path);
            if (!smaller.isEmpty())
                path = smaller;
        }
    } else if (ImageCompressor::isVideo(picked)) {
        path = co_await compressedVideo();
    }
    m_task->preparedPath = path == picked ? QString() : path;
    co_return path;
}

QCoro::Task<QString> MediaUploadRun::compressedVideo()
{
    MediaTools &tools = m_parts.services.mediaTools;
    QString path;
    if (m_task->precompressedPath)
        path = co_await readyFile(*m_task->precompressedPath);
    if (QFileInfo::exists(path)) {
        qInfo("[Upload] precompressed hit: %s", qUtf8Printable(path));
    } else {
        checkStopped();
        const Turnstile::Pass place = co_await m_parts.uploads.videoCompressions().enter();
        checkStopped();
        const MediaTools::Progress progress = [task = m_task, this](double fraction) {
            if (isStopped())
                return;
            task->setProgress(std::clamp(fraction, 0.0, 1.0));
            m_parts.uploads.notifyProgress(false);
        };
        m_task->abort = [&tools] { tools.cancelCompression(); };
        const QString smaller = co_await tools.compressVideo(m_task->filePath, false, progress);
        m_task->abort = {};
        path = smaller.isEmpty() ? m_task->filePath : smaller;
    }
    checkStopped();
    if (const auto size = co_await tools.probeDisplaySize(path)) {
        m_task->originalWidth = size->width();
        m_task->originalHeight = size->height();
    }
    co_return path;
}

// Room for it

QCoro::Task<MediaUploadRun::FreeSpace> MediaUploadRun::freeSpace(ApiService &api, std::optional<qint64> sharedChatId,
                                                                Turn account)
{
    FreeSpace space;
    space.mine = co_await freeBytes(api.getMyStorageBytes());
    if (sharedChatId && account.isCurrent())
        space.ofChat = co_await freeBytes(api.getChatStorageBytes(*sharedChatId));
    co_return space;
}

QCoro::Task<std::optional<qint64>> MediaUploadRun::freeBytes(QCoro::Task<QJsonObject> question)
{
    try {
        const QJsonObject answer = co_await question;
        if (answer["free"].isDouble())
            co_return json::looseInt(answer["free"]);
    } catch (const std::exception &failure) {
        DebugLogService::upload(u"free space unknown: "_s + QString::fromUtf8(failure.what()));
    }
    co_return std::nullopt;
}

void MediaUploadRun::checkFits(qint64 size, const FreeSpace &space) const
{
    const bool fitsMine = !space.mine || size <= *space.mine;
    if (fitsMine && (!space.ofChat || size <= *space.ofChat))
        return;
    if (fitsMine)
        qWarning("[Upload] pre-flight FAIL chat=%lld: file=%lld free=%lld", m_task->chatId, size, *space.ofChat);
    else
        qWarning("[Upload] pre-flight FAIL personal: file=%lld free=%lld", size, *space.mine);
    throw ApiException(interfaceText<"storageLimitExceeded">(Language::Russian), 413);
}

// Sending

MediaUpload MediaUploadRun::upload() const
{
    return {.chatId = m_task->chatId, .filename = m_task->originalFilename, .type = m_task->type, .text = m_task->text,
            .customEmoji = m_task->customEmoji, .replyToId = m_parts.sender.replyTarget(m_task->replyToId), .mediaGroupId = m_task->mediaGroupId,
            .width = m_task->originalWidth.value_or(0), .height = m_task->originalHeight.value_or(0),
            .idempotencyKey = m_task->clientOpId};
}

// A stored file has the name that its first sender gave it, so this is for what is known by its look alone.
bool MediaUploadRun::mayBeKnown() const
{
    const bool isMedium = ImageCompressor::isImage(m_task->filePath) || ImageCompressor::isVideo(m_task->filePath);
    return isMedium && !m_task->sendAsFile && m_task->type != u"file";
}

QCoro::Task<std::optional<Message>> MediaUploadRun::sendKnownFile(HashResult hash)
{
    ApiService &api = m_parts.services.api;
    try {
        const QJsonObject known = co_await api.checkFileHash(hash.sha256, hash.size);
        checkStopped();
        if (!json::isTrue(known["exists"]))
            co_return std::nullopt;
        const qint64 fileId = json::requiredStrictInt(known, "stored_file_id");
        m_task->wasSent = true;
        const QJsonObject answer = co_await api.sendMediaByRef(upload(), fileId);
        co_return Message::fromJson(answer);
    } catch (const std::exception &failure) {
        qWarning("Hash check failed, fallback to upload: %s", failure.what());
    }
    co_return std::nullopt;
}

QCoro::Task<Message> MediaUploadRun::transfer(QString path)
{
    checkStopped();
    MediaUpload upload = this->upload();
    upload.filePath = path;
    const auto client = openTransfer(sizeOf(path));
    const ApiService::Progress progress = [task = m_task, this](double fraction) {
        task->setProgress(fraction);
        noteSent(fraction);
    };
    const QJsonObject answer = co_await m_parts.services.api.uploadMedia(upload, progress, client);
    m_task->abort = {};
    co_return Message::fromJson(answer);
}

QCoro::Task<> MediaUploadRun::seedMediaCache(Message server, QString path)
{
    for (const Attachment &attachment : server.attachments) {
        if (attachment.kind() == Attachment::File || attachment.path.isEmpty())
            continue;
        const QString ending = attachment.isVideo() ? u"mp4"_s : QFileInfo(path).suffix();
        co_await seedCache(attachment.cacheKey(), attachment.fullUrl(), path, ending);
        co_await seedCache(attachment.thumbnailCacheKey(), attachment.thumbnailUrl(), m_task->localPreviewPath, u"jpg"_s);
    }
}

void MediaUploadRun::failed(const UploadFailure &failure)
{
    if (failure.kind == UploadFailure::NoLink) {
        if (m_task->quickRetries < mostQuickRetries)
            m_parts.uploads.retrySoon(m_task, m_temp, failure.text);
        else
            m_parts.uploads.scheduleTransientRetry(m_task, failure.text);
        return;
    }
    const QString status = failure.status ? QString::number(*failure.status) : u"-"_s;
    const QString http = failure.kind == UploadFailure::Refused ? u" http="_s + status : QString();
    DebugLogService::upload(u"upload FAILED temp=%1 type=%2%3: %4"_s.arg(QString::number(m_temp->id), m_task->type, http,
                                                                        failure.text), true);
    if (failure.isVoiceRefusal()) {
        m_parts.uploads.dropRefusedUpload(m_task, failure.text);
        return;
    }
    if (failure.isPassing()) {
        m_parts.uploads.scheduleTransientRetry(m_task, failure.text);
        return;
    }
    giveUp(failure);
    if (failure.isStorageFull())
        emit m_parts.provider.storageQuotaExceeded();
    if (failure.kind == UploadFailure::Unusable)
        emit m_parts.provider.uploadRefused(m_task->chatId, failure.text);
}

#include "honeycomb_upload_run.h"

#include "media_uploads.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "services/media/media_tools.h"
#include "services/transport/api_service.h"
#include "upload_failure.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

#include <QFileInfo>
#include <QVariant>

using namespace Qt::Literals::StringLiterals;

QCoro::Task<Message> HoneycombUploadRun::send()
{
    beginPhase(UploadTask::Compressing);
    MediaTools &tools = m_parts.services.mediaTools;
    const MediaTools::Progress compressing = [this](double fraction) {
        if (isStopped())
            return;
        m_task->setProgress(std::clamp(fraction / 2, 0.0, 0.5));
        m_parts.uploads.notifyProgress(false);
    };
    QString path = co_await tools.compressVideo(m_task->filePath, true, compressing);
    checkStopped();
    if (path.isEmpty())
        path = m_task->filePath;
    const QString thumbnail = co_await tools.extractThumbnail(path, true);
    if (thumbnail.isEmpty())
        throw std::runtime_error("honeycomb thumbnail failed");
    checkStopped();

    const bool isUnchanged = path == m_task->filePath;
    beginPhase(UploadTask::Uploading, isUnchanged ? 0 : 0.5);
    const qint64 size = QFileInfo(path).size();
    const HoneycombUpload upload{m_task->chatId, path, thumbnail, duration(), m_task->clientOpId};
    const milliseconds start = Clock::current().elapsed();
    DebugLogService::upload(
        u"CIRCLE upload START chat=%1 size=%2 MB dur=%3s attempt=%4 key=%5"_s.arg(m_task->chatId)
            .arg(double(size) / 1024 / 1024, 0, 'f', 1).arg(upload.duration).arg(m_task->transientRetries + 1)
            .arg(m_task->clientOpId));
    const ApiService::Progress progress = [this, isUnchanged](double fraction) {
        m_task->setProgress(isUnchanged ? std::clamp(fraction, 0.0, 1.0) : std::clamp(0.5 + fraction / 2, 0.5, 1.0));
        noteSent(fraction);
    };
    const auto client = openTransfer(size);
    const QJsonValue answer = co_await m_parts.services.api.uploadHoneycomb(upload, progress, client);
    m_task->abort = {};

    const Message server = Message::fromJson(json::unwrapped(json::unwrapped(answer, {"data"}), {"message"}).toObject());
    DebugLogService::upload(u"CIRCLE upload DONE chat=%1 msg=%2 in %3ms"_s.arg(m_task->chatId).arg(server.id)
                                .arg((Clock::current().elapsed() - start).count()));
    if (server.honeycomb)
        co_await seedCache(server.honeycomb->cacheKey(), server.honeycomb->fullVideoUrl(), path, u"mp4"_s);
    co_return server;
}

int HoneycombUploadRun::duration() const
{
    if (m_temp->honeycomb)
        return m_temp->honeycomb->duration;
    return m_temp->attachments.isEmpty() ? 0 : m_temp->attachments.first().duration.value_or(0);
}

void HoneycombUploadRun::failed(const UploadFailure &failure)
{
    const bool isRefusal = failure.kind == UploadFailure::Refused;
    const QString phase = QVariant::fromValue(m_task->phase()).toString().toLower();
    const QString how = isRefusal ? u"FAIL chat=%1 status=%2"_s.arg(QString::number(m_task->chatId),
                                                                   failure.status ? QString::number(*failure.status) : u"-"_s)
                                  : u"ERROR chat=%1 phase=%2"_s.arg(QString::number(m_task->chatId), phase);
    DebugLogService::upload(u"CIRCLE upload %1 %2: %3"_s.arg(how, failure.isPassing() ? u"→ retry"_s : u"→ failed"_s,
                                                            failure.text), true);
    if (failure.isPassing()) {
        m_parts.uploads.scheduleTransientRetry(m_task, failure.text);
        return;
    }
    if (!isRefusal)
        DebugLogService::error(u"honeycomb upload: "_s + failure.text);
    giveUp(failure);
    if (failure.status == 413)
        emit m_parts.provider.storageQuotaExceeded();
}

void HoneycombUploadRun::cancelled()
{
    DebugLogService::upload(u"CIRCLE upload CANCELLED chat="_s + QString::number(m_task->chatId));
}

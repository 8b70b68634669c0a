#include "upload_run.h"

#include "media_uploads.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/sending/unsent_changes.h"
#include "services/media/media_file_cache.h"
#include "services/transport/upload_client.h"
#include "upload_failure.h"

#include <QFileInfo>

using namespace Qt::Literals::StringLiterals;

namespace {

struct Stopped {};

constexpr qint64 largestSeed = 60 * 1024 * 1024;

} // namespace

UploadRun::UploadRun(ChatParts &parts, UploadTaskPtr task, MessagePtr temp)
    : m_parts(parts), m_task(std::move(task)), m_temp(std::move(temp)), m_account(parts.session.generation.current())
{
}

QCoro::Task<> UploadRun::run()
{
    std::optional<Message> server;
    std::exception_ptr failure;
    try {
        server = co_await send();
    } catch (...) {
        failure = std::current_exception();
    }
    m_task->abort = {};
    if (!m_account.isCurrent())
        co_return;                          // the parts may be gone
    if (m_task->cancelled) {
        cancelled();
        if (server)
            m_parts.unsent.takeBack(server->chatId, server->id, m_task->clientOpId);
    } else if (server) {
        finish(*server);
    } else if (m_task->phase() != UploadTask::Completed) {       // else the message came by another way
        const UploadFailure reason = UploadFailure::of(failure);
        if (reason.kind != UploadFailure::Abandoned)
            failed(reason);
    }
}

void UploadRun::finish(const Message &server)
{
    const MessagePtr temp = m_parts.messages.findLoadedMessage(m_task->chatId, m_temp->id);
    m_parts.temps.replaceTempMessage(m_task->chatId, m_temp->id, server, temp ? *temp : *m_temp);
    m_task->transientRetries = 0;
    m_parts.uploads.scheduleUploadTaskCleanup(m_temp->id);
    m_parts.notify();
}

void UploadRun::giveUp(const UploadFailure &failure)
{
    m_task->setPhase(UploadTask::Failed);
    if (failure.kind == UploadFailure::Refused) {
        m_task->errorCode = failure.status;
        m_parts.uploads.persist(*m_task);
    }
    m_parts.messages.setStatus(m_task->chatId, m_temp->id, MessageStatus::failed);
    m_parts.notify();
}

void UploadRun::checkStopped() const
{
    if (isStopped() || m_task->hasArrived)
        throw Stopped();
}

void UploadRun::beginPhase(UploadTask::Phase phase, double progress)
{
    m_task->setPhase(phase);
    m_task->setProgress(progress);
    qInfo("[Upload] Phase: %s, tempId=%lld", QVariant::fromValue(phase).toString().toLower().toUtf8().constData(), m_temp->id);
    m_parts.notify();
}

std::shared_ptr<UploadClient> UploadRun::openTransfer(qint64 bytes)
{
    const auto client = std::make_shared<UploadClient>();
    m_task->totalBytes = bytes;
    m_task->uploadedBytes = 0;
    // When everything is sent, the service may have made a message of it: its answer tells which one to take back. If it
    // has made one of what was never sent before, everything is, and only the last report is late.
    const bool isFirst = !std::exchange(m_task->wasSent, true);
    m_task->abort = [client, isFirst, task = m_task.get()] {
        const bool isWhole = task->uploadedBytes >= task->totalBytes || (isFirst && task->hasArrived);
        if (task->suspended || !isWhole)
            client->close();
    };
    return client;
}

void UploadRun::noteSent(double fraction)
{
    m_task->uploadedBytes = qRound64(double(*m_task->totalBytes) * fraction);
    if (!isStopped())
        m_parts.uploads.notifyProgress(fraction >= 1);
}

// The sender sees what was sent without fetching it from the service.
QCoro::Task<> UploadRun::seedCache(QString key, QString url, QString path, QString extension)
{
    const qint64 size = QFileInfo(path).size();
    if (isStopped() || key.isEmpty() || size < 1 || size > largestSeed)
        co_return;
    try {
        co_await m_parts.services.mediaCache.putFile(url, path, key, extension);
    } catch (const std::exception &failure) {
        qWarning("[Upload] not cached: %s", failure.what());       // it will be fetched when it is needed
    }
}

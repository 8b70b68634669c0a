#include "reconnection.h"

#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_loader.h"
#include "providers/chat/list/pinned_chats.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/people/contact_actions.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/chat/uploads/media_uploads.h"
#include "refused_changes.h"
#include "services/sync/v2_stack.h"
#include "services/sync/v2_sync_service.h"
#include "services/transport/refusal.h"
#include "services/transport/web_socket_service.h"
#include "temp_reconciler.h"
#include "text_sender.h"
#include "utils/background.h"

#include <QDebug>
#include <QFileInfo>

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

static constexpr milliseconds passInterval = 10s;
static constexpr milliseconds socketPatience = 3s;

void Reconnection::onConnectionRestored()
{
    m_parts.chatLoader.noteBreak();
    m_parts.loader.noteBreak();
    m_parts.presence.noteBreak();
    m_parts.contacts.noteBreak();
    resumeSoon();
}

// Behind a proxy that refuses sockets nothing else brings back what was given up.
void Reconnection::onServiceBack()
{
    if (m_parts.session.currentUserId && !m_parts.session.isOffline && !m_parts.services.socket.isConnected())
        sendAgain();
}

void Reconnection::sendAgain()
{
    inBackground(retryFailedMessages());
    inBackground(m_parts.sender.kickV1SendsNow());
    inBackground(kickOutboxNow());
}

void Reconnection::resumeSoon()
{
    const milliseconds now = Clock::current().elapsed();
    const milliseconds sinceLast = m_lastRestored ? now - *m_lastRestored : passInterval;
    if (sinceLast >= passInterval)
        resumeEverything();
    else if (!m_deferredPass.isActive())
        m_deferredPass.start(passInterval - sinceLast, [this] { resumeSoon(); });
}

void Reconnection::resumeEverything()
{
    m_lastRestored = Clock::current().elapsed();
    m_deferredPass.stop();
    DebugLogService::chat(u"Connection restored — catch-up + retry"_s);
    sendAgain();
    m_parts.pins.tellPins();
    inBackground(m_parts.chatLoader.loadChats());
    inBackground(m_parts.services.sync.probe(m_parts.services.api));
    if (m_parts.session.activeChatId)
        inBackground(refreshOpenChat());
}

QCoro::Task<> Reconnection::refreshOpenChat()
{
    const Turn session = m_parts.session.generation.current();
    co_await m_parts.loader.refreshAfresh(*m_parts.session.activeChatId);
    if (session.isCurrent() && m_parts.session.activeChatId)
        co_await m_parts.reads.markRead(*m_parts.session.activeChatId);
}

// Restarted by themselves are all but those that the service refused for what they are, and those whose file can't be read. One that
// still waits has yet to find that out, and holds up others until then.
static bool isWorthRetrying(const UploadTask &task)
{
    const auto isReadable = [&task] { return QFileInfo(task.filePath).isReadable() || QFileInfo::exists(task.preparedPath); };
    return (task.phase() == UploadTask::Waiting || (task.phase() == UploadTask::Failed && isReadable())) && !isLastingRefusal(task.errorCode);
}

void Reconnection::noteRetried(const QString &socketId)
{
    m_retriedOn = socketId;
    m_retriedAt = Clock::current().now().toMSecsSinceEpoch();
}

bool Reconnection::hasRetriedBefore(qint64 tempId) const
{
    const QString socketId = m_parts.services.socket.socketId();
    return !socketId.isNull() && socketId == m_retriedOn && -tempId > m_retriedAt;
}

// One pass at a time. What was found to have failed since it began needs another: an answer may take long.
QCoro::Task<> Reconnection::retryFailedMessages()
{
    m_isRetryWanted = true;
    if (std::exchange(m_isRetrying, true))
        co_return;
    const Turn session = m_parts.session.generation.current();
    while (session.isCurrent() && std::exchange(m_isRetryWanted, false))
        co_await retryAllFailed();
    if (session.isCurrent())
        m_isRetrying = false;
}

QCoro::Task<> Reconnection::retryAllFailed()
{
    const Turn session = m_parts.session.generation.current();
    const QString socketId = m_parts.services.socket.socketId();
    const MessageList texts = co_await m_parts.sender.givenUpTexts();
    if (!session.isCurrent())
        co_return;
    QList<qint64> uploads;
    for (const UploadTask *task : m_parts.uploads.tasks()) {
        if (isWorthRetrying(*task))
            uploads.append(task->tempMessageId);
    }
    if (texts.isEmpty() && uploads.isEmpty()) {
        noteRetried(socketId);
        co_return;
    }

    qInfo().noquote() << u"[ChatProvider] Retrying %1 texts + %2 uploads"_s.arg(texts.size()).arg(uploads.size());
    for (const MessagePtr &message : texts)
        m_parts.messages.setStatus(message->chatId, message->id, MessageStatus::sending);
    m_parts.notify();
    for (const MessagePtr &message : texts) {
        co_await m_parts.sender.driveV1Send(message->chatId, message->id);
        if (!session.isCurrent())
            co_return;
    }
    noteRetried(socketId);
    m_parts.notify();
    for (const qint64 tempId : uploads) {
        inBackground(m_parts.uploads.retryUpload(tempId));
        co_await sleepFor(500ms);
        if (!session.isCurrent())
            co_return;
    }
}

QCoro::Task<> Reconnection::sendQueuedNow(bool withFailed)
{
    const V2Stack &stack = m_parts.services.stack;
    const Turn session = m_parts.session.generation.current();
    co_await stack.outbox().reclaimStaleInFlight();
    if (session.isCurrent())
        co_await stack.outbox().kickRetriesNow();
    if (withFailed && session.isCurrent())
        co_await stack.outbox().retryFailedNow();
    if (session.isCurrent())
        co_await m_parts.services.worker.tick();
}

QCoro::Task<> Reconnection::kickOutboxNow()
{
    if (!m_parts.services.stack.isReady())
        co_return;
    const Turn session = m_parts.session.generation.current();
    try {
        co_await sendQueuedNow(true);
        if (session.isCurrent())
            co_await m_parts.temps.syncFailedTempsWithOutbox();
    } catch (const std::exception &error) {
        DebugLogService::chat("outbox kick on reconnect failed: "_L1 + QString::fromUtf8(error.what()));
    }
    if (!session.isCurrent())
        co_return;
    inBackground(m_parts.refused.look());
    co_await sleepFor(6s);
    if (session.isCurrent())
        co_await m_parts.temps.reconcileSendingTemps();
}

QCoro::Task<> Reconnection::coldStartResumeSends()
{
    if (!m_parts.services.stack.isReady())
        co_return;
    const Turn session = m_parts.session.generation.current();
    try {
        co_await sendQueuedNow(false);
        if (session.isCurrent())
            co_await loadUnsent();
        const bool wasConnectionQuicker = m_isRetrying || !m_retriedOn.isNull();       // and hasn't found all of them
        if (session.isCurrent() && wasConnectionQuicker)
            co_await retryFailedMessages();
    } catch (const std::exception &error) {
        DebugLogService::chat("cold-start outbox resume failed: "_L1 + QString::fromUtf8(error.what()));
    }
    co_await sleepFor(socketPatience);                              // where none opens, the start counts as the connection
    if (session.isCurrent())
        onServiceBack();
}

// What waits for the direct carrier is known only to the stored messages, and those may lie far back in their chats.
QCoro::Task<> Reconnection::loadUnsent()
{
    const Turn session = m_parts.session.generation.current();
    const V2Stack &stack = m_parts.services.stack;
    const QList<Message> written = co_await stack.messages().unsent();
    for (const Message &message : written) {
        if (session.isCurrent() && !m_parts.messages.hasList(message.chatId))
            co_await m_parts.loader.loadMessages(message.chatId);
    }
    if (!session.isCurrent())
        co_return;
    const QList<Message> waiting = co_await stack.messages().unsent();
    if (!session.isCurrent())
        co_return;
    for (const Message &message : waiting) {
        if (!m_parts.temps.realIdForTemp(message.id) && !m_parts.messages.isRecentlyDeleted(message.id))
            m_parts.messages.addToLists(message.chatId, shared({message}));
    }
    co_await m_parts.temps.reconcileSendingTemps();
}

void Reconnection::reset()
{
    m_lastRestored.reset();
    m_deferredPass.stop();
    m_isRetrying = false;
    m_isRetryWanted = false;
    m_retriedOn.clear();
}

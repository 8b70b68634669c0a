#include "text_sender.h"

#include "database/database_service.h"
#include "message_actions.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_previews.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/chat/chat_service.h"
#include "services/sync/outbox_service.h"
#include "services/sync/outbox_worker.h"
#include "services/sync/untaken_texts.h"
#include "services/sync/v2_capabilities.h"
#include "services/sync/v2_stack.h"
#include "services/transport/refusal.h"
#include "services/transport/web_socket_service.h"
#include "temp_reconciler.h"
#include "unsent_changes.h"
#include "utils/background.h"
#include "utils/errors.h"
#include "utils/json.h"
#include "utils/utc.h"
#include "utils/waiting.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

static std::chrono::seconds backoff(int failures)
{
    static constexpr int delays[] = {2, 4, 8, 15, 30, 60};
    return std::chrono::seconds(delays[std::clamp(failures, 1, 6) - 1]);
}

QCoro::Task<> TextSender::sendMessage(qint64 chatId, QString text, Options options)
{
    if (!m_parts.session.currentUserId)
        co_return;
    const bool isSticker = !options.stickerPath.isNull();
    const QJsonObject givenMeta = options.meta.value_or(QJsonObject());
    QJsonObject meta = givenMeta;
    meta["client_op_id"_L1] = OutboxRepository::newOpId();
    Message temp = Message::temporary({.chatId = chatId, .userId = *m_parts.session.currentUserId,
                                       .createdAt = monotonicSendTime(chatId), .text = text,
                                       .type = isSticker ? u"sticker"_s : u"text"_s, .meta = meta,
                                       .replyToId = options.replyToId, .replyTo = options.replyTo,
                                       .stickerPath = options.stickerPath,
                                       .previousId = m_parts.messages.lastTemporaryId(chatId)});
    if (const auto sentTarget = replyTarget(temp.replyToId))
        temp.replyToId = sentTarget;

    m_parts.messages.appendToLists(chatId, std::make_shared<const Message>(temp));
    m_parts.previews.updateChatLastMessage(chatId, temp);
    m_parts.messages.bumpMessageVersion(chatId);
    m_parts.notify();
    m_parts.services.database.upsertMessage(temp);

    const Turn session = m_parts.session.generation.current();
    if (isOutboxOpen() && !isSticker && temp.replyToId.value_or(0) >= 0) {
        const bool isQueued = co_await queue(temp, givenMeta);
        if (isQueued || !session.isCurrent())
            co_return;
    }
    co_await driveV1Send(chatId, temp.id);
}

QCoro::Task<bool> TextSender::queue(Message message, QJsonObject meta)
{
    QList<qint64> mentions;
    for (const QJsonValue &mention : meta.value("mentions"_L1).toArray()) {
        if (const auto userId = json::looseInt(mention))
            mentions.append(*userId);
    }
    const OutboxService::Message queued{.text = message.text, .clientOpId = message.clientOpId(),
                                        .replyToId = replyTarget(message.replyToId), .mentions = mentions, .meta = meta};
    const Turn session = m_parts.session.generation.current();
    try {
        auto queueing = m_parts.services.outbox.enqueueInTurn(message.chatId, placeOf(message.chatId, message.id), queued);
        const bool isQueued = co_await queueing;
        if (!isQueued || !session.isCurrent())
            co_return isQueued;
    } catch (const std::exception &error) {
        const QString reason = QString::fromUtf8(error.what());
        DebugLogService::v2(u"sendMessage(v2) enqueue failed: %1 — fallback to v1"_s.arg(reason), true);
        co_return false;
    }
    m_parts.services.worker.tick();
    DebugLogService::v2(u"sendMessage(v2): tempId=%1 op=%2 chat=%3"_s.arg(message.id).arg(message.clientOpId()).arg(message.chatId));
    co_return true;
}

QDateTime TextSender::monotonicSendTime(qint64 chatId) const
{
    const QDateTime now = Clock::current().now().toUTC();
    qint64 latest = std::numeric_limits<qint64>::min();
    const auto note = [&latest](const QDateTime &time) { latest = std::max(latest, time.toSecsSinceEpoch()); };
    for (const MessagePtr &message : m_parts.messages.getAllMessages(chatId))
        note(message->createdAt);
    for (const MessagePtr &message : m_parts.messages.getMessages(chatId))
        note(message->createdAt);
    if (const auto seen = m_parts.messages.newestSeen(chatId))
        note(*seen);
    if (const ChatPtr chat = m_parts.list.getChat(chatId); chat && chat->lastMessage)
        note(chat->lastMessage->createdAt);
    return now.toSecsSinceEpoch() > latest ? now : QDateTime::fromSecsSinceEpoch(latest + 1, utc);
}

bool TextSender::isOutboxOpen() const
{
    return m_parts.session.outboxWritesEnabled && m_parts.services.capabilities.supports(u"write_v2"_s)
        && m_parts.services.stack.isReady();
}

bool TextSender::isOutboxCarried(const QString &rowStatus) const
{
    // Without keyed writes the outbox stands still: what it holds from an earlier run has to go directly.
    const V2Capabilities &capabilities = m_parts.services.capabilities;
    const bool isRunning = !capabilities.isProbed() || capabilities.supports(u"write_v2"_s);
    return !rowStatus.isNull() && (isRunning || rowStatus == "done"_L1);
}

QCoro::Task<bool> TextSender::ownedByOutbox(QString opId)
{
    if (!m_parts.services.stack.isReady())
        co_return false;
    const Turn session = m_parts.session.generation.current();
    try {
        const QString status = co_await m_parts.services.stack.outbox().statusByClientOpId(opId);
        co_return !session.isCurrent() || isOutboxCarried(status);
    } catch (const std::exception &) {
        co_return true;                     // it may hold the message
    }
}

// The direct carrier

QCoro::Task<> TextSender::driveV1Send(qint64 chatId, qint64 tempId)
{
    Text &text = textOf(chatId, tempId);
    if (text.state == InLine)
        co_return;
    text.state = Waiting;
    co_await sendLine(chatId, tempId);
}

QCoro::Task<> TextSender::sendLine(qint64 chatId, qint64 tempId)
{
    QList<qint64> line;                     // in the order in which they were written
    for (auto &[id, text] : m_texts) {
        const bool isBefore = id > tempId && !text.isOvertaken;
        if (text.chatId == chatId && text.state == Waiting && (isBefore || id == tempId || text.isFollowing())) {
            text.state = InLine;
            text.timer.stop();
            line.prepend(id);
        }
    }
    std::optional<QCoro::Task<>> own;
    for (const qint64 id : std::as_const(line)) {
        QCoro::Task<> sending = sendInTurn(chatId, id);
        if (id == tempId)
            own = std::move(sending);
    }
    if (own)
        co_await *own;
}

QCoro::Task<> TextSender::sendInTurn(qint64 chatId, qint64 tempId)
{
    const Turn session = m_parts.session.generation.current();
    const Turnstile::Pass place = co_await m_lines.try_emplace(chatId, 1).first->second.enter();
    if (session.isCurrent())
        co_await inBackground(attempt(chatId, tempId));
    if (session.isCurrent() && known(tempId).state == InLine)
        m_texts.erase(tempId);              // the attempt has thrown
}

void TextSender::onConfirmed(qint64 tempId)
{
    if (m_texts.empty())
        return;
    const Turn session = m_parts.session.generation.current();
    QMetaObject::invokeMethod(&m_parts.provider, [this, session, tempId] {      // once it has its place in the lists
        if (!session.isCurrent())
            return;
        withdraw(tempId);
        for (const auto &[tempId, text] : m_texts) {
            if (text.state == Waiting && text.timer.isActive() && text.failures == 0) {
                driveV1Send(text.chatId, tempId);
                return;
            }
        }
    }, Qt::QueuedConnection);
}

QCoro::Task<> TextSender::attempt(qint64 chatId, qint64 tempId)
{
    const Turn session = m_parts.session.generation.current();
    if (const MessagePtr answer = m_parts.messages.findLoadedMessage(chatId, tempId))
        co_await m_parts.temps.findAnswered(*answer);
    const bool isBehind = session.isCurrent() && co_await sendEarlierFirst(chatId, tempId);
    if (!session.isCurrent())
        co_return;
    const MessagePtr temp = m_parts.messages.findLoadedMessage(chatId, tempId);
    if (isOver(chatId, tempId))
        m_texts.erase(tempId);
    else if (isBehind || awaitsReplyTarget(chatId, temp->replyToId))
        waitForOthers(*temp);
    else
        co_await post(*temp);
}

// Behind one that waits for its next attempt it follows that; else it looks again soon.
void TextSender::waitForOthers(const Message &temp)
{
    if (isHeld(temp.chatId, temp.id) || known(temp.replyToId.value_or(0)).state == Waiting)
        textOf(temp.chatId, temp.id).state = Waiting;
    else
        retryAfter(backoff(1), temp.chatId, temp.id);
}

QCoro::Task<> TextSender::post(Message temp)
{
    const qint64 chatId = temp.chatId;
    const Turn session = m_parts.session.generation.current();
    ChatService::NewMessage request{.text = temp.text, .idempotencyKey = temp.clientOpId(), .meta = temp.meta,
                                    .replyToId = replyTarget(temp.replyToId), .stickerPath = temp.stickerPath};
    if (request.meta) {
        request.meta->remove("client_op_id"_L1);
        if (request.meta->isEmpty())
            request.meta.reset();
    }

    std::optional<Message> confirmed;
    std::exception_ptr failure;
    try {
        auto sending = m_parts.services.chats.sendMessage(chatId, request);
        confirmed = co_await sending;
    } catch (...) {
        failure = std::current_exception();
    }
    if (!session.isCurrent())               // its stored copy is sent again, with the same key, when the account is back
        co_return;
    if (!failure)
        co_return confirm(chatId, temp, *confirmed);
    if (isTransientSendError(failure))
        co_await m_parts.services.untaken.note(temp.clientOpId());
    if (!session.isCurrent())
        co_return;
    if (isOver(chatId, temp.id))            // a late refusal ends no group that the user is back in
        m_texts.erase(temp.id);
    else
        takeFailure(chatId, temp, failure);
}

void TextSender::confirm(qint64 chatId, const Message &temp, const Message &confirmed)
{
    m_texts.erase(temp.id);
    for (auto &[id, text] : m_texts)
        text.isOvertaken |= text.chatId == chatId && id > temp.id && isStuck(chatId, id);
    if (!m_parts.temps.replaceTempMessage(chatId, temp.id, confirmed, temp))
        return;
    m_parts.notify();
    repairSwapLater(chatId, temp.id, confirmed);
}

QCoro::Task<> TextSender::repairSwapLater(qint64 chatId, qint64 tempId, Message confirmed)
{
    const Turn session = m_parts.session.generation.current();
    co_await sleepFor(3s);
    if (session.isCurrent())
        co_await m_parts.services.database.ensureTempSwapped(tempId, confirmed, chatId);
}

void TextSender::takeFailure(qint64 chatId, const Message &temp, const std::exception_ptr &error)
{
    if (m_parts.actions.handleRemovedFromGroupError(chatId, error, ChatEnds::Refused))
        return giveUp(chatId, temp, error);
    if (temp.clientOpId().isNull() || !isTransientSendError(error)) {
        giveUp(chatId, temp, error);
        qWarning().noquote() << "Send message error:" << errorText(error);
        DebugLogService::error(u"Send msg %1: %2"_s.arg(temp.id).arg(errorText(error)));
        return;
    }
    if (temp.status != MessageStatus::sending)
        m_parts.messages.setStatus(chatId, temp.id, MessageStatus::sending);
    m_parts.notify();                       // files may wait for it
    const int failures = ++textOf(chatId, temp.id).failures;
    const auto delay = backoff(failures);
    DebugLogService::chat(u"v1 send %1: %2 → повтор через %3с (попытка %4)"_s
                              .arg(temp.id).arg(errorText(error)).arg(delay.count()).arg(failures));
    retryAfter(delay, chatId, temp.id);
}

void TextSender::giveUp(qint64 chatId, const Message &temp, const std::exception_ptr &refusal)
{
    m_texts.erase(temp.id);
    if (m_parts.services.stack.isReady() && !temp.clientOpId().isNull())
        inBackground(m_parts.services.stack.outbox().noteRefusal(temp.clientOpId(), refusalStatus(refusal), errorText(refusal)));
    m_parts.messages.setStatus(chatId, temp.id, MessageStatus::failed);
    m_parts.notify();
}

void TextSender::retryAfter(milliseconds delay, qint64 chatId, qint64 tempId)
{
    Text &text = textOf(chatId, tempId);
    text.state = Waiting;
    text.timer.start(delay, [this, chatId, tempId] { driveV1Send(chatId, tempId); });
}

bool TextSender::isTransientSendError(std::exception_ptr error)
{
    try {
        std::rethrow_exception(error);
    } catch (const ApiException &refusal) {
        const int status = refusal.status.value_or(500);
        return status == 408 || status == 425 || status == 429 || status >= 500;
    } catch (const TransportException &) {
        return true;
    } catch (const TimeLimitExceeded &) {
        return true;
    } catch (const JsonError &) {           // a good answer, but not the service's own
        return true;
    } catch (...) {
        return false;
    }
}

bool TextSender::isV1TextTemp(const Message &message) const
{
    return message.isTemporary() && message.attachments.isEmpty() && !m_parts.uploads.getUploadTask(message.id)
        && (!message.text.isEmpty() || !message.stickerPath.isNull()) && !message.clientOpId().isNull();
}

QCoro::Task<> TextSender::kickV1SendsNow()
{
    const Turn session = m_parts.session.generation.current();
    MessageList waiting;
    for (const qint64 chatId : m_parts.messages.chatIds()) {
        for (const MessagePtr &message : m_parts.messages.temporaryMessages(chatId)) {
            if (message->status == MessageStatus::sending && isV1TextTemp(*message))
                waiting.append(message);
        }
    }
    for (const MessagePtr &message : waiting) {
        const bool isOwned = co_await ownedByOutbox(message->clientOpId());
        if (!session.isCurrent())
            co_return;
        if (isOwned)
            continue;
        textOf(message->chatId, message->id).failures = 0;      // also of one that is just failing
        driveV1Send(message->chatId, message->id);
    }
}

// One that may be with the service already stays in line until that has answered: nobody leaves the account before.
void TextSender::forget(qint64 tempId)
{
    const auto text = m_texts.find(tempId);
    if (text == m_texts.end())
        return;
    text->second.isGivenUp = false;
    if (text->second.state != InLine)
        m_texts.erase(text);
}

void TextSender::withdraw(qint64 tempId)
{
    const qint64 chatId = known(tempId).chatId;
    const bool wasWaiting = known(tempId).state == Waiting;
    forget(tempId);
    if (!wasWaiting)
        return;
    for (const auto &[laterId, text] : m_texts) {
        if (text.chatId == chatId && text.isFollowing() && !isHeld(chatId, laterId)) {
            driveV1Send(chatId, laterId);           // it has waited for that message
            return;
        }
    }
}

// Who comes back may send them again, from their bubbles.
void TextSender::endTextsOf(qint64 chatId)
{
    const MessageList unsent = m_parts.messages.temporaryMessages(chatId);
    for (const MessagePtr &message : unsent) {
        forget(message->id);
        if (message->status == MessageStatus::sending)
            m_parts.messages.setStatus(chatId, message->id, MessageStatus::failed);
    }
    if (m_parts.services.stack.isReady())
        inBackground(m_parts.services.stack.outbox().failTexts(chatId, u"the chat has ended"_s));
    for (const MessagePtr &message : unsent)
        m_parts.unsent.onRefused(*message); // as it was edited last
}

bool TextSender::isDriven(qint64 tempId) const
{
    return known(tempId).state != Resting;
}

bool TextSender::hasActiveSends() const
{
    const QList<UploadTask *> tasks = m_parts.uploads.tasks();
    const bool isOnline = m_parts.services.socket.isConnected();       // else a file may wait for hours behind a text
    const auto isInLine = [](const auto &text) { return text.second.state == InLine; };
    return std::any_of(m_texts.begin(), m_texts.end(), isInLine) || std::any_of(tasks.begin(), tasks.end(), [isOnline](const UploadTask *task) {
        const bool isUnderWay = task->phase() == UploadTask::Compressing || task->phase() == UploadTask::Uploading;
        return isUnderWay && (isOnline || task->hasPlace);
    });
}

void TextSender::reset()
{
    m_texts.clear();
    m_lines.clear();
}

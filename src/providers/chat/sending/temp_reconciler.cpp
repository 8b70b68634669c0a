#include "temp_reconciler.h"

#include "database/database_service.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_previews.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_merge.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/uploads/media_uploads.h"
#include "message_actions.h"
#include "refused_changes.h"
#include "services/sync/v2_stack.h"
#include "text_sender.h"
#include "unsent_changes.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/utc.h"

using namespace Qt::Literals::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr milliseconds firstRetry = 2s;

milliseconds ageOf(qint64 tempId)
{
    return milliseconds(Clock::current().now().toMSecsSinceEpoch() + tempId);
}

void log(const QString &text, bool isError = false)
{
    DebugLogService::v2(text, isError);
}

QString chatSuffix(qint64 chatId)
{
    return u" (chat=%1"_s.arg(chatId);
}

// What the service's copy doesn't know of the message as it was written here.
Message withLocalKnowledge(Message message, const Message &temp)
{
    if (message.mediaGroupId.isNull())
        message.mediaGroupId = temp.mediaGroupId;
    if (!message.replyTo)
        message.replyTo = temp.replyTo;
    if (!message.replyToId)
        message.replyToId = temp.replyToId;
    message.meta = message_merge::overlaidMeta(temp.meta, message.meta);
    message_merge::keepLocalFiles(message, temp);
    return message;
}

// A copy that came earlier may hold the files of another message of its album.
bool correctLocalFiles(QList<Attachment> &attachments, const QList<Attachment> &known)
{
    if (attachments.size() != known.size())
        return false;
    bool hasChanged = false;
    for (qsizetype i = 0; i < attachments.size(); ++i)
        hasChanged |= message_merge::takeLocalFiles(attachments[i], known[i], attachments[i]);
    return hasChanged;
}

bool haveSameKind(const Message &a, const Message &b)
{
    return a.attachments.isEmpty() == b.attachments.isEmpty();
}

// What a message without a key may be a copy of. A file that is still to be sent is left out: the other may come from
// another device, and an upload that has lost its message doesn't go on after a restart.
MessageList replaceableTemps(const ChatParts &parts, qint64 chatId)
{
    MessageList temps = parts.messages.temporaryMessages(chatId);
    temps.removeIf([&parts](const MessagePtr &temp) { return parts.uploads.getUploadTask(temp->id) != nullptr; });
    return temps;
}

} // namespace

bool TempReconciler::replaceTempMessage(qint64 chatId, qint64 tempId, const Message &server, const Message &temp)
{
    m_parts.unsent.onTaken(tempId, server.text, server.meta);
    return takeOver(chatId, tempId, server, temp);
}

bool TempReconciler::takeOver(qint64 chatId, qint64 tempId, const Message &server, const Message &temp)
{
    if (m_parts.unsent.takeBack(chatId, server.id, temp.clientOpId()))
        return false;
    noteRealId(tempId, server.id);
    if (m_parts.messages.isGone(chatId, server.id)) {
        m_parts.messages.removeMessageFromChat(chatId, tempId);
        m_parts.messages.removeMessageFromBothCaches(chatId, tempId);       // also when its chat isn't loaded
        m_parts.messages.bumpMessageVersion(chatId);
        m_parts.notify();
        return false;
    }

    const Message message = withLocalKnowledge(server, temp);
    MessagePtr confirmed = std::make_shared<const Message>(message);
    if (const MessagePtr present = m_parts.messages.findLoadedMessage(chatId, server.id)) {
        Message healed = *present;
        confirmed = present;
        if (correctLocalFiles(healed.attachments, message.attachments)) {
            log(u"swap heal: real=%1 localFilePath corrected (album cross-glue)"_s.arg(server.id));
            confirmed = std::make_shared<const Message>(healed);
        }
    }
    swapInMemory(chatId, tempId, confirmed);
    m_parts.messages.bumpMessageVersion(chatId);
    m_parts.services.database.replaceTempMessage(tempId, *confirmed);
    m_parts.previews.updateChatLastMessage(chatId, *confirmed);
    log(u"swap: temp=%1 → real=%2"_s.arg(tempId).arg(server.id) + chatSuffix(chatId) + u')');
    if (!message.attachments.isEmpty())
        scheduleStatusCatchup(chatId);
    // Whoever sends once more gets the first answer again, and the message may be gone since. The clock may have been set back.
    if (std::chrono::abs(ageOf(tempId)) >= firstRetry)
        m_parts.loader.doubt(chatId, server.id);
    return true;
}

void TempReconciler::swapInMemory(qint64 chatId, qint64 tempId, const MessagePtr &confirmed)
{
    m_parts.messages.forgetMessage(chatId, tempId);
    bumpLaterTemps(chatId, tempId, confirmed->createdAt);
    m_parts.messages.putInPlace(chatId, confirmed);
    m_parts.previews.patchPreview(tempId, [&confirmed](const Message &) { return *confirmed; });
}

// Smaller temporary ids are later ones. Stored times are whole seconds, so a second lies between two messages.
void TempReconciler::bumpLaterTemps(qint64 chatId, qint64 tempId, const QDateTime &createdAt)
{
    MessageList later = m_parts.messages.temporaryMessages(chatId);
    later.removeIf([tempId](const MessagePtr &message) { return message->id >= tempId; });
    std::sort(later.begin(), later.end(), [](const MessagePtr &a, const MessagePtr &b) { return a->id > b->id; });
    qint64 previous = createdAt.toSecsSinceEpoch();
    for (const MessagePtr &message : later) {
        const qint64 second = std::max(message->createdAt.toSecsSinceEpoch(), previous + 1);
        if (second != message->createdAt.toSecsSinceEpoch()) {
            Message moved = *message;
            moved.createdAt = QDateTime::fromSecsSinceEpoch(second, utc);
            m_parts.messages.putInPlace(chatId, std::make_shared<const Message>(moved));
        }
        previous = second;
    }
}

void TempReconciler::scheduleStatusCatchup(qint64 chatId)
{
    static constexpr milliseconds delays[] = {4s, 10s, 20s};
    std::array<Timer, 3> &timers = m_catchups[chatId];
    for (size_t i = 0; i < timers.size(); ++i) {
        timers[i].start(delays[i], [this, chatId] {
            if (m_parts.session.activeChatId == chatId)
                m_parts.loader.refreshMessages(chatId);
        });
    }
}

void TempReconciler::noteRealId(qint64 tempId, qint64 realId)
{
    m_realIds.insert(tempId, realId);
    m_tempIds.insert(realId, tempId);
    m_parts.loader.noteConfirmedId(realId);
    tellAnswers(tempId, realId);
    m_parts.unsent.onConfirmed(tempId, realId);
    m_parts.sender.onConfirmed(tempId);
}

// Answers that wait to be sent, perhaps in a later run, have to name the message as the service does.
void TempReconciler::tellAnswers(qint64 tempId, qint64 realId)
{
    for (const qint64 chatId : m_parts.messages.chatIds()) {
        for (const MessagePtr &answer : m_parts.messages.temporaryMessages(chatId)) {
            if (answer->replyToId != tempId)
                continue;
            m_parts.messages.updateMessageInBothCaches(chatId, answer->id, [realId](Message message) {
                message.replyToId = realId;
                return message;
            });
        }
    }
    for (UploadTask *task : m_parts.uploads.tasks()) {
        if (task->replyToId != tempId)
            continue;
        task->replyToId = realId;
        m_parts.uploads.persist(*task);
    }
}

QCoro::Task<> TempReconciler::findAnswered(Message answer)
{
    const qint64 tempId = answer.replyToId.value_or(0);
    const QString key = answer.replyTo ? answer.replyTo->clientOpId() : QString();
    if (tempId >= 0 || key.isEmpty() || realIdForTemp(tempId) || !m_parts.services.stack.isReady())
        co_return;
    const Turn session = m_parts.session.generation.current();
    try {
        const auto id = co_await m_parts.services.stack.messages().idOf(key);
        if (session.isCurrent() && id.value_or(0) > 0)
            tellAnswers(tempId, *id);
    } catch (const std::exception &error) {
        log("looking for an answered message failed: "_L1 + QString::fromUtf8(error.what()), true);
    }
}

std::optional<qint64> TempReconciler::tempIdForReal(qint64 realId) const
{
    const auto found = m_tempIds.constFind(realId);
    return found == m_tempIds.cend() ? std::nullopt : std::optional(*found);
}

std::optional<qint64> TempReconciler::realIdForTemp(qint64 tempId) const
{
    const auto found = m_realIds.constFind(tempId);
    return found == m_realIds.cend() ? std::nullopt : std::optional(*found);
}

MessagePtr TempReconciler::matchTempForEcho(qint64 chatId, const Message &echo) const
{
    if (const QString opId = echo.clientOpId(); !opId.isNull())
        return m_parts.messages.findByClientOpId(chatId, opId);
    if (echo.forwardedFrom)                             // made by the service: it never waited here
        return nullptr;
    const MessageList temps = replaceableTemps(m_parts, chatId);
    const auto onlyOne = [&temps](auto fits) {
        const auto first = std::find_if(temps.begin(), temps.end(), fits);
        const bool isOnly = first != temps.end() && std::none_of(first + 1, temps.end(), fits);
        return isOnly ? *first : nullptr;
    };
    if (!echo.mediaGroupId.isEmpty()) {
        if (const MessagePtr member = onlyOne([&](const MessagePtr &temp) { return temp->mediaGroupId == echo.mediaGroupId; }))
            return member;
    }
    if (!echo.text.isEmpty()) {
        for (const MessagePtr &temp : temps) {
            if (temp->text == echo.text && haveSameKind(*temp, echo))
                return temp;
        }
    }
    return onlyOne([&](const MessagePtr &temp) {        // another text is another message, from another device
        return temp->status == MessageStatus::sending && temp->type == echo.type && temp->text == echo.text && haveSameKind(*temp, echo);
    });
}

MessagePtr TempReconciler::findTempForServerCopy(qint64 chatId, const Message &server) const
{
    if (const QString opId = server.clientOpId(); !opId.isNull())
        return m_parts.messages.findByClientOpId(chatId, opId);
    if (server.text.isEmpty() || server.forwardedFrom)
        return nullptr;
    for (const MessagePtr &temp : replaceableTemps(m_parts, chatId)) {
        if (temp->text == server.text && haveSameKind(*temp, server))
            return temp;
    }
    return nullptr;
}

void TempReconciler::onOutboxComplete(const DbOutboxData &row, const OutboxResult &result)
{
    if (row.opType == "send_message"_L1)
        onMessageSent(row, result);
    else
        m_parts.refused.onOutboxComplete(row, result);
}

void TempReconciler::onMessageSent(const DbOutboxData &row, const OutboxResult &result)
{
    const qint64 chatId = row.chatId.value_or(0);
    const auto messageId = result.messageId();
    if (messageId && m_parts.unsent.takeBack(chatId, *messageId, row.clientOpId))
        return;
    if (result.refusal)
        m_parts.actions.handleRemovedFromGroupError(chatId, result.refusal, ChatEnds::RefusedInOutbox);
    const MessagePtr temp = m_parts.messages.findByClientOpId(chatId, row.clientOpId);
    if (!temp) {
        if (messageId)
            inBackground(loadSent(row, result));
        return;
    }
    if (!result.isDone()) {
        if (result.refusal)
            m_parts.sender.withdraw(temp->id);
        else if (m_parts.sender.isDriven(temp->id))
            return;                             // given up there, but it is on its direct way, too
        m_parts.messages.setStatus(chatId, temp->id, MessageStatus::failed);
        m_parts.unsent.onRefused(*temp);
        log(u"outbox: marked temp %1 failed"_s.arg(temp->id) + chatSuffix(chatId) + u" reason=%1)"_s.arg(result.error));
    } else if (!messageId) {
        m_parts.messages.setStatus(chatId, temp->id, MessageStatus::sent);
        log(u"outbox: marked temp %1 sent"_s.arg(temp->id) + chatSuffix(chatId) + ", no message_id in resp)"_L1);
    } else {
        Message confirmed = *temp;
        confirmed.id = *messageId;
        confirmed.status = MessageStatus::sent;
        confirmed.isSending = false;
        confirmed.createdAt = result.messageCreatedAt().value_or(temp->createdAt);
        if (const QJsonObject held = result.message(); held["text"_L1].isString())
            m_parts.unsent.onTaken(temp->id, held["text"_L1].toString(), held["meta"_L1].toObject());
        takeOver(chatId, temp->id, confirmed, *temp);
        log(u"outbox: temp %1 → real %2"_s.arg(temp->id).arg(*messageId) + chatSuffix(chatId) + " via HTTP response)"_L1);
    }
    m_parts.notify();
}

// Its chat isn't loaded yet, after a restart, say: answers that wait there have to name it.
QCoro::Task<> TempReconciler::loadSent(DbOutboxData row, OutboxResult result)
{
    const Turn session = m_parts.session.generation.current();
    const auto id = co_await m_parts.services.stack.messages().idOf(row.clientOpId);
    if (!session.isCurrent() || id.value_or(0) >= 0)
        co_return;
    const MessagePtr temp = co_await m_parts.messages.loadUnsent(*id);
    if (session.isCurrent() && temp)
        onMessageSent(row, result);
}

void TempReconciler::onApplierTempReconciled(const TempAdopted &change)
{
    const auto &[chatId, tempId, realId, createdAt, hasSameKey] = change;
    if (m_parts.unsent.takeBackTemp(chatId, realId, tempId))
        return;
    noteRealId(tempId, realId);
    if (hasSameKey)
        m_parts.uploads.noteArrived(tempId);
    const auto arrived = [&change](Message message) {
        message.id = change.realId;
        message.status = MessageStatus::sent;
        message.isSending = false;
        message.createdAt = change.createdAt;
        return message;
    };
    const MessagePtr temp = m_parts.messages.findLoadedMessage(chatId, tempId);
    if (!temp) {                                    // written before a restart: only the chat list may show it yet
        if (m_parts.previews.patchPreview(tempId, arrived))
            m_parts.loader.refreshMessages(chatId);
        return;
    }
    const MessagePtr present = m_parts.messages.findLoadedMessage(chatId, realId);
    const Message known = hasSameKey ? m_parts.uploads.withTaskKnowledge(tempId, arrived(*temp)) : arrived(*temp);
    swapInMemory(chatId, tempId, present ? present : std::make_shared<const Message>(known));
    if (!known.attachments.isEmpty())
        scheduleStatusCatchup(chatId);              // only a page tells where its files lie, should the answer be lost
    log(u"applier-reconcile: temp %1 → real %2 evicted from memory"_s.arg(tempId).arg(realId) + chatSuffix(chatId) + u')');
    m_parts.messages.bumpMessageVersion(chatId);
    m_parts.notify();
}

MessageList TempReconciler::keyedTemps(MessageStatus status) const
{
    MessageList found;
    for (const qint64 chatId : m_parts.messages.chatIds()) {
        for (const MessagePtr &message : m_parts.messages.temporaryMessages(chatId)) {
            if (message->status == status && !message->clientOpId().isEmpty())
                found.append(message);
        }
    }
    return found;
}

QCoro::Task<> TempReconciler::reconcileSendingTemps()
{
    if (!m_parts.services.stack.isReady())
        co_return;
    const Turn session = m_parts.session.generation.current();
    bool hasChanged = false;
    for (const MessagePtr &temp : keyedTemps(MessageStatus::sending)) {
        QString status;
        try {
            status = co_await m_parts.services.stack.outbox().statusByClientOpId(temp->clientOpId());
        } catch (const std::exception &) {
            continue;                               // the next pass asks again
        }
        if (!session.isCurrent())
            co_return;
        const MessagePtr present = m_parts.messages.findLoadedMessage(temp->chatId, temp->id);
        if (present && present->status == MessageStatus::sending)
            hasChanged |= settle(*present, status);
    }
    if (hasChanged)
        m_parts.notify();
}

bool TempReconciler::settle(const Message &temp, const QString &rowStatus)
{
    const QString chat = u" chat=%1"_s.arg(temp.chatId);
    if (rowStatus == "done"_L1) {
        m_parts.messages.setStatus(temp.chatId, temp.id, MessageStatus::sent);
        log(u"reconcile: temp %1 → sent (outbox done)"_s.arg(temp.id) + chat);
        return true;
    }
    if (rowStatus == "failed"_L1 && !m_parts.sender.isDriven(temp.id)) {
        m_parts.messages.setStatus(temp.chatId, temp.id, MessageStatus::failed);
        m_parts.unsent.onRefused(temp);        // perhaps before its chat was loaded
        log(u"reconcile: temp %1 → failed (outbox failed)"_s.arg(temp.id) + chat);
        return true;
    }
    return !m_parts.sender.isOutboxCarried(rowStatus) && settleWithoutOutbox(temp);
}

bool TempReconciler::settleWithoutOutbox(const Message &temp)
{
    const UploadTask *upload = m_parts.uploads.getUploadTask(temp.id);
    if ((upload && upload->phase() != UploadTask::Failed) || m_parts.sender.isDriven(temp.id))
        return false;
    const QString chat = u" chat=%1"_s.arg(temp.chatId);
    if (m_parts.sender.isV1TextTemp(temp)) {
        log(u"reconcile: temp %1 → v1 resend same key"_s.arg(temp.id) + chat);
        m_parts.sender.driveV1Send(temp.chatId, temp.id);
        return false;
    }
    if (ageOf(temp.id) <= 10min)
        return false;
    m_parts.messages.setStatus(temp.chatId, temp.id, MessageStatus::failed);
    log(u"reconcile: temp %1 → failed (orphan, no outbox row)"_s.arg(temp.id) + chat);
    return true;
}

QCoro::Task<> TempReconciler::syncFailedTempsWithOutbox()
{
    if (!m_parts.services.stack.isReady())
        co_return;
    const Turn session = m_parts.session.generation.current();
    bool hasChanged = false;
    for (const MessagePtr &temp : keyedTemps(MessageStatus::failed)) {
        QString status;
        try {
            status = co_await m_parts.services.stack.outbox().statusByClientOpId(temp->clientOpId());
        } catch (const std::exception &) {
            continue;
        }
        if (!session.isCurrent())
            co_return;
        const MessagePtr present = m_parts.messages.findLoadedMessage(temp->chatId, temp->id);
        if (!present || present->status != MessageStatus::failed || status.isNull() || status == "done"_L1 || status == "failed"_L1)
            continue;
        m_parts.messages.setStatus(temp->chatId, temp->id, MessageStatus::sending);
        log(u"syncFailed: temp %1 → sending (outbox %2) chat=%3"_s.arg(temp->id).arg(status).arg(temp->chatId));
        hasChanged = true;
    }
    if (hasChanged)
        m_parts.notify();
}

void TempReconciler::reset()
{
    m_realIds.clear();
    m_tempIds.clear();
    m_catchups.clear();
}

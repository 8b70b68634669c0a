#include "unsent_changes.h"

#include "database/database_service.h"
#include "message_actions.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/sync/v2_stack.h"
#include "temp_reconciler.h"
#include "text_sender.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"

using namespace Qt::Literals::StringLiterals;

UnsentChanges::Change *UnsentChanges::find(qint64 tempId)
{
    const auto found = std::ranges::find(m_changes, tempId, &Change::tempId);
    return found == m_changes.end() ? nullptr : &*found;
}

const MessageEdit *UnsentChanges::editOf(qint64 tempId)
{
    const Change *change = find(tempId);
    return change && change->edit ? &*change->edit : nullptr;
}

void UnsentChanges::put(const Change &change)
{
    remove(change.tempId);
    m_changes.append(change);
}

void UnsentChanges::remove(qint64 tempId)
{
    m_changes.removeIf([tempId](const Change &change) { return change.tempId == tempId; });
}

// Edits

// The old text may be on its way already, so the edit follows as soon as there is a message to edit.
void UnsentChanges::edit(qint64 tempId, const MessageEdit &edit)
{
    if (const Change *known = find(tempId); known && !known->edit)
        return;                             // its chat was cleared while the field still had it
    const MessagePtr message = m_parts.messages.findLoadedMessage(edit.chatId, tempId);
    put({tempId, message ? message->clientOpId() : QString(), edit});
    m_parts.actions.showEdit(tempId, edit, std::nullopt);
    if (UploadTask *upload = m_parts.uploads.getUploadTask(tempId); upload && upload->phase() != UploadTask::Completed) {
        upload->text = edit.text;
        upload->customEmoji = edit.customEmoji.value_or(QJsonArray());
        m_parts.uploads.persist(*upload);
    }
    if (!message)
        return;
    keep({.temporaryId = tempId, .clientOpId = message->clientOpId(), .chatId = edit.chatId, .edit = edit.toJson()});
    if (message->status == MessageStatus::failed)
        onRefused(*message);
}

void UnsentChanges::onRefused(const Message &temp)
{
    const MessageEdit *edit = editOf(temp.id);
    const V2Stack &stack = m_parts.services.stack;
    if (edit && stack.isReady())
        inBackground(stack.outbox().correctFailed(temp.clientOpId(), edit->text, edit->customEmoji.value_or(QJsonArray())));
}

void UnsentChanges::onTaken(qint64 tempId, const QString &text, const std::optional<QJsonObject> &meta)
{
    const MessageEdit *edit = editOf(tempId);
    if (!edit || edit->text != text
        || edit->customEmoji.value_or(QJsonArray()) != meta.value_or(QJsonObject())["custom_emoji"_L1].toArray())
        return;
    remove(tempId);
    forget(tempId);
}

void UnsentChanges::onConfirmed(qint64 tempId, qint64 realId)
{
    const MessageEdit *made = editOf(tempId);
    if (!made)
        return;
    const MessageEdit edit = *made;
    remove(tempId);
    const Turn session = m_parts.session.generation.current();
    QMetaObject::invokeMethod(&m_parts.provider, [=, this] {    // once it has its place in the lists
        if (session.isCurrent())
            makeLateEdit(tempId, realId, edit);
    }, Qt::QueuedConnection);
}

QCoro::Task<> UnsentChanges::makeLateEdit(qint64 tempId, qint64 realId, MessageEdit edit)
{
    const Turn session = m_parts.session.generation.current();
    co_await m_parts.actions.makeEdit(realId, edit);
    if (session.isCurrent())
        forget(tempId);
}

// Withdrawals

void UnsentChanges::withdraw(qint64 chatId, qint64 tempId, const QString &clientOpId)
{
    if (Change *known = find(tempId); known && !known->edit)
        known->clientOpId = clientOpId;     // withdrawn twice: its copy may be taken back already, and its upload have another key
    else
        put({tempId, clientOpId, {}});
    keep({.temporaryId = tempId, .clientOpId = clientOpId, .chatId = chatId});
}

void UnsentChanges::withdrawAll(qint64 chatId, const MessageList &unsent)
{
    for (const MessagePtr &message : unsent) {
        withdraw(chatId, message->id, message->clientOpId());
        m_parts.sender.withdraw(message->id);
        m_parts.uploads.cancelUpload(message->id);
    }
    if (m_parts.services.stack.isReady())
        inBackground(m_parts.services.stack.outbox().withdrawTexts(chatId));
}

void UnsentChanges::sendAfterAll(qint64 tempId)
{
    remove(tempId);
    forget(tempId);
}

bool UnsentChanges::takeBack(qint64 chatId, qint64 messageId, const QString &clientOpId)
{
    if (m_changes.isEmpty() || clientOpId.isEmpty())
        return false;
    const auto send = std::ranges::find_if(m_changes, [&](const Change &change) { return !change.edit && change.clientOpId == clientOpId; });
    return send != m_changes.end() && takeBack(*send, chatId, messageId);
}

bool UnsentChanges::takeBackTemp(qint64 chatId, qint64 messageId, qint64 tempId)
{
    Change *change = find(tempId);
    return change && !change->edit && takeBack(*change, chatId, messageId);
}

bool UnsentChanges::takeBack(Change &change, qint64 chatId, qint64 messageId)
{
    if (change.isTakenBack)                             // shown again only when the service refused the deletion
        return m_parts.messages.isRecentlyDeleted(messageId);
    change.isTakenBack = true;
    deleteCopy(chatId, messageId, change.tempId);
    return true;
}

QCoro::Task<> UnsentChanges::deleteCopy(qint64 chatId, qint64 messageId, qint64 tempId)
{
    const Turn session = m_parts.session.generation.current();
    co_await m_parts.actions.deleteMessage(chatId, messageId, true);
    if (session.isCurrent())                // also when it was refused: then the message is back, and its author knows
        forget(tempId);
}

// The next run

static void logFailure(const std::exception &error)
{
    DebugLogService::chat("changes of unsent messages: "_L1 + QString::fromUtf8(error.what()));
}

QCoro::Task<> UnsentChanges::keep(UnsentChange change)
{
    try {
        co_await UnsentChangesRepository(m_parts.services.database.database()).put(change);
    } catch (const std::exception &error) {
        logFailure(error);
    }
}

QCoro::Task<> UnsentChanges::forget(qint64 tempId)
{
    try {
        co_await UnsentChangesRepository(m_parts.services.database.database()).remove(tempId);
    } catch (const std::exception &error) {
        logFailure(error);
    }
}

QCoro::Task<> UnsentChanges::recall()
{
    const Turn session = m_parts.session.generation.current();
    QList<UnsentChange> kept;
    try {
        kept = co_await UnsentChangesRepository(m_parts.services.database.database()).all();
    } catch (const std::exception &error) {
        logFailure(error);
    }
    if (!session.isCurrent())
        co_return;
    for (const UnsentChange &change : std::as_const(kept)) {
        const qint64 tempId = change.temporaryId;
        if (!find(tempId))                              // else this run has changed it again meanwhile
            put({tempId, change.clientOpId, change.edit ? std::optional(MessageEdit::fromJson(change.chatId, *change.edit)) : std::nullopt});
        const auto realId = change.confirmedId ? change.confirmedId : m_parts.temps.realIdForTemp(tempId);
        if (editOf(tempId) && realId) {
            m_parts.temps.tellAnswers(tempId, *realId);
            onConfirmed(tempId, *realId);
        } else if (change.confirmedId) {
            takeBackTemp(change.chatId, *change.confirmedId, tempId);
        }
    }
}

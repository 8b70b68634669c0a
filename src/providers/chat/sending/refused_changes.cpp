#include "refused_changes.h"

#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_previews.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/messages/reaction_state.h"
#include "services/chat/chat_service.h"
#include "services/chat/reaction_guard.h"
#include "services/sync/v2_stack.h"
#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "utils/custom_emoji_text.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

void RefusedChanges::onOutboxComplete(const DbOutboxData &row, const OutboxResult &result)
{
    const QJsonObject change = json::parseObject(row.payloadJson);
    if (row.opType == "edit_message"_L1)
        m_parts.fetcher.noteTold(row.targetMessageId.value_or(0), change["text"_L1].toString());
    if (!result.isDone()) {
        DebugLogService::v2(u"%1 failed terminally: msg=%2 — %3"_s.arg(row.opType).arg(row.targetMessageId.value_or(0)).arg(result.error), true);
        if (row.chatId)
            takeBack(row);
        return;
    }
    if (row.opType == "react"_L1 && change["action"_L1] == "add"_L1)
        emit m_parts.provider.reactionAccepted(change["emoji"_L1].toString());
}

void RefusedChanges::takeBack(const DbOutboxData &row)
{
    const qint64 chatId = *row.chatId;
    const qint64 messageId = row.targetMessageId.value_or(0);
    if (row.opType == "delete_message"_L1) {
        m_parts.messages.unshield(messageId);
        m_parts.loader.bringBack(chatId, messageId);
        emit m_parts.provider.deleteFailed(chatId, messageId);
    } else if (row.opType == "edit_message"_L1) {
        takeBackEdit(chatId, messageId, row.payloadJson);
    } else if (row.opType == "react"_L1) {
        const QJsonObject choice = json::parseObject(row.payloadJson);
        m_parts.reactions.takeBack(chatId, messageId, choice["emoji"_L1].toString(), choice["action"_L1] == "add"_L1);
    } else if (row.opType == "clear_chat"_L1) {
        look();                             // nobody knows whether it was done, or what a later clear will do
    }
}

QCoro::Task<> RefusedChanges::takeBackEdit(qint64 chatId, qint64 messageId, QByteArray payload)
{
    const Turn session = m_parts.session.generation.current();
    const bool isLatest = !m_parts.fetcher.isUntold(messageId);
    co_await restoreEdited(chatId, messageId);
    if (!session.isCurrent())
        co_return;
    const QJsonObject edit = json::parseObject(payload);
    const EncodedText refused{edit["text"_L1].toString(), customEmojiEntities(edit)};
    if (isLatest)                           // else the field would get what the user has changed since
        m_parts.memory.keepRefusedEdit(chatId, messageId, refused);
    emit m_parts.provider.editFailed(chatId, messageId, refused);
}

// Everybody else still sees the old text, so the author has to see it as well.
QCoro::Task<> RefusedChanges::restoreEdited(qint64 chatId, qint64 messageId)
{
    const Turn session = m_parts.session.generation.current();
    const auto server = co_await m_parts.fetcher.fetchMessage(chatId, messageId);
    if (!session.isCurrent() || !server)
        co_return;
    const auto restored = MessageStore::withTextOf(*server);
    m_parts.messages.updateMessageInBothCaches(chatId, messageId, restored);
    m_parts.previews.patchPreview(messageId, restored);
    m_parts.notify();
}

QCoro::Task<> RefusedChanges::look()
{
    try {
        co_await lookAgain();
    } catch (const std::exception &error) {
        DebugLogService::chat("refused changes: "_L1 + QString::fromUtf8(error.what()));
    }
}

QCoro::Task<> RefusedChanges::lookAgain()
{
    if (!m_parts.services.stack.isReady())
        co_return;
    const Turn session = m_parts.session.generation.current(), latest = m_looks.next();
    const QList<DbOutboxData> rows = co_await m_parts.services.stack.outbox().refusedChanges();
    for (const DbOutboxData &row : rows) {
        if (!session.isCurrent())
            co_return;
        std::exception_ptr failure;
        try {
            co_await renew(row);
        } catch (...) {
            failure = std::current_exception();
        }
        if (!session.isCurrent())
            co_return;
        if (failure && !isLastingRefusal(refusalStatus(failure))) {
            m_parts.services.api.askLater(latest, [this] { look(); });
            co_return;
        }
        co_await m_parts.services.stack.outbox().withdraw(row.clientOpId);
    }
}

// What the service still has of the chat is shown again. Several looks may be under way: the one that takes the row tells.
QCoro::Task<> RefusedChanges::takeBackClear(DbOutboxData row)
{
    const Turn session = m_parts.session.generation.current();
    const qint64 chatId = row.chatId.value_or(0);
    const bool isDone = co_await m_parts.loader.isClearedThere(chatId, row.targetMessageId.value_or(0));
    if (!session.isCurrent())
        co_return;
    const QString taken = co_await m_parts.services.stack.outbox().withdraw(row.clientOpId);
    if (!session.isCurrent() || taken.isNull() || isDone)
        co_return;
    emit m_parts.provider.clearFailed(chatId);
    co_await m_parts.loader.undoClear(chatId);
}

QCoro::Task<> RefusedChanges::renew(DbOutboxData row)
{
    if (row.opType == "clear_chat"_L1)
        co_return co_await takeBackClear(row);
    const qint64 chatId = row.chatId.value_or(0), messageId = row.targetMessageId.value_or(0);
    const Turn session = m_parts.session.generation.current();
    const QList<Message> page = co_await m_parts.fetcher.fetchPage(chatId, 1, messageId + 1);
    if (!session.isCurrent() || page.isEmpty() || page.first().id != messageId || m_parts.messages.isGone(chatId, messageId))
        co_return;
    const MessagePtr local = co_await m_parts.messages.findMessage(messageId);
    if (!session.isCurrent())
        co_return;
    if (!local) {
        if (row.opType == "delete_message"_L1)
            co_await m_parts.loader.bringBack(chatId, messageId);
        co_return;
    }
    const QList<Reaction> reactions = m_parts.services.reactionGuard.reconcile(messageId, page.first().reactions);
    const auto withText = MessageStore::withTextOf(page.first());
    const auto renewed = [reactions, withText](const Message &message) {
        Message changed = withText(message);
        changed.reactions = reactions;
        return changed;
    };
    m_parts.messages.updateMessageInBothCaches(chatId, messageId, renewed);
    m_parts.previews.patchPreview(messageId, renewed);
    m_parts.notify();
}

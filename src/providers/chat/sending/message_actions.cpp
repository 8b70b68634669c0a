#include "message_actions.h"

#include "database/database_service.h"
#include "forwarded_copies.h"
#include "providers/chat/chat_ends.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_previews.h"
#include "providers/chat/messages/chat_memory.h"
#include "providers/chat/messages/file_types.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/message_store.h"
#include "providers/chat/uploads/media_uploads.h"
#include "services/chat/chat_service.h"
#include "services/sync/outbox_service.h"
#include "services/sync/v2_stack.h"
#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "temp_reconciler.h"
#include "text_sender.h"
#include "texts/interface_text.h"
#include "unsent_changes.h"
#include "utils/debug_log_service.h"
#include "utils/errors.h"
#include "utils/json.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

// Until the service has heard of a deletion, its pages have the message.
static constexpr std::chrono::hours longestOffline{24};

namespace {

QString said(const std::exception &error)
{
    return QString::fromUtf8(error.what());
}

} // namespace

// Retrying

QCoro::Task<> MessageActions::retryMessage(qint64 chatId, qint64 messageId)
{
    if (m_parts.uploads.getUploadTask(messageId)) {
        m_parts.uploads.retryUpload(messageId);
        co_return;
    }
    const Turn session = m_parts.session.generation.current();
    const MessagePtr message = co_await m_parts.messages.loadUnsent(messageId);
    if (!session.isCurrent())
        co_return;
    if (message && m_parts.uploads.resurrectUploadFromMessage(*message)) {
        m_parts.uploads.retryUpload(messageId);
        co_return;
    }
    if (message && !message->clientOpId().isEmpty() && m_parts.services.stack.isReady()) {
        const bool isRedriven = co_await retryThroughOutbox(chatId, messageId, message->clientOpId());
        if (isRedriven || !session.isCurrent())
            co_return;
    }
    if (message && message->status == MessageStatus::failed && !message->attachments.isEmpty())
        emit m_parts.provider.uploadRefused(chatId, fixedText<"unsentFileIsGone">());
    else
        co_await retryTextMessage(chatId, messageId);
}

QCoro::Task<bool> MessageActions::retryThroughOutbox(qint64 chatId, qint64 messageId, QString opId)
{
    const Turn session = m_parts.session.generation.current();
    try {
        const QString status = co_await m_parts.services.stack.outbox().statusByClientOpId(opId);
        if (!session.isCurrent() || status == "done"_L1 || !m_parts.sender.isOutboxCarried(status))
            co_return false;
        if (status == "failed"_L1)
            co_await m_parts.services.stack.outbox().retryNowByClientOpId(opId);
        if (!session.isCurrent())
            co_return false;
        m_parts.messages.setStatus(chatId, messageId, MessageStatus::sending);
        m_parts.notify();
        m_parts.services.worker.tick();
        DebugLogService::v2(u"retryMessage: op=%1 status=%2 → re-driven"_s.arg(opId, status));
        co_return true;
    } catch (const std::exception &error) {
        DebugLogService::v2("retryMessage outbox path failed: "_L1 + said(error), true);
    }
    co_return false;
}

QCoro::Task<> MessageActions::retryTextMessage(qint64 chatId, qint64 messageId)
{
    const Turn session = m_parts.session.generation.current();
    const MessagePtr message = m_parts.messages.findLoadedMessage(chatId, messageId);
    if (!message || message->status != MessageStatus::failed || !message->attachments.isEmpty()
        || (message->text.isEmpty() && message->stickerPath.isNull()))
        co_return;
    m_parts.messages.setStatus(chatId, messageId, MessageStatus::sending);
    m_parts.notify();
    co_await m_parts.sender.driveV1Send(chatId, messageId);
    if (session.isCurrent())
        m_parts.notify();
}

// Editing

QCoro::Task<bool> MessageActions::editMessage(qint64 chatId, qint64 messageId, QString text,
                                              std::optional<QJsonArray> customEmoji)
{
    const MessageEdit edit{chatId, text, customEmoji, Clock::current().now()};
    if (messageId < 0) {
        const auto realId = m_parts.temps.realIdForTemp(messageId);
        if (!realId) {
            m_parts.unsent.edit(messageId, edit);
            co_return true;
        }
        messageId = *realId;                            // it was sent while the user was typing
    }
    co_return co_await makeEdit(messageId, edit);
}

QCoro::Task<bool> MessageActions::makeEdit(qint64 messageId, MessageEdit edit)
{
    const qint64 chatId = edit.chatId;
    const QString text = edit.text;
    const Turn session = m_parts.session.generation.current();
    const MessagePtr previous = co_await m_parts.messages.findMessage(messageId);
    if (!session.isCurrent())
        co_return false;
    showEdit(messageId, edit, edit.madeAt);

    if (m_parts.sender.isOutboxOpen()) {
        const bool isQueued = co_await queueEdit(messageId, edit);
        if (isQueued || !session.isCurrent())
            co_return isQueued;
    }
    std::exception_ptr failure;
    try {
        auto editing = m_parts.services.chats.editMessage(chatId, messageId, text, edit.customEmoji);
        co_await editing;
        co_return true;
    } catch (...) {
        failure = std::current_exception();
    }
    if (session.isCurrent() && mayBeDone(failure)) {
        const auto held = co_await m_parts.fetcher.fetchMessage(chatId, messageId);
        if (held && held->text == text && (!previous || held->editedAt != previous->editedAt))
            co_return true;
    }
    qWarning().noquote() << "[ChatProvider] editMessage error:" << errorText(failure);
    DebugLogService::error("editMessage: "_L1 + errorText(failure));
    if (session.isCurrent() && previous) {
        const auto restored = MessageStore::withTextOf(*previous);
        change(chatId, messageId, [=](const Message &message) {
            return message.text == text ? restored(message) : message;          // else it was edited again meanwhile
        });
    }
    if (session.isCurrent()) {
        const QJsonObject emoji{{"custom_emoji"_L1, edit.customEmoji.value_or(QJsonArray())}};
        const EncodedText refused{text, customEmojiEntities(emoji)};
        m_parts.memory.keepRefusedEdit(chatId, messageId, refused);
        emit m_parts.provider.editFailed(chatId, messageId, refused);
    }
    co_return false;
}

void MessageActions::showEdit(qint64 messageId, const MessageEdit &edit, std::optional<QDateTime> editedAt)
{
    change(edit.chatId, messageId, edit.asUpdate(editedAt));
}

void MessageActions::change(qint64 chatId, qint64 messageId, const MessageStore::Update &update)
{
    m_parts.messages.updateMessageInBothCaches(chatId, messageId, update);
    m_parts.previews.patchPreview(messageId, update);
    m_parts.notify();
}

QCoro::Task<bool> MessageActions::queueEdit(qint64 messageId, MessageEdit edit)
{
    const Turn session = m_parts.session.generation.current();
    noteUntold(messageId, edit);
    try {
        auto queueing = m_parts.services.outbox.enqueueEditMessage(edit.chatId, edit.customEmoji, messageId, edit.text, edit.madeAt);
        co_await queueing;
        if (session.isCurrent())
            m_parts.services.worker.tick();
        DebugLogService::v2(u"editMessage(v2): msgId=%1"_s.arg(messageId));
        co_return true;
    } catch (const std::exception &error) {
        DebugLogService::v2(u"editMessage(v2) enqueue failed: %1 — fallback to v1"_s.arg(said(error)), true);
    }
    if (session.isCurrent())
        m_parts.fetcher.noteTold(messageId, edit.text);
    co_return false;
}

void MessageActions::noteUntold(qint64 messageId, const MessageEdit &edit)
{
    const MessageStore::Update edited = edit.asUpdate(edit.madeAt);
    m_parts.fetcher.noteUntold(messageId, [edited, editedAt = edit.madeAt](const Message &message) {
        return message.editedAt > editedAt ? message : edited(message);         // on another device since
    });
}

QCoro::Task<> MessageActions::recallChanges()
{
    const Turn session = m_parts.session.generation.current();
    co_await m_parts.unsent.recall();
    if (session.isCurrent() && m_parts.services.stack.isReady())
        co_await recallQueuedChanges();
}

// The service may still tell these messages as they were.
QCoro::Task<> MessageActions::recallQueuedChanges()
{
    const Turn session = m_parts.session.generation.current();
    const QList<DbOutboxData> rows = co_await m_parts.services.stack.outbox().unsentChanges();
    if (!session.isCurrent())
        co_return;
    for (const DbOutboxData &row : rows) {
        const qint64 messageId = row.targetMessageId.value_or(0);
        if (row.opType == "delete_message"_L1) {
            m_parts.messages.shieldRecentlyDeleted(messageId, longestOffline);
        } else {
            MessageEdit edit = MessageEdit::fromJson(row.chatId.value_or(0), json::parseObject(row.payloadJson));
            edit.madeAt = row.createdAt;
            noteUntold(messageId, edit);
        }
    }
}

// Deleting

QCoro::Task<bool> MessageActions::deleteMessage(qint64 chatId, qint64 messageId, bool forAll)
{
    if (messageId < 0) {
        const auto realId = m_parts.temps.realIdForTemp(messageId);
        if (!realId)
            co_return co_await withdrawUnsent(chatId, messageId);
        messageId = *realId;                            // it was sent while the user was asked
    }
    const MessagePtr previous = m_parts.messages.findLoadedMessage(chatId, messageId);
    removeLocally(chatId, messageId);
    if (forAll)
        m_parts.messages.removeQuotes(chatId, messageId);

    const Turn session = m_parts.session.generation.current();
    if (m_parts.sender.isOutboxOpen()) {
        const bool isQueued = co_await queueDeletion(chatId, messageId, forAll);
        if (isQueued || !session.isCurrent())
            co_return isQueued;
    }
    std::exception_ptr failure;
    try {
        const bool isDeleted = co_await m_parts.services.chats.deleteMessage(messageId, forAll);
        if (isDeleted)
            co_return true;
        qWarning() << "Delete message error: refused";
    } catch (...) {
        failure = std::current_exception();
        qWarning().noquote() << "Delete message error:" << errorText(failure);
    }
    if (session.isCurrent() && failure && mayBeDone(failure)) {
        const bool isGone = co_await isGoneThere(chatId, messageId);
        if (isGone)
            co_return true;
    }
    if (session.isCurrent())
        restoreDeleted(chatId, messageId, previous);
    co_return false;
}

QCoro::Task<bool> MessageActions::isGoneThere(qint64 chatId, qint64 messageId)
{
    try {
        const QList<Message> page = co_await m_parts.fetcher.fetchPage(chatId, 1, messageId + 1);
        co_return page.isEmpty() || page.first().id != messageId;
    } catch (const std::exception &error) {
        DebugLogService::chat("whether a message is deleted is unknown: "_L1 + said(error));
    }
    co_return false;
}

void MessageActions::removeLocally(qint64 chatId, qint64 messageId)
{
    m_parts.messages.shieldRecentlyDeleted(messageId, longestOffline);
    if (m_parts.messages.findLoadedMessage(chatId, messageId))
        m_parts.messages.removeMessageFromChat(chatId, messageId);
    else
        m_parts.services.database.deleteMessage(messageId);
    m_parts.fileTypes.removeFileTypeOverrides({messageId});
    m_parts.messages.bumpMessageVersion(chatId);
    m_parts.notify();
}

void MessageActions::restoreDeleted(qint64 chatId, qint64 messageId, const MessagePtr &previous)
{
    m_parts.messages.unshield(messageId);
    if (previous) {
        m_parts.messages.addMessageToBothCaches(chatId, *previous);
        m_parts.previews.syncPreviewFromMessages(chatId, m_parts.messages.getAllMessages(chatId));
        m_parts.notify();
    } else {
        m_parts.loader.bringBack(chatId, messageId);
    }
    emit m_parts.provider.deleteFailed(chatId, messageId);
}

// The service knows nothing of this message yet, and shall not hear of it any more.
QCoro::Task<bool> MessageActions::withdrawUnsent(qint64 chatId, qint64 tempId)
{
    const Turn session = m_parts.session.generation.current();
    const MessagePtr message = co_await m_parts.messages.loadUnsent(tempId);
    if (!session.isCurrent())
        co_return false;
    if (!message) {
        if (m_parts.temps.realIdForTemp(tempId))        // it has arrived, and stays
            emit m_parts.provider.deleteFailed(chatId, tempId);
        co_return false;
    }
    m_parts.unsent.withdraw(chatId, tempId, message->clientOpId());
    m_parts.sender.withdraw(tempId);
    removeLocally(chatId, tempId);
    m_parts.uploads.cancelUpload(tempId);
    if (!m_parts.services.stack.isReady())
        co_return true;
    try {
        co_await m_parts.services.stack.outbox().withdraw(message->clientOpId());
        co_return true;
    } catch (const std::exception &error) {
        DebugLogService::v2("withdrawing an unsent message failed: "_L1 + said(error), true);
    }
    if (session.isCurrent()) {                          // the outbox will send it
        m_parts.unsent.sendAfterAll(tempId);
        restoreDeleted(chatId, tempId, message);
    }
    co_return false;
}

QCoro::Task<bool> MessageActions::queueDeletion(qint64 chatId, qint64 messageId, bool forAll)
{
    const Turn session = m_parts.session.generation.current();
    try {
        co_await m_parts.services.outbox.enqueueDeleteMessage(chatId, messageId, forAll);
        if (session.isCurrent())
            m_parts.services.worker.tick();
        DebugLogService::v2(u"deleteMessage(v2): msgId=%1 chat=%2 forAll=%3"_s
                                .arg(messageId).arg(chatId).arg(forAll ? u"true"_s : u"false"_s));
        co_return true;
    } catch (const std::exception &error) {
        DebugLogService::v2(u"deleteMessage(v2) enqueue failed: %1 — fallback to v1"_s.arg(said(error)), true);
    }
    co_return false;
}

// Forwarding, and groups that don't let the user write

QCoro::Task<> MessageActions::forwardMessages(QList<qint64> messageIds, QList<qint64> chatIds)
{
    if (!m_parts.session.currentUserId)
        co_return;
    for (qint64 &id : messageIds)
        id = m_parts.temps.realIdForTemp(id).value_or(id);
    if (std::any_of(messageIds.begin(), messageIds.end(), [](qint64 id) { return id < 0; }))
        throw ApiException("A message that isn't sent yet can't be forwarded");
    const Turn session = m_parts.session.generation.current();
    ForwardedCopies copies(m_parts, messageIds, chatIds);
    co_await copies.noteWhatIsThere();
    if (!session.isCurrent())
        throw AccountSwitchedException();
    std::exception_ptr failure;
    try {
        auto forwarding = m_parts.services.api.forwardMessages(messageIds, chatIds);
        co_await forwarding;
        co_return;
    } catch (...) {
        failure = std::current_exception();
    }
    if (session.isCurrent() && mayBeDone(failure)) {
        const bool haveCome = co_await copies.haveCome();
        if (haveCome)
            co_return;
    }
    qWarning().noquote() << "Forward messages error:" << errorText(failure);
    std::rethrow_exception(failure);
}

// Why the service itself doesn't let the user write. A proxy on the way may refuse, too, and that says nothing of the group.
static std::optional<QString> refusalText(const std::exception_ptr &error)
{
    try {
        std::rethrow_exception(error);
    } catch (const ApiException &refusal) {
        return refusal.status == 403 && refusal.body ? std::optional(refusal.message.toLower()) : std::nullopt;
    } catch (...) {
        return std::nullopt;
    }
}

bool MessageActions::handleRemovedFromGroupError(qint64 chatId, std::exception_ptr error, ChatEnds::End end)
{
    const auto reason = refusalText(error);
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!reason || !chat || chat->isPersonal())         // there the other side refuses messages, and the chat stays
        return false;
    if (reason->contains("mute"_L1) || reason->contains(u"запрещено"_s) || reason->contains(u"заглушен"_s)) {
        qInfo().noquote() << u"[ChatProvider] 403 muted on chat %1 — setting isMutedInGroup"_s.arg(chatId);
        m_parts.list.patchChat(chatId, [](Chat chat) {
            chat.isMutedInGroup = true;
            return chat;
        });
    } else {
        qInfo().noquote() << u"[ChatProvider] 403 on chat %1 — removing (kicked from group)"_s.arg(chatId);
        m_parts.ends.end(chatId, end);
    }
    m_parts.notify();
    return true;
}

void MessageActions::beforeLeaving(QObject *owner, std::function<void()> action)
{
    m_beforeLeaving.removeIf([](const auto &waiting) { return !waiting.first; });
    m_beforeLeaving.append({owner, std::move(action)});
}

void MessageActions::leave()
{
    const auto waiting = m_beforeLeaving;               // they stay: the user may change their mind
    for (const auto &[owner, action] : waiting) {
        if (owner)
            action();
    }
}

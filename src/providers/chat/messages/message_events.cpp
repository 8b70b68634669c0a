#include "message_events.h"

#include "chat_memory.h"
#include "database/chat_debug_log.h"
#include "database/database_service.h"
#include "message_loader.h"
#include "message_merge.h"
#include "message_store.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_loader.h"
#include "providers/chat/list/chat_previews.h"
#include "providers/chat/list/read_marks.h"
#include "providers/chat/people/presence_tracker.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "providers/chat/sending/unsent_changes.h"
#include "providers/chat/uploads/media_uploads.h"
#include "reaction_state.h"
#include "services/chat/chat_service.h"
#include "services/sync/event_batch.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"
#include "utils/notification_log.h"
#include "warm_up.h"

#include <QDebug>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

static QJsonArray customEmoji(const Message &message)
{
    return message.meta.value_or(QJsonObject())["custom_emoji"_L1].toArray();
}

MessageEvents::MessageEvents(ChatParts &parts)
    : m_parts(parts),
      m_deliveredAcks("markDelivered", [&parts](qint64 chatId) { return parts.services.chats.markDelivered(chatId); }),
      m_readMarks("markRead", [&parts](qint64 chatId) { return parts.reads.tellRead(chatId); })
{
}

bool MessageEvents::isOwn(const Message &message) const
{
    const ChatSession &session = m_parts.session;
    if ((message.userId != 0 && session.isMe(message.userId)) || (message.user && session.isMe(message.user->id)))
        return true;
    const QString opId = message.clientOpId();
    return !opId.isNull() && m_parts.messages.findByClientOpId(message.chatId, opId);
}

void MessageEvents::handleNewMessage(const Message &message, const QSet<qint64> &autoReadByUserIds)
{
    const qint64 chatId = message.chatId;
    m_parts.services.debugLog.add(u"WS NEW msgId=%1 chat=%2 type=%3"_s.arg(message.id).arg(chatId).arg(message.type));
    DebugLogService::chat(u"New message: id=%1, chatId=%2, type=%3"_s.arg(message.id).arg(chatId).arg(message.type));
    const bool isMine = isOwn(message);
    if (message.userId == 0)
        ReadMarks::unreadLog(u"WS msg userId=0 chat=%1 id=%2 own=%3"_s.arg(chatId).arg(message.id)
                                 .arg(isMine ? "true"_L1 : "false"_L1));

    if (m_parts.messages.isRecentlyDeleted(message.id))
        return;
    const auto me = m_parts.session.currentUserId;
    const bool isAutoRead = me && autoReadByUserIds.contains(*me);
    if (!isMine)
        emit m_parts.notices.lookWanted();
    if (m_parts.messages.findLoadedMessage(chatId, message.id)) {
        m_parts.previews.updateChatLastMessage(chatId, message);
        if (!isMine)
            countForeignMessage(message, isAutoRead);               // a page may have been quicker
        m_parts.notify();
        return;
    }
    if (isMine && (m_parts.unsent.takeBack(message) || replaceOwnTemporary(message)))
        return;

    const Message shown = withKnownReply(message);
    m_parts.messages.addMessageToBothCaches(chatId, shown);
    m_parts.previews.updateChatLastMessage(chatId, shown);
    if (shown.replyTo != message.replyTo)
        m_parts.services.database.upsertMessage(message);           // as it came
    m_parts.loader.noteConfirmedId(message.id);
    m_parts.loader.noteLive(chatId);
    m_parts.warmUp.precacheMessageMedia(shown);
    if (!isMine)
        noteForeignMessage(message, isAutoRead);
    m_parts.notify();
}

Message MessageEvents::withKnownReply(const Message &message) const
{
    Message shown = message;
    if (message.replyToId && !message.replyTo)
        shown.replyTo = m_parts.messages.findLoadedMessage(message.chatId, *message.replyToId);
    return shown;
}

void MessageEvents::noteForeignMessage(const Message &message, bool isAutoRead)
{
    m_parts.presence.noteWritten(message.chatId, message.userId);
    m_deliveredAcks.request(message.chatId);
    const ChatPtr chat = m_parts.list.getChat(message.chatId);
    if (chat && chat->isPersonal() && chat->isBlocked)      // not any more, or nobody could write: another device has ended it
        m_parts.chatLoader.askAbout(chat->id);
    const bool isWatched = m_parts.session.isLookingAt(message.chatId);
    if (!isWatched && !isAutoRead && !(chat && chat->isMuted))
        emit m_parts.notices.messageSoundDue();
    countForeignMessage(message, isAutoRead);
}

void MessageEvents::countForeignMessage(const Message &message, bool isAutoRead)
{
    const ChatPtr chat = m_parts.list.getChat(message.chatId);
    const char *silence = nullptr;
    if (m_parts.session.isLookingAt(message.chatId)) {
        m_parts.reads.noteSeen(message.chatId, message.id);
        m_readMarks.request(message.chatId);
        silence = "the chat is in view";
    } else if (isAutoRead) {
        silence = "another device looks at the chat";
    } else if (!m_parts.reads.countUnread(message.chatId, message.id)) {
        silence = "it was heard of before, or read";
    } else if (chat && chat->isMuted) {
        silence = "the chat is muted";
    }
    if (silence)
        logNoNotification(message.chatId, message.id, silence);
    else
        emit m_parts.notices.messageArrived(message);
}

// The message that this device has shown since it was sent becomes the service's, in its place.
bool MessageEvents::replaceOwnTemporary(const Message &echo)
{
    const qint64 chatId = echo.chatId;
    const MessagePtr temporary = m_parts.temps.matchTempForEcho(chatId, echo);
    if (!temporary)
        return false;
    m_parts.unsent.onTaken(temporary->id, echo.text, echo.meta);
    m_parts.temps.noteRealId(temporary->id, echo.id);

    Message confirmed = m_parts.uploads.withTaskKnowledge(temporary->id, echo);
    message_merge::keepLocalFiles(confirmed, *temporary);
    if (!confirmed.replyTo)
        confirmed.replyTo = temporary->replyTo;
    confirmed.meta = message_merge::overlaidMeta(temporary->meta, confirmed.meta);
    m_parts.temps.swapInMemory(chatId, temporary->id, std::make_shared<const Message>(confirmed));
    m_parts.services.database.replaceTempMessage(temporary->id, confirmed);
    DebugLogService::v2(u"ws-swap: temp=%1 → real=%2 (chat=%3, via ws-inline)"_s.arg(temporary->id).arg(confirmed.id).arg(chatId));
    m_parts.uploads.noteArrived(temporary->id);
    m_parts.previews.updateChatLastMessage(chatId, echo);
    m_parts.messages.bumpMessageVersion(chatId);
    m_parts.notify();
    return true;
}

void MessageEvents::handleStatusChanged(qint64 messageId, MessageStatus status)
{
    DebugLogService::chat(u"Status changed: msg=%1, status=%2"_s.arg(messageId).arg(nameOf(status)));
    const auto chatId = m_parts.messages.chatOfMessage(messageId);
    m_parts.messages.setStatus(chatId.value_or(0), messageId, status);
    if (m_parts.previews.patchChatLastMessageStatus(messageId, status) || chatId)
        m_parts.notify();
}

void MessageEvents::handleMessageEdited(qint64 chatId, qint64 messageId, const QJsonObject &edited)
{
    const QJsonValue text = edited["text"_L1];
    m_parts.fetcher.noteTold(messageId, text.toString());
    const QJsonValue editTime = edited["edited_at"_L1];
    const auto editedAt = editTime.isNull() || editTime.isUndefined() ? std::optional(Clock::current().now()) : json::time(editTime);
    const QJsonObject meta = edited["meta"_L1].toObject();
    const bool hasEmoji = edited.contains("custom_emoji"_L1) || meta.contains("custom_emoji"_L1);
    const QJsonValue ownEmoji = edited["custom_emoji"_L1];
    const QJsonValue emoji = ownEmoji.isUndefined() || ownEmoji.isNull() ? meta["custom_emoji"_L1] : ownEmoji;

    const auto withEdit = [=](Message message) {
        if (text.isString())
            message.text = text.toString();
        if (editedAt)
            message.editedAt = editedAt;
        if (hasEmoji) {
            const auto entries = emoji.isArray() ? std::optional(emoji.toArray()) : std::nullopt;
            message.meta = MessageStore::withCustomEmoji(message.meta, entries);
        }
        return message;
    };
    m_parts.messages.updateMessageInBothCaches(chatId, messageId, withEdit);
    const MessageList window = m_parts.messages.getMessages(chatId);
    if (!window.isEmpty() && window.last()->id == messageId)
        m_parts.previews.updateChatLastMessage(chatId, *window.last());
    else
        m_parts.previews.patchPreview(messageId, withEdit);             // its chat may not be loaded
    m_parts.notify();
}

// The socket may have brought this edit in another order than it was made, or not at all.
void MessageEvents::handleMessageEdited(const Message &stored)
{
    m_parts.fetcher.noteTold(stored.id, stored.text);
    const MessagePtr shown = m_parts.messages.findLoadedMessage(stored.chatId, stored.id);
    if (shown && shown->text == stored.text && customEmoji(*shown) == customEmoji(stored))
        return;
    const auto withEdit = MessageStore::withTextOf(stored);   // stored again, too: what came before it has written the old text
    m_parts.messages.updateMessageInBothCaches(stored.chatId, stored.id, withEdit);
    if (m_parts.previews.patchPreview(stored.id, withEdit) || shown)
        m_parts.notify();
}

void MessageEvents::handleMessageDeleted(std::optional<qint64> toldChatId, qint64 messageId, bool isForAll)
{
    DebugLogService::chat(u"Message deleted: id=%1"_s.arg(messageId));
    m_parts.messages.noteDeleted(messageId);                            // no answer on its way brings it back
    const auto loadedIn = m_parts.messages.chatOfMessage(messageId);
    const auto chatId = loadedIn ? loadedIn : toldChatId;
    if (!chatId)
        inBackground(forgetStored(messageId));                          // it reads before the next line deletes
    m_parts.services.database.deleteMessage(messageId);                 // whoever hears of it may read there
    if (chatId)
        forgetDeleted(*chatId, messageId);
    if (chatId && isForAll)
        m_parts.messages.removeQuotes(*chatId, messageId);
    if (loadedIn) {
        m_parts.messages.removeMessageFromChat(*loadedIn, messageId);   // the lists, the row, the stored copy
        m_parts.messages.bumpMessageVersion(*loadedIn);
    } else {
        m_parts.loader.refreshChatShowing(messageId);
    }
    m_parts.notify();
}

void MessageEvents::forgetDeleted(qint64 chatId, qint64 messageId)
{
    m_parts.reads.forget(chatId, messageId);                            // the badge
    m_parts.reactions.forgetUnseen(chatId, {messageId});                // the heart
    m_parts.chatLoader.noteLostReaction(chatId);                        // how many are left?
    m_parts.memory.noteDeleted(chatId, messageId);                      // what is being written about it
    emit m_parts.provider.messageDeleted(chatId, messageId);            // pins, notifications, films: it is still there
}

// Who has deleted a message for themselves isn't told in which chat it was.
QCoro::Task<> MessageEvents::forgetStored(qint64 messageId)
{
    const Turn session = m_parts.session.generation.current();
    const auto stored = co_await m_parts.services.database.findMessage(messageId);
    if (!stored || !session.isCurrent())
        co_return;
    forgetDeleted(stored->chatId, messageId);
    m_parts.notify();
}

void MessageEvents::onV2ChatClearedApplied(const ChatCleared &change)
{
    const qint64 chatId = change.chatId;
    qInfo().noquote() << u"[ChatProvider] V2 chat.cleared applied: chat=%1 forAll=%2 at=%3"_s
                             .arg(chatId).arg(change.forAll ? u"true"_s : u"false"_s, change.clearedAt.toLocalTime().toString(Qt::ISODateWithMs));
    const auto isCleared = [&change](const Message &message) { return change.covers(message.id, message.createdAt); };
    const auto remaining = [&](MessageList messages) {
        messages.removeIf([&](const MessagePtr &message) { return isCleared(*message); });
        return messages;
    };
    MessageStore &messages = m_parts.messages;
    messages.noteCleared(chatId, change.lastCleared);
    QList<qint64> clearedIds;
    for (const MessagePtr &message : messages.getAllMessages(chatId)) {
        if (!isCleared(*message))
            continue;
        messages.shieldRecentlyDeleted(message->id, 30s);
        clearedIds.append(message->id);
    }
    m_parts.services.database.deleteMessages(clearedIds);       // a page may have stored them anew meanwhile
    messages.setLists(chatId, remaining(messages.getAllMessages(chatId)), remaining(messages.getMessages(chatId)));
    for (const qint64 messageId : change.forAll ? clearedIds : QList<qint64>())
        messages.removeQuotes(chatId, messageId);
    const MessageList kept = messages.getAllMessages(chatId);
    messages.setHasMore(chatId, false);
    // Set directly: an older unsent message would not take the place of a later preview, and the cleared text would stay.
    const ChatPtr chat = m_parts.list.getChat(chatId);
    const bool isRowCleared = chat && chat->lastMessage && isCleared(*chat->lastMessage);
    if (isRowCleared)
        clearedIds.append(chat->lastMessage->id);
    if (isRowCleared || (chat && !chat->lastMessage))
        messages.setPreview(chatId, kept.isEmpty() ? nullptr : kept.constLast());
    m_parts.reads.forgetCleared(chatId, change.lastCleared);
    for (const qint64 messageId : m_parts.reactions.getUnseenReactionIds(chatId)) {
        if (messageId <= change.lastCleared)
            m_parts.reactions.forgetUnseen(chatId, {messageId});
    }
    m_parts.chatLoader.noteLostReaction(chatId);
    emit m_parts.provider.chatCleared(chatId, change.lastCleared);
    // Of these only the times told, and this machine's clock may be wrong: they may have come right after the clear.
    clearedIds.removeIf([&change](qint64 messageId) { return messageId <= change.lastCleared; });
    if (change.lastCleared == 0 || !clearedIds.isEmpty())
        inBackground(m_parts.loader.settleClear(chatId, change.firstKept, {clearedIds.begin(), clearedIds.end()}));
    messages.bumpMessageVersion(chatId);
    m_parts.notify();
}

void MessageEvents::handleMessagesRead(qint64 chatId, qint64 readerId, const QList<qint64> &messageIds)
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (chat && !m_parts.session.isMe(readerId)) {
        for (const qint64 messageId : messageIds) {
            const MessagePtr message = m_parts.messages.findLoadedMessage(chatId, messageId);
            if (!chat->isGroup())
                m_parts.messages.bumpMessageStatusToRead(chatId, messageId);
            else if (!message || m_parts.session.isMe(message->userId))
                handleStatusChanged(messageId, MessageStatus::delivered);       // who reads it has got it
        }
    }
    m_parts.notify();
}

void MessageEvents::handleChatReadOnOtherDevice(qint64 chatId, std::optional<qint64> upTo)
{
    if (upTo)
        m_parts.reads.markReadUpTo(chatId, *upTo);
    else
        m_parts.reads.markAllRead(chatId);
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat || chat->unreadCount < 1)
        m_parts.reads.cancelNotificationsOf(chatId);
    m_parts.notify();
}

void MessageEvents::handleReactionsSeenOnOtherDevice(qint64 chatId, const QList<qint64> &messageIds)
{
    m_parts.reactions.forgetUnseen(chatId, messageIds);
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!messageIds.isEmpty()) {
        m_parts.chatLoader.noteLostReaction(chatId);
    } else if (chat && chat->unseenReactionsCount != 0) {
        m_parts.list.patchChat(chatId, [](Chat chat) {
            chat.unseenReactionsCount = 0;
            return chat;
        });
    }
    m_parts.notify();
}

void MessageEvents::noteToldToMembers(const Message &message)
{
    if (message.isSystem())
        m_toldToMembers.add(message.id, 90s);
}

// Perhaps of a return to a group that the user was out of while this device was away: what is stored of it may be gone.
// One that the members were told is of a namesake, and no reason to drop the page that somebody reads.
void MessageEvents::onNoticeLogged(const Message &notice)
{
    const ChatPtr chat = m_parts.list.getChat(notice.chatId);
    const bool wasMember = m_toldToMembers.contains(notice.id);
    if (!chat || wasMember || !ChatPreviews::tellsOfReturn(notice, *chat, m_parts.session.currentUserId))
        return;
    m_parts.loader.noteLost(chat->id);
    inBackground(m_parts.loader.refreshAfresh(chat->id));
}

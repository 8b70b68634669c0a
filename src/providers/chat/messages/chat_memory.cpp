#include "chat_memory.h"

#include "database/database_service.h"
#include "message_merge.h"
#include "message_store.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/sending/text_sender.h"
#include "services/account/account_prefs.h"
#include "services/chat/chat_service.h"
#include "services/chat/user_patch.h"
#include "services/media/media_file_cache.h"
#include "services/sync/outbox_service.h"
#include "services/sync/outbox_worker.h"
#include "services/transport/api_service.h"
#include "utils/background.h"
#include "utils/debug_log_service.h"
#include "utils/errors.h"
#include "utils/json.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

static const auto fileTypesKey = u"file_type_overrides"_s;
static const auto untoldReadsKey = u"untold_reads"_s;
static constexpr milliseconds tellAgainAfter{15'000};
static constexpr int messagesToWarm = 12;
static constexpr int filesToWarm = 16;

// Read marks

// By chat: up to where. The program may end before the service has heard of them.
static void storeReads(AccountPrefs preferences, const QHash<qint64, qint64> &reads)
{
    QJsonObject all;
    for (auto read = reads.cbegin(); read != reads.cend(); ++read)
        all.insert(QString::number(read.key()), read.value());
    if (all.isEmpty())
        preferences.remove(untoldReadsKey);
    else
        preferences.setString(untoldReadsKey, json::compact(all));
}

static QHash<qint64, qint64> storedReads(const AccountPrefs &preferences)
{
    QHash<qint64, qint64> reads;
    const QJsonObject all = json::parseObject(preferences.getString(untoldReadsKey).value_or(QString()).toUtf8());
    for (auto read = all.begin(); read != all.end(); ++read)
        reads.insert(read.key().toLongLong(), json::looseInt(*read).value_or(0));
    return reads;
}

QCoro::Task<> ChatMemory::markRead(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    const QString line = u"CLIENT markRead chat=%1"_s.arg(chatId);
    emit m_parts.notices.lookWanted();
    if (!m_parts.session.isAppFocused) {
        m_parts.list.unreadLog(line + " SKIPPED — window not visible"_L1);
        co_return;
    }
    m_parts.list.unreadLog(line);

    const qint64 upTo = m_parts.list.markAllRead(chatId);
    m_accounts[m_owner].readUpTo.insert(chatId, upTo);
    m_parts.notify();
    m_parts.list.cancelNotificationsOf(chatId);

    if (upTo > 0 && m_parts.sender.isOutboxOpen()) {
        const bool isQueued = co_await queueReadMark(chatId, upTo);
        if (isQueued || !turn.isCurrent())
            co_return;
    }
    co_await tellRead(chatId);
}

void ChatMemory::noteSeen(qint64 chatId, qint64 messageId)
{
    qint64 &upTo = m_accounts[m_owner].readUpTo[chatId];
    upTo = std::max(upTo, messageId);
    m_parts.list.markRead(chatId, messageId);
}

// Whoever opens a chat marks it read, but its messages may come later than that.
void ChatMemory::noteShown(qint64 chatId)
{
    const auto marked = readWatermark(chatId);
    if (!marked || !m_parts.session.isLookingAt(chatId))
        return;
    const MessageList messages = m_parts.messages.getAllMessages(chatId);
    const bool hasNewer = std::any_of(messages.begin(), messages.end(), [&](const MessagePtr &message) {
        return message->id > *marked && !m_parts.session.isMe(message->userId);
    });
    if (hasNewer)
        inBackground(markRead(chatId));
}

QCoro::Task<> ChatMemory::tellRead(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    const qint64 upTo = readWatermark(chatId).value_or(0);
    std::exception_ptr failure;
    try {
        co_await m_parts.services.chats.markRead(chatId);
    } catch (...) {
        failure = std::current_exception();
        DebugLogService::chat("markRead failed: " + errorText(failure));
    }
    if (!turn.isCurrent())
        co_return;
    QHash<qint64, qint64> &untold = m_accounts[m_owner].untoldReads;
    if (failure && TextSender::isTransientSendError(failure)) {
        untold.insert(chatId, std::max(untold.value(chatId), upTo));
        storeReads(preferences(), untold);
        tellLater();
        co_return;
    }
    if (untold.value(chatId) <= upTo && untold.remove(chatId))
        storeReads(preferences(), untold);
    if (!failure)
        m_parts.list.noteReadThere(chatId);
}

// The service's list comes first: nobody may have seen what it counts.
void ChatMemory::tellLater()
{
    m_tellingAgain.start(tellAgainAfter, [this] {
        const QHash<qint64, qint64> untold = account().untoldReads;
        if (untold.isEmpty())
            return;
        tellLater();                        // what is unread may be deleted
        bool isAnyDue = false;
        for (auto mark = untold.cbegin(); mark != untold.cend(); ++mark)
            isAnyDue |= canTellAgain(mark.key(), mark.value());
        if (isAnyDue)
            inBackground(m_parts.list.loadChats());
    });
}

// A direct mark covers all that the service holds: where something unread has come since, the user's next one will do.
bool ChatMemory::canTellAgain(qint64 chatId, qint64 upTo) const
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    return (upTo > 0 && m_parts.sender.isOutboxOpen()) || (chat && chat->unreadCount == 0);
}

QCoro::Task<> ChatMemory::tellReadAgain()
{
    const Turn turn = m_parts.session.generation.current();
    const QHash<qint64, qint64> untold = account().untoldReads;
    for (auto mark = untold.cbegin(); mark != untold.cend() && turn.isCurrent(); ++mark) {
        if (mark.value() > 0 && m_parts.sender.isOutboxOpen()) {
            const bool isQueued = co_await queueReadMark(mark.key(), mark.value());
            if (isQueued && turn.isCurrent() && m_accounts[m_owner].untoldReads.remove(mark.key()))
                storeReads(preferences(), account().untoldReads);
        } else if (canTellAgain(mark.key(), mark.value())) {
            co_await tellRead(mark.key());
        }
    }
}

QCoro::Task<bool> ChatMemory::queueReadMark(qint64 chatId, qint64 upTo)
{
    const Turn turn = m_parts.session.generation.current();
    try {
        co_await m_parts.services.outbox.enqueueMarkRead(chatId, upTo);
    } catch (...) {
        DebugLogService::v2("markRead(v2) enqueue failed: " + errorText(std::current_exception()) + " — fallback", true);
        co_return false;
    }
    if (turn.isCurrent())
        m_parts.services.worker.tick();
    DebugLogService::v2(u"markRead(v2): chat=%1 upTo=%2"_s.arg(chatId).arg(upTo));
    co_return true;
}

void ChatMemory::bumpMessageStatusToRead(qint64 chatId, qint64 messageId)
{
    const auto status = MessageStatus::read;
    const MessagePtr message = m_parts.messages.findLoadedMessage(chatId, messageId);
    if (!message || message->status != status)
        m_parts.messages.setStatus(chatId, messageId, status);
    m_parts.list.patchChatLastMessageStatus(messageId, status);
}

std::optional<qint64> ChatMemory::readWatermark(qint64 chatId) const
{
    const Account account = this->account();
    const auto found = account.readUpTo.constFind(chatId);
    return found == account.readUpTo.cend() ? std::nullopt : std::optional(*found);
}

// Drafts and places

void ChatMemory::saveDraft(qint64 chatId, const ChatDraft &draft, const QList<ChatDraft> &waiting)
{
    if (draft.isEmpty() && waiting.isEmpty())
        m_accounts[m_owner].drafts.remove(chatId);
    else
        m_accounts[m_owner].drafts.insert(chatId, QList{draft} + waiting);
}

ChatDraft ChatMemory::getDraft(qint64 chatId) const
{
    return account().drafts.value(chatId).value(0);
}

QList<ChatDraft> ChatMemory::getWaitingDrafts(qint64 chatId) const
{
    return account().drafts.value(chatId).mid(1);
}

void ChatMemory::noteDeleted(qint64 chatId, qint64 messageId)
{
    Account &account = m_accounts[m_owner];
    if (account.refusals.value(chatId).contains(messageId) && account.refusedEdits.contains(messageId))
        account.lostEdits[chatId].append(account.refusedEdits.take(messageId));
    const auto drafts = account.drafts.find(chatId);
    if (drafts == account.drafts.end())
        return;
    for (ChatDraft &draft : *drafts)
        draft.noteDeleted(messageId);
}

void ChatMemory::keepRefusedEdit(qint64 chatId, qint64 messageId, const EncodedText &text)
{
    Account &account = m_accounts[m_owner];
    account.refusedEdits.insert(messageId, text);
    account.refusals[chatId].append(messageId);
    if (m_parts.messages.isGone(chatId, messageId))
        noteDeleted(chatId, messageId);
}

QList<qint64> ChatMemory::takeRefusals(qint64 chatId)
{
    return m_accounts[m_owner].refusals.take(chatId);
}

std::optional<EncodedText> ChatMemory::takeRefusedEdit(qint64 messageId)
{
    QHash<qint64, EncodedText> &edits = m_accounts[m_owner].refusedEdits;
    return edits.contains(messageId) ? std::optional(edits.take(messageId)) : std::nullopt;
}

QList<EncodedText> ChatMemory::takeLostEdits(qint64 chatId)
{
    return m_accounts[m_owner].lostEdits.take(chatId);
}

void ChatMemory::keepStoryAnswer(qint64 authorId, const EncodedText &text)
{
    if (text.text.isEmpty())
        m_accounts[m_owner].storyAnswers.remove(authorId);
    else
        m_accounts[m_owner].storyAnswers.insert(authorId, text);
}

void ChatMemory::setAccount(qint64 userId)
{
    m_accounts.remove(0);                       // what a screen put away after the logout
    m_owner = userId;
    if (m_accounts.contains(userId))
        return;
    Account &account = m_accounts[userId];
    account.untoldReads = account.readUpTo = storedReads(preferences());
}

void ChatMemory::forgetAccount()
{
    m_accounts.remove(std::exchange(m_owner, 0));
}

void ChatMemory::saveScrollPosition(qint64 chatId, double offset, const ScrollPlace &place)
{
    const bool isAtBottom = offset < 100;
    if (isAtBottom)
        m_scrollPositions.remove(chatId);
    else
        m_scrollPositions.insert(chatId, {offset, place});
    qDebug().noquote() << u"💾 Saved scroll for chat %1: %2"_s.arg(chatId)
                              .arg(isAtBottom ? u"null (at bottom)"_s : QString::number(offset, 'f', 1));
}

std::optional<double> ChatMemory::getSavedScrollPosition(qint64 chatId) const
{
    const auto found = m_scrollPositions.constFind(chatId);
    return found == m_scrollPositions.cend() ? std::nullopt : std::optional(found->offset);
}

std::optional<ScrollPlace> ChatMemory::savedScrollPlace(qint64 chatId) const
{
    const auto found = m_scrollPositions.constFind(chatId);
    return found == m_scrollPositions.cend() || found->place.messageId == 0 ? std::nullopt : std::optional(found->place);
}

// File types

AccountPrefs ChatMemory::preferences() const
{
    return AccountPrefs(m_parts.services.preferences, m_parts.services.accounts.scope());
}

void ChatMemory::loadFileTypeOverrides()
{
    const auto stored = preferences().getString(fileTypesKey);
    if (!stored)
        return;
    m_fileTypes.clear();
    const QJsonDocument document = QJsonDocument::fromJson(stored->toUtf8());
    if (!document.isObject()) {
        qWarning() << "[ChatProvider] Failed to load file overrides: not a JSON object";
        return;
    }
    const QJsonObject all = document.object();
    for (auto entry = all.begin(); entry != all.end(); ++entry) {
        const QJsonObject file = entry->toObject();
        m_fileTypes.insert(entry.key().toLongLong(), {json::text(file["type"_L1]), json::looseInt(file["size"_L1]),
                                                      json::looseInt(file["width"_L1]), json::looseInt(file["height"_L1])});
    }
}

void ChatMemory::storeFileTypes()
{
    QJsonObject all;
    for (auto file = m_fileTypes.cbegin(); file != m_fileTypes.cend(); ++file) {
        QJsonObject entry;
        json::put(entry, "type"_L1, file->type);
        json::put(entry, "size"_L1, file->size);
        json::put(entry, "width"_L1, file->width);
        json::put(entry, "height"_L1, file->height);
        all.insert(QString::number(file.key()), entry);
    }
    preferences().setString(fileTypesKey, json::compact(all));
}

void ChatMemory::saveFileTypeOverride(qint64 messageId, const QString &type, std::optional<qint64> size,
                                      std::optional<int> width, std::optional<int> height)
{
    m_fileTypes.insert(messageId, {type, size, width, height});
    storeFileTypes();
}

void ChatMemory::removeFileTypeOverrides(const QList<qint64> &messageIds)
{
    const qsizetype before = m_fileTypes.size();
    for (const qint64 id : messageIds)
        m_fileTypes.remove(id);
    if (m_fileTypes.size() != before)
        storeFileTypes();
}

QList<Message> ChatMemory::applyFileTypeOverrides(const QList<Message> &messages) const
{
    if (m_fileTypes.isEmpty())
        return messages;
    QList<Message> typed = messages;
    for (qsizetype i = 0; i < messages.size(); ++i) {
        const auto chosen = m_fileTypes.constFind(messages.at(i).id);
        if (chosen == m_fileTypes.cend())
            continue;
        for (Attachment &file : typed[i].attachments) {
            file = message_merge::bareFile(file);
            file.type = chosen->type.isNull() ? file.type : chosen->type;
            file.size = chosen->size ? chosen->size : file.size;
            file.width = chosen->width ? chosen->width : file.width;
            file.height = chosen->height ? chosen->height : file.height;
        }
    }
    return typed;
}

// Media that will be looked at soon

namespace {

struct MediaFile
{
    QString url;                            // null: nothing to fetch
    QString key;
};

MediaFile pictureOf(const Attachment &file)
{
    if (file.isImage() && !file.path.isEmpty())
        return {file.fullUrl(), file.cacheKey()};
    if (file.isVideo())
        return {file.thumbnailUrl(), file.thumbnailCacheKey()};
    return {};
}

} // namespace

// Answers how many files it asked for; those that can't be had are left out.
QCoro::Task<int> ChatMemory::fetchMedia(Message message, int limit)
{
    const Turn turn = m_parts.session.generation.current();
    int started = 0;
    for (const Attachment &file : std::as_const(message.attachments)) {
        const MediaFile picture = pictureOf(file);
        if (picture.url.isNull())
            continue;
        if (started == limit || !turn.isCurrent())
            break;
        ++started;
        try {
            const MediaRequest request{.url = picture.url, .key = picture.key};
            co_await m_parts.services.mediaCache.getFile(request);
        } catch (...) {
            DebugLogService::chat("a picture was not fetched ahead: " + errorText(std::current_exception()));
        }
    }
    co_return started;
}

QCoro::Task<> ChatMemory::precacheMessageMedia(Message message)
{
    co_await fetchMedia(message, std::numeric_limits<int>::max());
}

QCoro::Task<> ChatMemory::precacheChatMedia(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    const MessageList messages = m_parts.messages.getAllMessages(chatId);
    const qsizetype first = std::max<qsizetype>(0, messages.size() - messagesToWarm);
    int left = filesToWarm;
    for (qsizetype i = messages.size(); i > first && left > 0 && turn.isCurrent(); --i)
        left -= co_await fetchMedia(*messages.at(i - 1), left);
}

// People

QCoro::Task<> ChatMemory::fetchUserInfo(qint64 userId)
{
    if (m_users.contains(userId))
        co_return;
    const Turn turn = m_parts.session.generation.current();
    try {
        const QJsonObject answer = co_await m_parts.services.api.getUserInfo(userId);
        if (!turn.isCurrent() || answer.isEmpty())
            co_return;
        m_users.insert(userId, User::fromJson(json::unwrapped(answer, {"data", "user"}).toObject()));
        m_parts.notify();
    } catch (const std::exception &failure) {
        qWarning().noquote() << "Failed to fetch user info:" << failure.what();
    }
}

std::optional<User> ChatMemory::getUserInfo(qint64 userId) const
{
    const auto found = m_users.constFind(userId);
    return found == m_users.cend() ? std::nullopt : std::optional(*found);
}

bool ChatMemory::patchUserInfo(const UserPatch &patch)
{
    const auto known = m_users.find(patch.userId);
    if (known == m_users.end())
        return false;
    *known = patch.apply(*known);
    return true;
}

void ChatMemory::markEagerLoadedAttachments(qint64 chatId)
{
    m_eagerlyLoaded.add(chatId, std::chrono::minutes(5));
}

void ChatMemory::reset()
{
    m_tellingAgain.stop();
    m_eagerlyLoaded.clear();
    m_users.clear();
    m_fileTypes.clear();
    m_scrollPositions.clear();
}

#include "message_store.h"

#include "chat_memory.h"
#include "database/database_service.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/list/chat_previews.h"
#include "providers/chat/sending/temp_reconciler.h"
#include "services/chat/user_patch.h"

using namespace Qt::Literals::StringLiterals;

MessageStore::MessageStore(ChatParts &parts) : m_parts(parts) {}

const MessageStore::Lists *MessageStore::find(qint64 chatId) const
{
    const auto found = m_lists.constFind(chatId);
    return found == m_lists.cend() ? nullptr : &*found;
}

MessageStore::Lists &MessageStore::lists(qint64 chatId)
{
    const auto found = m_lists.find(chatId);
    if (found != m_lists.end()) {
        if (found->all.list().size() > keptInMemory && !isHeld(chatId))
            trimSoon();
        return *found;
    }
    m_chatIds.append(chatId);
    Lists &added = m_lists[chatId];
    added.all.noteIn(m_chatOfMessage, chatId);
    return added;
}

MessageList MessageStore::getMessages(qint64 chatId) const
{
    const Lists *lists = find(chatId);
    return lists ? lists->window.list() : MessageList();
}

MessageList MessageStore::getAllMessages(qint64 chatId) const
{
    const Lists *lists = find(chatId);
    return lists ? lists->all.list() : MessageList();
}

QList<qint64> MessageStore::chatIds() const
{
    return m_chatIds;
}

bool MessageStore::hasList(qint64 chatId) const
{
    return m_lists.contains(chatId);
}

MessagePtr MessageStore::findLoadedMessage(qint64 chatId, qint64 messageId) const
{
    const Lists *lists = find(chatId);
    return lists ? lists->all.find(messageId) : nullptr;
}

QCoro::Task<MessagePtr> MessageStore::findMessage(qint64 messageId)
{
    const auto loaded = [this, messageId] {
        const auto chatId = chatOfMessage(messageId);
        return chatId ? findLoadedMessage(*chatId, messageId) : MessagePtr();
    };
    if (const MessagePtr message = loaded())
        co_return message;
    const Turn session = m_parts.session.generation.current();
    const auto stored = co_await m_parts.services.database.findMessage(messageId);
    if (!session.isCurrent())
        co_return MessagePtr();
    if (const MessagePtr message = loaded())                        // it may have been meanwhile
        co_return message;
    co_return stored ? std::make_shared<const Message>(*stored) : findDistant(messageId);
}

MessagePtr MessageStore::findShownMessage(qint64 chatId, qint64 messageId) const
{
    const Lists *lists = find(chatId);
    return lists ? lists->window.find(messageId) : nullptr;
}

MessageList MessageStore::temporaryMessages(qint64 chatId) const
{
    const Lists *lists = find(chatId);
    return lists ? lists->all.temporaries() : MessageList();
}

qint64 MessageStore::lastTemporaryId(qint64 chatId) const
{
    qint64 last = 0;
    for (const MessagePtr &message : temporaryMessages(chatId))
        last = std::min(last, message->id);
    return last;
}

MessagePtr MessageStore::findByClientOpId(qint64 chatId, const QString &opId) const
{
    const MessageList messages = temporaryMessages(chatId);
    const auto found = std::find_if(messages.begin(), messages.end(),
                                    [&](const MessagePtr &message) { return message->clientOpId() == opId; });
    return opId.isEmpty() || found == messages.end() ? nullptr : *found;
}

std::optional<qint64> MessageStore::chatOfMessage(qint64 messageId) const
{
    const auto chatId = m_chatOfMessage.constFind(messageId);
    return chatId != m_chatOfMessage.cend() && findLoadedMessage(*chatId, messageId) ? std::optional(*chatId) : std::nullopt;
}

bool MessageStore::hasCachedMessages(qint64 chatId) const
{
    const Lists *lists = find(chatId);
    return lists && !lists->window.list().isEmpty();
}

int MessageStore::messageVersion(qint64 chatId) const
{
    return m_versions.value(chatId);
}

int MessageStore::bumpMessageVersion(qint64 chatId)
{
    return ++m_versions[chatId];
}

bool MessageStore::hasMoreMessages(qint64 chatId) const
{
    return m_hasMore.contains(chatId);
}

bool MessageStore::isLoadingMore(qint64 chatId) const
{
    return m_loadingMore.contains(chatId);
}

bool MessageStore::isLoadingMessages(qint64 chatId) const
{
    return m_loadingMessages.contains(chatId);
}

static void put(QSet<qint64> &chats, qint64 chatId, bool isIn)
{
    if (isIn)
        chats.insert(chatId);
    else
        chats.remove(chatId);
}

void MessageStore::setHasMore(qint64 chatId, bool hasMore)
{
    put(m_hasMore, chatId, hasMore);
}

void MessageStore::setLoadingMore(qint64 chatId, bool isLoading)
{
    put(m_loadingMore, chatId, isLoading);
}

void MessageStore::setLoadingMessages(qint64 chatId, bool isLoading)
{
    put(m_loadingMessages, chatId, isLoading);
}

void MessageStore::noteNewestSeen(qint64 chatId, const QDateTime &time)
{
    QDateTime &newest = m_newestSeen[chatId];
    if (!newest.isValid() || time > newest)
        newest = time;
}

std::optional<QDateTime> MessageStore::newestSeen(qint64 chatId) const
{
    const auto found = m_newestSeen.constFind(chatId);
    return found == m_newestSeen.cend() ? std::nullopt : std::optional(*found);
}

std::optional<qint64> MessageStore::oldestConfirmedId(qint64 chatId) const
{
    for (const MessagePtr &message : getAllMessages(chatId)) {
        if (!message->isTemporary())
            return message->id;
    }
    return std::nullopt;
}

std::optional<qint64> MessageStore::newestConfirmedId(qint64 chatId) const
{
    const MessageList messages = getAllMessages(chatId);
    const auto newest = std::find_if(messages.rbegin(), messages.rend(),
                                     [](const MessagePtr &message) { return !message->isTemporary(); });
    return newest == messages.rend() ? std::nullopt : std::optional((*newest)->id);
}

void MessageStore::insert(Lists &lists, const MessagePtr &message)
{
    lists.all.insert(message);
    lists.window.insert(lists.all.find(message->id));
}

void MessageStore::addMessageToBothCaches(qint64 chatId, const Message &message)
{
    insert(lists(chatId), std::make_shared<const Message>(message));
    bumpMessageVersion(chatId);
    m_parts.services.database.upsertMessage(message);
}

void MessageStore::putInPlace(qint64 chatId, const MessagePtr &message)
{
    forgetMessage(chatId, message->id);
    insert(lists(chatId), message);
}

void MessageStore::addToLists(qint64 chatId, const MessageList &messages)
{
    Lists &lists = this->lists(chatId);
    for (const MessagePtr &message : messages) {
        if (!m_parts.temps.realIdForTemp(message->id))      // it was sent while the stored ones were read
            insert(lists, message);
    }
    resolveReplies(lists);
}

static MessageStore::Update rising(const MessageStore::Update &update)
{
    return [update](const Message &message) {
        Message changed = update(message);
        if (!message.isTemporary())
            changed.status = std::max(changed.status, message.status);
        return changed;
    };
}

void MessageStore::updateMessageInBothCaches(qint64 chatId, qint64 messageId, const Update &update, bool statusOnlyDb)
{
    const MessagePtr changed = changeLoaded(chatId, messageId, rising(update));
    changeQuotes(chatId, messageId, [&update](const MessagePtr &quoted) {
        const auto next = std::make_shared<const Message>(update(*quoted));
        return next->text == quoted->text && next->meta == quoted->meta ? quoted : next;
    });
    emit m_parts.provider.messageChanged(chatId, messageId, rising(update));
    if (!changed)
        m_parts.services.database.changeMessage(messageId, rising(update));
    else if (statusOnlyDb)
        m_parts.services.database.updateMessageStatus(messageId, changed->status);
    else
        m_parts.services.database.updateMessage(*changed);
}

MessagePtr MessageStore::changeLoaded(qint64 chatId, qint64 messageId, const Update &update)
{
    bumpMessageVersion(chatId);
    m_parts.fetcher.noteChange(messageId, update);
    const MessagePtr loaded = findLoadedMessage(chatId, messageId);
    const MessagePtr present = loaded ? loaded : findShownMessage(chatId, messageId);
    if (const auto distant = m_distant.find(messageId); distant != m_distant.end())
        *distant = std::make_shared<const Message>(update(**distant));
    if (!present)
        return nullptr;
    const auto changed = std::make_shared<const Message>(update(*present));
    exchange(chatId, changed);
    return changed;
}

void MessageStore::noteDistant(const QList<Message> &messages)
{
    for (const Message &message : messages)
        m_distant.insert(message.id, std::make_shared<const Message>(message));
}

void MessageStore::exchange(qint64 chatId, const MessagePtr &message)
{
    Lists &lists = this->lists(chatId);
    for (MessageLine *line : {&lists.all, &lists.window}) {
        const MessagePtr present = line->find(message->id);
        if (present && present != message)
            line->replace(present, message);
    }
    m_parts.previews.patchPreview(message->id, [&message](const Message &) { return *message; });
}

void MessageStore::setStatus(qint64 chatId, qint64 messageId, MessageStatus status)
{
    const auto withStatus = [status](const Message &message) {
        Message changed = message;
        changed.status = status;
        changed.isSending = status == MessageStatus::sending;
        return changed;
    };
    changeLoaded(chatId, messageId, rising(withStatus));
    m_parts.services.database.updateMessageStatus(messageId, status);
}

void MessageStore::bumpMessageStatusToRead(qint64 chatId, qint64 messageId)
{
    const MessagePtr message = findLoadedMessage(chatId, messageId);
    if (!message || message->status != MessageStatus::read)
        setStatus(chatId, messageId, MessageStatus::read);
    m_parts.previews.patchChatLastMessageStatus(messageId, MessageStatus::read);
}

void MessageStore::removeMessageFromBothCaches(qint64 chatId, qint64 messageId)
{
    shieldRecentlyDeleted(messageId);
    m_parts.memory.noteDeleted(chatId, messageId);
    forgetMessage(chatId, messageId);
    m_parts.services.database.deleteMessage(messageId);
}

void MessageStore::removeQuotes(qint64 chatId, qint64 messageId)
{
    m_gone.noteUnquoted(messageId);
    changeQuotes(chatId, messageId, [](const MessagePtr &) { return nullptr; });
    m_parts.services.database.deleteQuotes(messageId);
}

void MessageStore::noteDeleted(qint64 messageId)
{
    shieldRecentlyDeleted(messageId, std::chrono::seconds(30));
    m_parts.fetcher.noteDeleted(messageId);
    m_distant.remove(messageId);
}

void MessageStore::unshield(qint64 messageId)
{
    m_gone.bringBack(messageId);
}

void MessageStore::forgetMessage(qint64 chatId, qint64 messageId)
{
    const auto found = m_lists.find(chatId);
    if (found == m_lists.end())
        return;
    found->all.remove(messageId);
    found->window.remove(messageId);
}

void MessageStore::removeMessageFromChat(qint64 chatId, qint64 messageId)
{
    if (!findLoadedMessage(chatId, messageId))
        return;
    removeMessageFromBothCaches(chatId, messageId);
    const ChatPtr chat = m_parts.list.getChat(chatId);
    if (!chat || !chat->lastMessage || chat->lastMessage->id != messageId)
        return;
    m_parts.previews.replacePreview(chatId);
}

void MessageStore::setPreview(qint64 chatId, const MessagePtr &message)
{
    m_parts.list.patchChat(chatId, [&message](const Chat &chat) {
        Chat changed = chat;
        changed.lastMessage = message ? std::optional(*message) : std::nullopt;
        return changed;
    });
}

void MessageStore::setLists(qint64 chatId, const MessageList &all, const MessageList &window)
{
    Lists &lists = this->lists(chatId);
    lists = {MessageLine(all), MessageLine(window)};
    lists.all.noteIn(m_chatOfMessage, chatId);
}

void MessageStore::appendToLists(qint64 chatId, const MessagePtr &message)
{
    Lists &lists = this->lists(chatId);
    lists.all.append(message);
    lists.window.append(message);
}

// The messages of a window are those of the full list; this lets it follow after some were exchanged there.
static void alignWindow(const MessageLine &all, MessageLine &window)
{
    window.changeEach([&all](const MessagePtr &message) {
        const MessagePtr current = all.find(message->id);
        return current == message ? nullptr : current;
    });
}

void MessageStore::changeQuotes(qint64 chatId, qint64 messageId, const QuoteChange &change)
{
    const auto changed = [&](const MessagePtr &answer) -> MessagePtr {
        if (!answer->replyTo || answer->replyTo->id != messageId)
            return nullptr;
        Message copy = *answer;
        copy.replyTo = change(answer->replyTo);
        return copy.replyTo == answer->replyTo ? nullptr : std::make_shared<const Message>(std::move(copy));
    };
    const auto lists = m_lists.find(chatId);
    if (lists != m_lists.end() && lists->all.changeEach(changed)) {
        alignWindow(lists->all, lists->window);
        bumpMessageVersion(chatId);
    }
    for (MessagePtr &distant : m_distant) {
        if (const MessagePtr other = changed(distant))
            distant = other;
    }
}

// As they are stored as well: a quoted message doesn't quote in its turn.
static MessagePtr withQuote(const Message &message, const MessagePtr &quoted)
{
    Message changed = message;
    changed.replyTo = quoted;
    if (quoted->replyTo) {
        Message quote = *quoted;
        quote.replyTo.reset();
        changed.replyTo = std::make_shared<const Message>(std::move(quote));
    }
    return std::make_shared<const Message>(std::move(changed));
}

static bool lacksQuote(const Message &message)
{
    return message.replyToId && !message.replyTo;
}

void MessageStore::resolveReplies(Lists &lists)
{
    const auto resolved = [&lists](const MessagePtr &message) -> MessagePtr {
        const MessagePtr quoted = lacksQuote(*message) ? lists.all.find(*message->replyToId) : nullptr;
        return quoted ? withQuote(*message, quoted) : nullptr;
    };
    if (lists.all.changeEach(resolved))
        alignWindow(lists.all, lists.window);
}

void MessageStore::showOlder(qint64 chatId, const MessageList &page)
{
    Lists &lists = this->lists(chatId);
    lists.all.prepend(page);
    resolveReplies(lists);
    const MessageList all = lists.all.list();
    if (!page.isEmpty())
        lists.window.prepend(all.sliced(all.indexOf(lists.all.find(page.constFirst()->id))));
}

void MessageStore::showTemporaries(qint64 chatId)
{
    for (const MessagePtr &message : temporaryMessages(chatId))
        lists(chatId).window.append(message);
}

bool MessageStore::patchAuthors(const UserPatches &patches)
{
    const auto patched = [&patches](const MessagePtr &message) -> MessagePtr {
        auto changed = withPatchedAuthor(*message, patches);
        return changed ? std::make_shared<const Message>(std::move(*changed)) : nullptr;
    };
    bool hasChanged = false;
    for (Lists &lists : m_lists) {
        if (!lists.all.changeEach(patched))
            continue;
        alignWindow(lists.all, lists.window);
        hasChanged = true;
    }
    for (MessagePtr &distant : m_distant) {
        if (const MessagePtr other = patched(distant)) {
            distant = other;
            hasChanged = true;
        }
    }
    return hasChanged;
}

void MessageStore::dropChat(qint64 chatId)
{
    m_parts.fetcher.noteClear(chatId);
    m_gone.forgetClear(chatId);
    m_lists.remove(chatId);
    m_chatIds.removeOne(chatId);
    m_hasMore.remove(chatId);
    m_loadingMore.remove(chatId);
}

void MessageStore::clearChat(qint64 chatId)
{
    const ChatPtr chat = m_parts.list.getChat(chatId);
    const qint64 previewId = chat && chat->lastMessage ? chat->lastMessage->id : 0;
    noteCleared(chatId, std::max(newestConfirmedId(chatId).value_or(0), previewId));
    setLists(chatId, {}, {});
    setHasMore(chatId, false);
}

void MessageStore::noteCleared(qint64 chatId, qint64 upToId)
{
    m_gone.noteCleared(chatId, upToId);
    m_parts.fetcher.noteClear(chatId);
}

MessageList MessageStore::resolveReplyTo(qint64 chatId, const MessageList &messages) const
{
    QHash<qint64, MessagePtr> given;
    for (const MessagePtr &message : messages)
        given.insert(message->id, message);
    MessageList resolved = messages;
    for (MessagePtr &message : resolved) {
        if (!lacksQuote(*message))
            continue;
        const MessagePtr among = given.value(*message->replyToId);
        const MessagePtr quoted = among ? among : findLoadedMessage(chatId, *message->replyToId);
        if (quoted)
            message = withQuote(*message, quoted);
    }
    return resolved;
}

std::optional<QJsonObject> MessageStore::withCustomEmoji(const std::optional<QJsonObject> &meta,
                                                         const std::optional<QJsonArray> &entries)
{
    QJsonObject changed = meta.value_or(QJsonObject());
    if (entries && !entries->isEmpty())
        changed["custom_emoji"_L1] = *entries;
    else
        changed.remove("custom_emoji"_L1);
    return changed.isEmpty() ? std::nullopt : std::optional(changed);
}

MessageStore::Update MessageStore::withTextOf(const Message &edited)
{
    return [edited](Message message) {
        message.text = edited.text;
        message.editedAt = edited.editedAt;
        message.meta = withCustomEmoji(message.meta, edited.meta.value_or(QJsonObject())["custom_emoji"_L1].toArray());
        return message;
    };
}

void MessageStore::reset()
{
    m_lists.clear();
    m_chatIds.clear();
    m_distant.clear();
    m_chatOfMessage.clear();
    m_versions.clear();
    m_hasMore.clear();
    m_loadingMore.clear();
    m_loadingMessages.clear();
    m_newestSeen.clear();
    m_gone.forget();
}

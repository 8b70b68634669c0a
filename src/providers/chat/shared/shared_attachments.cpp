#include "shared_attachments.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/album.h"
#include "providers/chat/messages/message_loader.h"
#include "providers/chat/messages/warm_up.h"
#include "repositories/messages_repository.h"
#include "services/sync/v2_stack.h"
#include "utils/background.h"

using namespace Qt::Literals::StringLiterals;

static constexpr int eagerPages = 20;       // of older messages, when the page opens
static constexpr int pagesAtOnce = 10;      // when its user has come to the end

SharedAttachments::SharedAttachments(const Sources &sources, qint64 chatId)
    : m_sources(sources), m_whole(sources.chats.messages().hold(chatId)), m_store(sources.service, chatId),
      m_isListed(sources.chats.list().getChat(chatId))
{
    connect(&sources.chats, &ChatProvider::messageDeleted, this, [this](qint64 chat, qint64 messageId) {
        if (chat == m_store.chatId)
            removeWhere([messageId](qint64 id) { return id == messageId; });
    });
    connect(&sources.chats, &ChatProvider::chatCleared, this, [this](qint64 chat, qint64 upToId) {
        if (chat == m_store.chatId)
            removeWhere([upToId](qint64 id) { return upToId == 0 || id <= upToId; });
    });
    connect(&sources.chats, &ChatProvider::changed, this, [this] {      // what the user deletes is gone before the service says so
        const MessageStore &messages = m_sources.chats.messages();
        const bool wasListed = std::exchange(m_isListed, bool(m_sources.chats.list().getChat(m_store.chatId)));
        const bool hasEnded = wasListed && !m_isListed;                 // the chat itself
        removeWhere([&](qint64 id) { return hasEnded || messages.isGone(m_store.chatId, id); });
    });
    connect(&sources.chats, &ChatProvider::deleteFailed, this, [this](qint64 chat, qint64 messageId) {
        if (chat == m_store.chatId)
            restore(messageId);
    });
}

void SharedAttachments::start()
{
    loadFromMemory();
    inBackground(loadFromDatabase());
    inBackground(loadEagerly());
}

qint64 SharedAttachments::countOf(const QList<Attachment> &list, std::optional<qint64> told) const
{
    return isFromServer() && told ? *told : list.size();
}

std::optional<Message> SharedAttachments::messageOf(qint64 attachmentId) const
{
    const auto message = m_messageByAttachmentId.constFind(attachmentId);
    return message == m_messageByAttachmentId.constEnd() ? std::nullopt : std::optional(**message);
}

MessageList SharedAttachments::albumOf(const Message &part) const
{
    const MessageStore &messages = m_sources.chats.messages();
    QMap<qint64, MessagePtr> carriers;
    for (const MessagePtr &message : m_messageByAttachmentId) {
        if (!messages.isGone(m_store.chatId, message->id))
            carriers.insert(message->id, message);
    }
    MessageList album = albumsAmong(carriers.values()).value(part.id);
    for (MessagePtr &message : album) {
        if (const MessagePtr loaded = messages.findLoadedMessage(m_store.chatId, message->id))      // edited since, perhaps
            message = loaded;
    }
    return album;
}

void SharedAttachments::loadFromMemory()
{
    if (isFromServer())
        return;
    QList<Attachment> media, audio, files;
    MessageList messages = m_sources.chats.messages().getAllMessages(m_store.chatId);
    std::reverse(messages.begin(), messages.end());         // as in the lists that follow: nothing changes its place then
    for (const MessagePtr &message : std::as_const(messages)) {
        for (const Attachment &file : message->attachments) {
            m_messageByAttachmentId.insert(file.id, message);
            if (SharedAttachmentsStore::isMedia(file))
                media += file;
            else if (SharedAttachmentsStore::isSound(file))
                audio += file;
            else if (SharedAttachmentsStore::isFile(file))
                files += file;
        }
    }
    m_media = media;
    m_audio = audio;
    m_files = files;
    emit changed();
}

QCoro::Task<> SharedAttachments::loadFromDatabase()
{
    if (isFromServer() || !m_sources.stack.isReady())
        co_return;
    const Turn life = m_life.current();
    MessagesRepository &stored = m_sources.stack.messages();
    const qint64 chatId = m_store.chatId;
    auto withMedia = stored.messagesWithAttachmentType(chatId, {u"image"_s, u"video"_s, u"sticker"_s});
    auto withSounds = stored.messagesWithAttachmentType(chatId, {u"audio"_s, u"voice"_s});
    auto withFiles = stored.messagesWithAttachmentType(chatId, {u"file"_s});
    QList<Message> media, sounds, files;
    try {
        media = co_await withMedia;
        sounds = co_await withSounds;
        files = co_await withFiles;
    } catch (const std::exception &) {      // what is in memory stays
        co_return;
    }
    if (!life.isCurrent() || isFromServer())
        co_return;
    for (QList<Message> *messages : {&media, &sounds, &files})
        *messages = m_sources.chats.messages().withoutGone(*messages);

    const auto passing = [](const QList<Message> &messages, bool (*test)(const Attachment &)) {
        QList<Attachment> found;
        for (const Message &message : messages)
            std::copy_if(message.attachments.begin(), message.attachments.end(), std::back_inserter(found), test);
        return found;
    };
    for (const Message &message : media + sounds + files) {
        const auto carrier = std::make_shared<const Message>(message);
        for (const Attachment &file : message.attachments)
            m_messageByAttachmentId.insert(file.id, carrier);
    }
    m_media = passing(media, SharedAttachmentsStore::isMedia);
    m_audio = passing(sounds, SharedAttachmentsStore::isSound);
    m_files = passing(files, SharedAttachmentsStore::isFile);
    emit changed();
}

QCoro::Task<> SharedAttachments::loadEagerly()
{
    const Turn life = m_life.current();
    const qint64 chatId = m_store.chatId;
    const bool isListed = co_await m_store.load();
    if (!life.isCurrent())
        co_return;
    if (isListed) {
        adoptStore();
        co_return;
    }
    WarmUp &warmUp = m_sources.chats.warmUp();
    if (warmUp.recentlyEagerLoadedAttachments(chatId))
        co_return;
    warmUp.markEagerLoadedAttachments(chatId);
    for (int i = 0; i < eagerPages; ++i) {
        const bool hasMore = co_await m_sources.chats.loader().loadOlderMessages(chatId);
        if (!life.isCurrent())
            co_return;
        if (!hasMore)
            break;
    }
    loadFromMemory();
    co_await loadFromDatabase();
}

void SharedAttachments::adoptStore()
{
    const MessageStore &messages = m_sources.chats.messages();          // the answer may be older than a deletion
    QSet<qint64> gone;
    const auto &carriers = m_store.messageByAttachmentId;
    for (auto file = carriers.cbegin(); file != carriers.cend(); ++file) {
        if (messages.isGone(m_store.chatId, (*file)->id))
            gone += file.key();
        else if (!m_messageByAttachmentId.contains(file.key()))
            m_messageByAttachmentId.insert(file.key(), *file);
    }
    m_store.remove(gone);
    m_media = m_store.media;
    m_audio = m_store.audio;
    m_files = m_store.files;
    emit changed();
}

// Only the new page is looked at and copied: the user scrolls meanwhile, through what may be many thousands.
void SharedAttachments::adoptOlderMedia()
{
    const MessageStore &messages = m_sources.chats.messages();
    QSet<qint64> gone;
    for (const Attachment &file : m_store.media.mid(m_media.size())) {
        const MessagePtr message = m_store.messageByAttachmentId.value(file.id);
        if (messages.isGone(m_store.chatId, message->id)) {
            gone += file.id;
            continue;
        }
        m_messageByAttachmentId.insert(file.id, message);
        m_media += file;
    }
    m_store.remove(gone);
    if (gone.isEmpty())
        emit mediaAppended();
    else
        emit changed();
}

void SharedAttachments::restore(qint64 messageId)
{
    m_store.restore(messageId);
    if (isFromServer()) {
        adoptStore();
        return;
    }
    loadFromMemory();
    inBackground(loadFromDatabase());
}

QCoro::Task<std::optional<QList<Attachment>>> SharedAttachments::loadMoreMedia()
{
    const Turn life = m_life.current();
    if (isFromServer()) {
        const bool isLonger = co_await m_store.loadMoreMedia();
        if (!life.isCurrent() || !isLonger)
            co_return std::nullopt;
        adoptOlderMedia();
        co_return std::as_const(m_media);   // co_return would move from it
    }
    bool hasMore = true;
    for (int i = 0; i < pagesAtOnce && hasMore; ++i) {
        hasMore = co_await m_sources.chats.loader().loadOlderMessages(m_store.chatId);
        if (!life.isCurrent())
            co_return std::nullopt;
    }
    loadFromMemory();
    co_await loadFromDatabase();
    if (!life.isCurrent() || (!hasMore && m_media.isEmpty()))
        co_return std::nullopt;
    co_return std::as_const(m_media);
}

void SharedAttachments::remove(qint64 attachmentId)
{
    const auto message = messageOf(attachmentId);
    removeWhere([&](qint64 id) { return message && id == message->id; });
}

// A message goes with all that it carried.
void SharedAttachments::removeWhere(const std::function<bool(qint64)> &isGone)
{
    QList<qint64> gone;
    for (auto file = m_messageByAttachmentId.cbegin(); file != m_messageByAttachmentId.cend(); ++file)
        if (isGone((*file)->id))
            gone += file.key();
    if (gone.isEmpty())
        return;
    const QSet<qint64> ids(gone.begin(), gone.end());
    const auto isAmongThem = [&ids](const Attachment &file) { return ids.contains(file.id); };
    m_store.remove(ids);
    for (const qint64 id : ids)
        m_messageByAttachmentId.remove(id);
    for (QList<Attachment> *list : {&m_media, &m_audio, &m_files})
        list->removeIf(isAmongThem);
    emit removed(gone);
    emit changed();
}

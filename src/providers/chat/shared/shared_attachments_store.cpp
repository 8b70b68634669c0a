#include "shared_attachments_store.h"

#include "services/chat/chat_service.h"
#include "services/transport/api_exception.h"

using namespace Qt::Literals::StringLiterals;

static constexpr int mediaPage = 60;
static constexpr int wholePage = 100;
static constexpr int wholePages = 5;        // of sounds, and of files: no further ones are ever asked for

QCoro::Task<bool> SharedAttachmentsStore::load()
{
    const Turn life = m_life.current();
    try {
        co_await loadAll();
        if (life.isCurrent())
            supported = true;
        co_return life.isCurrent();
    } catch (const ApiException &error) {
        if (life.isCurrent() && error.status == 404)
            supported = false;
    } catch (const std::exception &) {      // whoever shows the chat has what is stored of it
    }
    co_return false;
}

QCoro::Task<> SharedAttachmentsStore::loadAll()
{
    const Turn life = m_life.current();
    const QMap<QString, qint64> counts = co_await m_service.getChatAttachmentCounts(chatId);
    if (!life.isCurrent())
        co_return;
    readCounts(counts);
    const QList<Message> page = co_await m_service.getChatAttachments(chatId, u"media"_s, mediaPage);
    if (!life.isCurrent())
        co_return;
    absorb(page, media, isMedia);
    mediaExhausted = page.size() < mediaPage;
    co_await loadWhole(u"audio"_s, audio, isSound);
    if (life.isCurrent())
        co_await loadWhole(u"file"_s, files, isFile);
}

void SharedAttachmentsStore::readCounts(const QMap<QString, qint64> &counts)
{
    const auto sum = [&counts](const QString &one, const QString &other) {
        return counts.contains(one) || counts.contains(other) ? std::optional(counts.value(one) + counts.value(other)) : std::nullopt;
    };
    const auto of = [&counts](const QString &kind) { return counts.contains(kind) ? std::optional(counts[kind]) : std::nullopt; };
    mediaCount = counts.contains(u"media"_s) ? of(u"media"_s) : sum(u"image"_s, u"video"_s);
    audioCount = sum(u"audio"_s, u"voice"_s);
    fileCount = counts.contains(u"file"_s) ? of(u"file"_s) : of(u"files"_s);
}

QCoro::Task<> SharedAttachmentsStore::loadWhole(QString kind, QList<Attachment> &list, Test test)
{
    const Turn life = m_life.current();
    std::optional<qint64> beforeId;
    for (int i = 0; i < wholePages; ++i) {
        const QList<Message> page = co_await m_service.getChatAttachments(chatId, kind, wholePage, beforeId);
        if (!life.isCurrent())
            co_return;
        absorb(page, list, test);
        if (page.size() < wholePage)
            co_return;
        beforeId = page.last().id;
    }
}

void SharedAttachmentsStore::absorb(const QList<Message> &page, QList<Attachment> &list, Test test)
{
    for (const Message &message : page) {
        const auto carrier = std::make_shared<const Message>(message);
        for (const Attachment &file : message.attachments) {
            if (!test(file) || m_seenAttachmentIds.contains(file.id))
                continue;
            m_seenAttachmentIds += file.id;
            messageByAttachmentId.insert(file.id, carrier);
            list += file;
        }
    }
}

QCoro::Task<bool> SharedAttachmentsStore::loadMoreMedia()
{
    if (supported != true || mediaExhausted || loadingMoreMedia || media.isEmpty())
        co_return false;
    const auto last = messageByAttachmentId.constFind(media.last().id);
    if (last == messageByAttachmentId.constEnd())
        co_return false;
    const Turn life = m_life.current();
    const qint64 beforeId = (*last)->id;
    loadingMoreMedia = true;
    try {
        const QList<Message> page = co_await m_service.getChatAttachments(chatId, u"media"_s, mediaPage, beforeId);
        if (!life.isCurrent())
            co_return false;
        loadingMoreMedia = false;
        const qsizetype before = media.size();
        absorb(page, media, isMedia);
        mediaExhausted = page.size() < mediaPage;
        co_return media.size() > before;
    } catch (const std::exception &) {      // a later call may try again
        if (life.isCurrent())
            loadingMoreMedia = false;
    }
    co_return false;
}

void SharedAttachmentsStore::remove(const QSet<qint64> &attachmentIds)
{
    if (attachmentIds.isEmpty())
        return;
    const auto from = [&attachmentIds](QList<Attachment> &list, std::optional<qint64> &count) {
        const qint64 removed = list.removeIf([&attachmentIds](const Attachment &file) { return attachmentIds.contains(file.id); });
        if (count)
            count = std::max<qint64>(0, *count - removed);
    };
    from(media, mediaCount);
    from(audio, audioCount);
    from(files, fileCount);
}

void SharedAttachmentsStore::restore(qint64 messageId)
{
    const auto &carriers = messageByAttachmentId;
    const auto message = std::find_if(carriers.begin(), carriers.end(), [messageId](const auto &known) { return known->id == messageId; });
    if (message == carriers.end())
        return;
    const auto isOlder = [&](const Attachment &other) { return carriers[other.id]->id < messageId; };
    const auto into = [&](QList<Attachment> &list, std::optional<qint64> &count, const Attachment &file) {
        list.insert(std::find_if(list.cbegin(), list.cend(), isOlder), file);
        if (count)
            ++*count;
    };
    for (const Attachment &file : (*message)->attachments) {
        if (!carriers.contains(file.id) || media.contains(file) || audio.contains(file) || files.contains(file))
            continue;
        if (isMedia(file))
            into(media, mediaCount, file);
        else if (isSound(file))
            into(audio, audioCount, file);
        else
            into(files, fileCount, file);
    }
}

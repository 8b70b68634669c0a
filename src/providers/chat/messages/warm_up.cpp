/*
 * Runs passes that refresh the messages of up to 12 chats one after another, fetch their picture
 * files and hand the pictures of the first five to m_pictures. Chats whose newest message is
 * loaded already skip the refresh and get their media on the side. m_warmedUpTo remembers how far
 * each chat has come, so an unchanged one is left out of the next pass. A Turn of the session's
 * generation is taken before waiting and checked afterwards, which ends work begun for an earlier
 * session.
 */
#include "warm_up.h"

#include "message_loader.h"
#include "message_store.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_list.h"
#include "services/media/media_file_cache.h"
#include "services/media/picture_warmer.h"
#include "utils/debug_log_service.h"
#include "utils/errors.h"

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

static constexpr int chatsPerPass = 12;
static constexpr int chatsWithPictures = 5;
static constexpr int pictureWidth = 1024;
static constexpr int messagesToWarm = 12;
static constexpr int filesToWarm = 16;

namespace {

struct MediaFile
{
    QString url;                            // null: nothing to fetch
    QString key;
};

// A video is represented by its thumbnail. Other files, and images without a path, give a null
// url, which fetchMedia() skips without counting it.
MediaFile pictureOf(const Attachment &file)
{
    if (file.isImage() && !file.path.isEmpty())
        return {file.fullUrl(), file.cacheKey()};
    if (file.isVideo())
        return {file.thumbnailUrl(), file.thumbnailCacheKey()};
    return {};
}

} // namespace

WarmUp::WarmUp(ChatParts &parts) : m_parts(parts), m_pictures(std::make_unique<PictureWarmer>(parts.services.mediaCache)) {}

WarmUp::~WarmUp() = default;

QCoro::Task<> WarmUp::warmUpChatsInBackground()
{
    if (m_warmUp.isCurrent()) {
        // Only one pass runs at a time; a call during it leaves this flag, and the running pass
        // starts another at its end.
        m_isListNewer = true;
        co_return;
    }
    const Turn turn = m_parts.session.generation.current();
    m_warmUp = turn;
    const QList<Candidate> candidates = chatsToWarm();
    for (int i = 0; i < candidates.size(); ++i) {
        const qint64 chatId = candidates.at(i).chatId;
        // Noted before the load, so a chat isn't picked again for the same newest message unless
        // forget() or reset() drops the entry.
        m_warmedUpTo.insert(chatId, candidates.at(i).newestId);
        co_await m_parts.loader.refreshMessages(chatId);
        if (!turn.isCurrent())
            co_return;
        co_await precacheChatMedia(chatId);
        if (!turn.isCurrent())
            co_return;
        if (i < chatsWithPictures)
            warmChatPixels(chatId);
        co_await sleepFor(120ms);
        if (!turn.isCurrent())
            co_return;
    }
    if (!candidates.isEmpty())
        DebugLogService::chat(u"warmup: prefetched %1 chats in background"_s.arg(candidates.size()));
    // Must come before the call below, which would otherwise take this pass for a running one and
    // only set the flag again.
    m_warmUp = {};
    if (std::exchange(m_isListNewer, false))
        co_await warmUpChatsInBackground();
}

// Those whose newest message is not loaded yet: channels first, then by unread messages, then as in the list. The
// others need only their pictures.
QList<WarmUp::Candidate> WarmUp::chatsToWarm()
{
    QList<Candidate> candidates;
    const QList<ChatPtr> chats = m_parts.list.chats();
    for (const ChatPtr &chat : chats) {
        const qint64 newestId = chat->lastMessage ? chat->lastMessage->id : 0;
        if (newestId < 1 || chat->id == m_parts.session.activeChatId || m_warmedUpTo.value(chat->id) >= newestId)
            continue;
        if (m_parts.messages.newestConfirmedId(chat->id).value_or(0) < newestId) {
            // An unread channel scores 0, a read channel 1, another unread chat 2 and another read
            // chat 3.
            candidates.append({chat->id, newestId, (chat->isChannel() ? 0 : 2) + (chat->unreadCount > 0 ? 0 : 1)});
        } else {
            m_warmedUpTo.insert(chat->id, newestId);
            // Not awaited, so choosing the candidates doesn't wait for these files.
            warmMedia(chat->id);
        }
    }
    // The stable sort keeps the list's order among equal scores. Chats cut off below are not noted
    // in m_warmedUpTo and stay candidates for a later pass.
    std::stable_sort(candidates.begin(), candidates.end(),
                     [](const Candidate &a, const Candidate &b) { return a.score < b.score; });
    return candidates.first(std::min<qsizetype>(candidates.size(), chatsPerPass));
}

QCoro::Task<> WarmUp::warmMedia(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    co_await precacheChatMedia(chatId);
    if (turn.isCurrent())
        warmChatPixels(chatId);
}

void WarmUp::warmChatPixels(qint64 chatId, int maxPhotos)
{
    const MessageList messages = m_parts.messages.getAllMessages(chatId);
    int started = 0;
    // Goes from the newest message back, and only what warm() counts as started uses up maxPhotos.
    for (auto message = messages.rbegin(); message != messages.rend() && started < maxPhotos; ++message) {
        for (const Attachment &file : (*message)->attachments) {
            const bool isLocal = (*message)->isTemporary() && !file.localFilePath.isEmpty();
            if (started < maxPhotos && file.isImage() && !file.path.isEmpty() && !isLocal)
                started += m_pictures->warm(file.fullUrl(), file.cacheKey(), pictureWidth);
        }
    }
}

// Answers how many files it asked for; those that can't be had are left out.
QCoro::Task<int> WarmUp::fetchMedia(Message message, int limit)
{
    // The message is taken by value, so its attachments outlast the waits in the loop.
    const Turn turn = m_parts.session.generation.current();
    int started = 0;
    for (const Attachment &file : std::as_const(message.attachments)) {
        const MediaFile picture = pictureOf(file);
        if (picture.url.isNull())
            continue;
        if (started == limit || !turn.isCurrent())
            break;
        // Counted before the fetch, so a file that fails uses up the limit too, while the catch
        // lets the remaining ones go on.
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

QCoro::Task<> WarmUp::precacheMessageMedia(Message message)
{
    co_await fetchMedia(message, std::numeric_limits<int>::max());
}

QCoro::Task<> WarmUp::precacheChatMedia(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    const MessageList messages = m_parts.messages.getAllMessages(chatId);
    // Of 30 messages, the loop visits indexes 29 down to 18; of 5, all.
    const qsizetype first = std::max<qsizetype>(0, messages.size() - messagesToWarm);
    int left = filesToWarm;
    // The limit of 16 files is shared by the messages: if the newest asks for 10, the one before
    // it may ask for 6.
    for (qsizetype i = messages.size(); i > first && left > 0 && turn.isCurrent(); --i)
        left -= co_await fetchMedia(*messages.at(i - 1), left);
}

void WarmUp::markEagerLoadedAttachments(qint64 chatId)
{
    // Marking a chat again within the five minutes does not prolong them, as RecentIds keeps the
    // first time.
    m_eagerlyLoaded.add(chatId, std::chrono::minutes(5));
}

// Doesn't stop a running pass; that ends when the session's generation moves on.
void WarmUp::reset()
{
    m_warmedUpTo.clear();
    m_eagerlyLoaded.clear();
}

// Makes the chats that are likely to be opened next ready beforehand.

#include "chat_memory.h"
#include "message_loader.h"
#include "message_store.h"
#include "providers/chat/chat_parts.h"
#include "providers/chat/list/chat_list.h"
#include "utils/debug_log_service.h"

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

static constexpr int chatsPerPass = 12;
static constexpr int chatsWithPictures = 5;
static constexpr int pictureWidth = 1024;

QCoro::Task<> MessageLoader::warmUpChatsInBackground()
{
    if (m_warmUp.isCurrent())
        co_return;
    const Turn turn = m_parts.session.generation.current();
    m_warmUp = turn;
    const QList<Candidate> candidates = chatsToWarm();
    for (int i = 0; i < candidates.size(); ++i) {
        const qint64 chatId = candidates.at(i).chatId;
        m_warmedUpTo.insert(chatId, candidates.at(i).newestId);
        co_await refreshMessages(chatId);
        if (!turn.isCurrent())
            co_return;
        co_await m_parts.memory.precacheChatMedia(chatId);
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
    m_warmUp = {};
}

// Those whose newest message is not loaded yet: channels first, then by unread messages, then as in the list. The
// others need only their pictures.
QList<MessageLoader::Candidate> MessageLoader::chatsToWarm()
{
    QList<Candidate> candidates;
    const QList<ChatPtr> chats = m_parts.list.chats();
    for (const ChatPtr &chat : chats) {
        const qint64 newestId = chat->lastMessage ? chat->lastMessage->id : 0;
        if (newestId < 1 || chat->id == m_parts.session.activeChatId || m_warmedUpTo.value(chat->id) >= newestId)
            continue;
        if (m_parts.messages.newestConfirmedId(chat->id).value_or(0) < newestId) {
            candidates.append({chat->id, newestId, (chat->isChannel() ? 0 : 2) + (chat->unreadCount > 0 ? 0 : 1)});
        } else {
            m_warmedUpTo.insert(chat->id, newestId);
            warmMedia(chat->id);
        }
    }
    std::stable_sort(candidates.begin(), candidates.end(),
                     [](const Candidate &a, const Candidate &b) { return a.score < b.score; });
    return candidates.first(std::min<qsizetype>(candidates.size(), chatsPerPass));
}

QCoro::Task<> MessageLoader::warmMedia(qint64 chatId)
{
    const Turn turn = m_parts.session.generation.current();
    co_await m_parts.memory.precacheChatMedia(chatId);
    if (turn.isCurrent())
        warmChatPixels(chatId);
}

void MessageLoader::warmChatPixels(qint64 chatId, int maxPhotos)
{
    const auto &warmPicture = m_parts.services.neighbours.warmPicture;
    if (!warmPicture)
        return;
    const MessageList messages = m_parts.messages.getAllMessages(chatId);
    int started = 0;
    for (auto message = messages.rbegin(); message != messages.rend() && started < maxPhotos; ++message) {
        for (const Attachment &file : (*message)->attachments) {
            const bool isLocal = (*message)->isTemporary() && !file.localFilePath.isEmpty();
            if (started < maxPhotos && file.isImage() && !file.path.isEmpty() && !isLocal)
                started += warmPicture(file.fullUrl(), file.cacheKey(), pictureWidth);
        }
    }
}

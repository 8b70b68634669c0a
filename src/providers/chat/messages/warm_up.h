#pragma once

#include "models/message.h"
#include "recent_ids.h"
#include "utils/turns.h"

#include <QCoroTask>

class PictureWarmer;
struct ChatParts;

// Makes the chats that are likely to be opened next ready beforehand, with the media that will be looked at then.
class WarmUp
{
public:
    explicit WarmUp(ChatParts &parts);
    ~WarmUp();

    QCoro::Task<> warmUpChatsInBackground();
    void warmChatPixels(qint64 chatId, int maxPhotos = 8);
    void forget(qint64 chatId) { m_warmedUpTo.remove(chatId); }     // its messages didn't come: the next pass tries again

    QCoro::Task<> precacheMessageMedia(Message message);
    QCoro::Task<> precacheChatMedia(qint64 chatId);

    // Older messages are loaded for the sake of what was shared in them, but not each time somebody looks.
    void markEagerLoadedAttachments(qint64 chatId);
    bool recentlyEagerLoadedAttachments(qint64 chatId) const { return m_eagerlyLoaded.contains(chatId); }

    void reset();

private:
    struct Candidate
    {
        qint64 chatId;
        qint64 newestId;
        int score;                                                  // the lower, the sooner
    };
    QList<Candidate> chatsToWarm();
    QCoro::Task<> warmMedia(qint64 chatId);
    QCoro::Task<int> fetchMedia(Message message, int limit);

    ChatParts &m_parts;
    QHash<qint64, qint64> m_warmedUpTo;                             // a chat's newest message at its last warm-up
    const std::unique_ptr<PictureWarmer> m_pictures;
    Turn m_warmUp;                                                  // current while a pass runs
    bool m_isListNewer = false;                                     // than when that pass began
    RecentIds m_eagerlyLoaded;                                      // chats
};

#pragma once

#include "chat_gaps.h"
#include "message_store.h"
#include "utils/single_flight.h"
#include "utils/timer.h"

#include <map>

class ServerPage;

// Fills the message lists from the database and the service, and keeps them equal to the service's.
class MessageLoader
{
public:
    explicit MessageLoader(ChatParts &parts) : m_parts(parts) {}

    QCoro::Task<> loadMessages(qint64 chatId);                      // never fails
    QCoro::Task<bool> refreshMessages(qint64 chatId);               // true: something new; never fails
    QCoro::Task<> refreshAfresh(qint64 chatId);                     // an answer that is on its way isn't enough
    bool isRefreshing(qint64 chatId) const;
    QCoro::Task<bool> loadOlderMessages(qint64 chatId, std::optional<qint64> explicitOldestId = {});
    // Stores a long page of what lies before the stored messages; false when that was the last one. Throws.
    QCoro::Task<bool> storeOlderMessages(qint64 chatId);

    // The service's messages around one that isn't stored, oldest first. They aren't stored either: as nobody knows what
    // lies between them and the stored ones, the chat would have a gap from then on. These throw.
    QCoro::Task<QList<Message>> fetchUpTo(qint64 chatId, qint64 messageId, int count);
    QCoro::Task<QList<Message>> fetchAfter(qint64 chatId, qint64 messageId, qint64 newerId);        // which is known

    QCoro::Task<> bringBack(qint64 chatId, qint64 messageId);       // it was deleted here alone; never fails
    QCoro::Task<bool> isClearedThere(qint64 chatId, qint64 upTo);   // at the service; throws
    QCoro::Task<> undoClear(qint64 chatId);                         // the service refused it
    // Drops what is older and gone, and brings back what went wrongly. Never fails.
    QCoro::Task<> settleClear(qint64 chatId, qint64 firstKept, QSet<qint64> mayBeKept);
    void refreshChatShowing(qint64 messageId);                      // which was deleted, and its chat may not be loaded

    void noteConfirmedId(qint64 messageId);                         // the service told of it just now
    bool isRecentlyConfirmed(qint64 messageId) const { return m_confirmed.contains(messageId); }
    // What the service told of it may be old: it is asked soon whether it still has the message.
    void doubt(qint64 chatId, qint64 messageId);
    void noteBreak() { m_gaps.noteBreak(); }                        // the connection is back, what happened meanwhile wasn't told
    void noteLive(qint64 chatId);                                   // a message of it was told
    void noteLost(qint64 chatId);                                   // the user isn't in it any more, perhaps for a while
    QList<qint64> lostChats() const { return m_gaps.lostChats(); }  // also those that are back, until nothing is missing

    void reset();

private:
    // Those that a clear may have taken wrongly aren't gone any more when the service holds them.
    QCoro::Task<QList<Message>> fetchNewest(qint64 chatId, milliseconds limit, QSet<qint64> mayBeKept = {});
    QCoro::Task<QList<Message>> newestPages(qint64 chatId, milliseconds limit, QSet<qint64> mayBeKept);
    QCoro::Task<> takeLatePage(qint64 chatId, Deferred<QList<Message>> page, int taken);     // so many when it was asked for
    QCoro::Task<QList<Message>> withDoubted(qint64 chatId, QList<Message> newest);
    QCoro::Task<qint64> doubted(qint64 chatId, QList<Message> newest, qint64 beforeId);
    QCoro::Task<QList<Message>> withMissed(qint64 chatId, QList<Message> newest);
    bool isLogged(qint64 chatId) const;                             // all that was written there since it was stored
    QCoro::Task<bool> followsStored(Message message);
    void forgetOlder(qint64 chatId, const QList<Message> &page);
    QCoro::Task<QList<Message>> fetchBefore(qint64 chatId, std::optional<qint64> messageId, int count);      // none = the newest
    QCoro::Task<bool> refresh(qint64 chatId);
    void noteRefusal(qint64 chatId, const std::exception_ptr &failure);
    void showPreview(qint64 chatId);
    void takeFirstPage(qint64 chatId, const QList<Message> &answer);
    MessageList keptTemporaries(qint64 chatId);
    static Message mergeServerCopy(const Message &local, const Message &server);
    MessageList mergedWithLocal(qint64 chatId, const QList<Message> &messages) const;
    bool takeRefreshedPage(qint64 chatId, const QList<Message> &answer);
    bool replaceTwin(qint64 chatId, const Message &message);
    void takeOlderPage(qint64 chatId, const QList<Message> &page);
    void removeGhosts(qint64 chatId, const ServerPage &page);
    void replaceLostPreview(qint64 chatId, const ServerPage &page);
    void dropGhost(qint64 chatId, qint64 messageId);
    QCoro::Task<> purgeDriftGhosts(qint64 chatId, QList<Message> messages);
    void askOnceMore(qint64 chatId);
    QCoro::Task<> settleDoubts(qint64 chatId);
    QCoro::Task<QSet<qint64>> missingThere(qint64 chatId, QSet<qint64> messageIds);       // at the service; throws
    QCoro::Task<> purgeGhostsWithin(qint64 chatId, QList<Message> olderPage);
    bool isGhost(const Message &message, const ServerPage &page) const;

    void log(const QString &line);

    ChatParts &m_parts;
    std::map<qint64, SingleFlight<bool>> m_refreshes;               // by chat
    QHash<qint64, int> m_pagesTaken;                                // by chat: of the newest messages
    RecentIds m_confirmed;
    std::map<qint64, Timer> m_askedLater;                           // by chat: a page lacked a confirmed message
    QHash<qint64, QSet<qint64>> m_doubted;                          // messages by chat, until the service has answered
    std::map<qint64, Timer> m_doubtTimers;                          // by chat
    ChatGaps m_gaps;
};

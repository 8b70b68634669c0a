#pragma once

#include "gone_messages.h"
#include "message_fetcher.h"
#include "message_line.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QSet>

class MessagesRepository;
struct UserPatch;
struct ChatParts;

// The messages held in memory: for each chat the full list and the window of it that is shown, both in order.
class MessageStore
{
public:
    explicit MessageStore(ChatParts &parts);

    // Readers
    MessageList getMessages(qint64 chatId) const;                   // the window
    MessageList getAllMessages(qint64 chatId) const;                // the full list
    QList<qint64> chatIds() const;                                  // chats with a full list, in the order they came
    bool hasList(qint64 chatId) const;
    MessagePtr findLoadedMessage(qint64 chatId, qint64 messageId) const;
    QCoro::Task<MessagePtr> findMessage(qint64 messageId);          // also one that is only stored; null = none
    MessagePtr findShownMessage(qint64 chatId, qint64 messageId) const;         // in the window
    MessagePtr findDistant(qint64 messageId) const { return m_distant.value(messageId); }
    MessageList temporaryMessages(qint64 chatId) const;             // of the full list, at no cost for the others
    qint64 lastTemporaryId(qint64 chatId) const;                    // of the one written last; 0 = there is none
    std::optional<qint64> oldestConfirmedId(qint64 chatId) const;
    std::optional<qint64> newestConfirmedId(qint64 chatId) const;
    MessagePtr findByClientOpId(qint64 chatId, const QString &opId) const;      // among temporary messages
    std::optional<qint64> chatOfMessage(qint64 messageId) const;    // whose full list holds it
    bool hasCachedMessages(qint64 chatId) const;
    int messageVersion(qint64 chatId) const;
    bool hasMoreMessages(qint64 chatId) const;
    bool isLoadingMore(qint64 chatId) const;
    bool isLoadingMessages(qint64 chatId) const;
    void noteNewestSeen(qint64 chatId, const QDateTime &time);
    std::optional<QDateTime> newestSeen(qint64 chatId) const;

    // One message, in both lists and in the database; changed are also those that are only stored, and those that are
    // on their way from the service. The status of a confirmed message never falls.
    using Update = MessageFetcher::Update;
    void addMessageToBothCaches(qint64 chatId, const Message &message);
    void updateMessageInBothCaches(qint64 chatId, qint64 messageId, const Update &update, bool statusOnlyDb = false);
    void removeMessageFromBothCaches(qint64 chatId, qint64 messageId);
    void removeMessageFromChat(qint64 chatId, qint64 messageId);    // also repairs the chat's preview
    void removeQuotes(qint64 chatId, qint64 messageId);             // it is gone for everybody
    void setStatus(qint64 chatId, qint64 messageId, MessageStatus status);     // isSending follows; status column only
    void bumpMessageStatusToRead(qint64 chatId, qint64 messageId);  // and the chat's preview

    // Whole lists, for whoever merges pages or replaces temporary messages. Nothing is written or announced.
    void setLists(qint64 chatId, const MessageList &all, const MessageList &window);
    void addToLists(qint64 chatId, const MessageList &messages);    // those that are not there, in their places
    void exchange(qint64 chatId, const MessagePtr &message);        // for the copy with its id
    void appendToLists(qint64 chatId, const MessagePtr &message);   // a message later than all others
    void showOlder(qint64 chatId, const MessageList &page);         // and whatever lies between it and the window
    void noteDistant(const QList<Message> &messages);               // looked at, but neither loaded nor stored
    void forgetMessage(qint64 chatId, qint64 messageId);            // no longer in the lists; its row stays
    void putInPlace(qint64 chatId, const MessagePtr &message);      // where its time says; what had its id goes
    void showTemporaries(qint64 chatId);                            // those that the window lacks, below all others
    void setPreview(qint64 chatId, const MessagePtr &message);      // of the chat in the list; null = none
    bool patchAuthors(const QHash<qint64, UserPatch> &patches);     // by user; true: some were changed
    void dropChat(qint64 chatId);
    void setHasMore(qint64 chatId, bool hasMore);
    void setLoadingMore(qint64 chatId, bool isLoading);
    void setLoadingMessages(qint64 chatId, bool isLoading);
    int bumpMessageVersion(qint64 chatId);

    // Messages deleted a short while ago are never put back.
    void shieldRecentlyDeleted(qint64 messageId, milliseconds time = std::chrono::seconds(60)) { m_gone.noteDeleted(messageId, time); }
    void noteDeleted(qint64 messageId);                             // the service has told of it
    void unshield(qint64 messageId);
    bool isRecentlyDeleted(qint64 messageId) const { return m_gone.isRecentlyDeleted(messageId); }
    // The user has cleared the chat: nothing of it comes back, although the service may not know yet.
    void clearChat(qint64 chatId);
    void noteCleared(qint64 chatId, qint64 upToId);
    void forgetClear(qint64 chatId) { m_gone.forgetClear(chatId); }           // the service refused it
    bool isCleared(qint64 chatId, qint64 messageId) const { return m_gone.isCleared(chatId, messageId); }
    bool isGone(qint64 chatId, qint64 messageId) const { return m_gone.isGone(chatId, messageId); }
    QList<Message> withoutGone(const QList<Message> &messages) const { return m_gone.withoutGone(messages); }

    MessageList resolveReplyTo(qint64 chatId, const MessageList &messages) const;
    static std::optional<QJsonObject> withCustomEmoji(const std::optional<QJsonObject> &meta,
                                                      const std::optional<QJsonArray> &entries);
    static Update withTextOf(const Message &edited);                // and its custom emoji

    // The window
    void resetWindow(qint64 chatId);
    QCoro::Task<> expandWindowToMessage(qint64 chatId, qint64 messageId);
    QCoro::Task<> expandWindowFully(qint64 chatId);
    QCoro::Task<bool> bringMessageIntoWindow(qint64 chatId, qint64 messageId);
    // An unsent message joins the loaded ones, for whoever sends it; null when it is gone.
    QCoro::Task<MessagePtr> loadUnsent(qint64 tempId);
    QCoro::Task<bool> ensureMessageCached(qint64 chatId, qint64 messageId);

    // A chat that nobody holds keeps only its newest messages in memory, and what isn't sent yet: the others are stored.
    using Hold = std::shared_ptr<void>;
    Hold hold(qint64 chatId);                                       // by whoever shows it, listens to it or fills its lists
    void keepAll() { m_keepsAll = true; }                           // nothing can be stored any more

    void reset();

private:
    static constexpr int keptInMemory = 200;                        // confirmed messages of a chat that nobody holds

    struct Lists
    {
        MessageLine all;
        MessageLine window;
    };
    Lists &lists(qint64 chatId);                                    // made when there are none
    const Lists *find(qint64 chatId) const;
    MessagePtr changeLoaded(qint64 chatId, qint64 messageId, const Update &update);      // null = it isn't loaded
    using QuoteChange = std::function<MessagePtr(const MessagePtr &)>;          // the same = as it was, null = none
    void changeQuotes(qint64 chatId, qint64 messageId, const QuoteChange &change);
    static void insert(Lists &lists, const MessagePtr &message);
    static void resolveReplies(Lists &lists);
    void showAll(qint64 chatId);
    bool isHeld(qint64 chatId) const;
    void trimSoon();
    void trim();

    using Question = QCoro::Task<bool> (MessagesRepository::*)(qint64 chatId, qint64 messageId);
    QCoro::Task<bool> fetchUnless(Question isStored, qint64 chatId, qint64 messageId, QString operation);
    QCoro::Task<> fetchPageUpTo(qint64 chatId, qint64 messageId);

    ChatParts &m_parts;
    QHash<qint64, Lists> m_lists;
    QHash<qint64, MessagePtr> m_distant;                            // as they are by now
    QHash<qint64, qint64> m_chatOfMessage;                          // also of messages that have left the lists
    QList<qint64> m_chatIds;                                        // in the order their lists came
    QHash<qint64, int> m_versions;
    QSet<qint64> m_hasMore;
    QSet<qint64> m_loadingMore;
    QSet<qint64> m_loadingMessages;
    QHash<qint64, QDateTime> m_newestSeen;
    GoneMessages m_gone;
    QHash<qint64, std::weak_ptr<void>> m_holds;                     // by chat
    bool m_keepsAll = false;
    Timer m_trimming;
    Turns m_life;
};

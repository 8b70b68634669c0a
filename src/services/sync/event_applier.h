#pragma once

#include "event_batch.h"
#include "utils/deferred.h"
#include "utils/timer.h"
#include "utils/turns.h"

class DatabaseService;
class V2Stack;

// Folds the event log into the stored messages: twice a second up to 100 events in one transaction, in their order.
// The hooks tell the conversation state what changed; each is called after the commit and not waited for.
class EventApplier
{
public:
    using Acknowledge = std::function<QCoro::Task<>(qint64 chatId)>;

    // `acknowledge` tells the service that a chat's messages have reached this device.
    EventApplier(V2Stack &stack, DatabaseService &database, const ReactionGuard &reactions, Acknowledge acknowledge);
    ~EventApplier();

    void start();                           // for the active account's database
    void stop();                            // a running batch goes on to its end
    QCoro::Task<> pause();                  // stops, and waits for a running batch, at most 3 s
    bool isCleared(qint64 chatId, qint64 seq) const;        // an event from before the chat was cleared
    void resetForLogout();                  // forgets the account; a running batch applies no further event
    QCoro::Task<> tick();                   // one batch, unless one is running

    std::optional<qint64> myUserId;

    std::function<void(const TempAdopted &)> onTempAdopted;
    std::function<void(const MessageDeleted &)> onMessageDeleted;
    std::function<void(const ReactionApplied &)> onReactionApplied;
    std::function<void(const MessageEdited &)> onMessageEdited;
    std::function<void(const ChatCleared &)> onChatCleared;
    std::function<void(const LocationChanged &)> onLocationEvent;
    std::function<void(const NoticeLogged &)> onNotice;
    std::function<bool(qint64 messageId)> isRecentlyDeletedId;
    // Asked for every new message: true = it was deleted here before it was sent, and is not stored.
    std::function<bool(qint64 chatId, qint64 messageId, const QString &clientOpId)> isWithdrawn;

private:
    QCoro::Task<> applyPending();
    QCoro::Task<> preloadClearCutoffs();
    EventBatch::Known whatIsKnown(const QList<LoggedEvent> &events) const;
    void count(const EventBatch::Outcome &outcome, milliseconds time);
    void tell(const AppliedChange &change) const;
    QCoro::Task<> holdBack(QList<qint64> eventIds);
    void scheduleDeliveredAck(qint64 chatId);

    V2Stack &m_stack;
    DatabaseService &m_database;
    const ReactionGuard &m_reactions;
    const Acknowledge m_acknowledge;

    Timer m_timer;
    std::optional<Deferred<>> m_running;                // ends with the running batch
    Turns m_life;                                       // ends with this object alone
    Turns m_account;                                    // moves on with every reset
    std::shared_ptr<std::atomic<bool>> m_isStopped = std::make_shared<std::atomic<bool>>(false);
    QHash<qint64, qint64> m_clearCutoffs;
    QSet<qint64> m_heldBack;                            // pending events that wait for the user's latest reactions to age
    std::map<qint64, Timer> m_deliveredAcks;

    int m_appliedTotal = 0;
    Tally m_appliedByType;
    Tally m_skipped;
    int m_idlessReactions = 0;
};

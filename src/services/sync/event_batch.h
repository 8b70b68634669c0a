#pragma once

#include "logged_event.h"
#include "models/message.h"
#include "services/chat/reaction_guard.h"
#include "tally.h"

#include <atomic>
#include <variant>

// What the applied events changed, for those who keep messages in memory.
struct TempAdopted
{
    qint64 chatId;
    qint64 tempId;
    qint64 realId;
    QDateTime createdAt;
    bool hasSameKey = false;                // else the two merely read the same
};

struct MessageDeleted
{
    qint64 chatId;
    qint64 messageId;
    bool isForAll;
};

struct MessageEdited
{
    Message message;                        // as it is stored now; else what the event tells of it
};

struct ReactionApplied
{
    qint64 chatId;
    qint64 messageId;
    std::optional<qint64> actorUserId;
    std::optional<bool> isOwnMessage;       // none: it isn't stored
    QByteArray reactionsJson;               // empty where nobody knows them
    bool isAdded;
};

struct ChatCleared
{
    qint64 chatId;
    bool forAll;
    QDateTime clearedAt;
    // Around the clear, whatever times they have: the clocks of the service and of this machine differ.
    qint64 lastCleared;                     // 0 = unknown
    qint64 firstKept;                       // the greatest number = unknown

    bool covers(qint64 messageId, const QDateTime &createdAt) const
    {
        return messageId >= 1 && (messageId <= lastCleared || (messageId < firstKept && createdAt <= clearedAt));
    }
};

struct LocationChanged
{
    QString kind;                           // "started", "updated", "stopped", "destination", "checkpoint"
    QJsonObject payload;
};

struct NoticeLogged
{
    Message notice;                         // of the service's own, as "Anna has been added"
};

using AppliedChange = std::variant<TempAdopted, MessageDeleted, MessageEdited, ReactionApplied, ChatCleared, LocationChanged, NoticeLogged>;

// Folds logged events into the stored messages. Runs on the database thread inside one transaction, with a copy of
// what the program knew when the batch began; the changes are told after the commit.
class EventBatch
{
public:
    struct Known
    {
        std::optional<qint64> myUserId;
        QSet<qint64> recentlyDeletedIds;
        QHash<qint64, qint64> clearCutoffs;             // chat id to sequence number
        ReactionGuard reactions;
        std::shared_ptr<const std::atomic<bool>> isStopped;     // true: the account is being left
    };

    struct Outcome
    {
        QList<qint64> appliedIds;
        Tally appliedByType;
        Tally skipped;
        QList<AppliedChange> changes;                   // in the events' order
        QList<qint64> foreignChatIds;                   // chats that got another person's message
        QHash<qint64, qint64> clearCutoffs;
        QStringList errors;
        QList<QStringList> idlessReactions;             // the keys of each
        QList<qint64> overruled;                        // events in which the user's latest reaction differed; they stay pending
    };

    EventBatch(SQLite::Database &db, Known known) : m_db(db), m_known(std::move(known)) {}

    Outcome apply(const QList<LoggedEvent> &events);

private:
    void applyOne(const LoggedEvent &event);
    void applyAgain(const LoggedEvent &late);
    void applyMessageCreated(const LoggedEvent &event);
    void applyMessageEdited(const LoggedEvent &event);
    void applyMessageDeleted(const LoggedEvent &event);
    void applyMessageReacted(const LoggedEvent &event);
    void applyLocation(const LoggedEvent &event, const QString &kind);
    void applyChatCleared(const LoggedEvent &event, bool forAll);

    void skip(const char *reason) { m_outcome.skipped.add(QLatin1String(reason)); }

    SQLite::Database &m_db;
    Known m_known;
    QHash<qint64, QList<LoggedEvent>> m_changesBefore;  // by message: what came before its earlier events
    Outcome m_outcome;
};

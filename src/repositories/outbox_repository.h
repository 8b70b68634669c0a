#pragma once

#include "database/account_database.h"
#include "unsent_text.h"

#include <QDateTime>
#include <QJsonArray>
#include <QJsonObject>

// One change that waits to reach the service, or did.
struct DbOutboxData
{
    qint64 id = 0;                          // rows are sent in this order
    QString clientOpId;                     // the idempotency key of every attempt
    QString opType;                         // "send_message", "edit_message", "delete_message", "react", "mark_read", "clear_chat"
    std::optional<qint64> chatId;
    std::optional<qint64> targetMessageId;
    QByteArray payloadJson = "{}";
    int attempts = 0;                       // failed sends that led to a retry
    QDateTime nextAttemptAt;                // when the row falls due; in flight: when its send began
    QString lastError;
    QString status = QStringLiteral("pending"); // "pending", "in_flight", "retry", "done", "failed"
    QDateTime createdAt;
};

// The stored queue of keyed writes. Rows stay until the account's data is wiped.
class OutboxRepository
{
public:
    static constexpr std::chrono::seconds sendLifetime{600};        // older messages are not sent any more
    static constexpr std::chrono::seconds revivalWindow{1800};      // younger ones of them get another chance
    static constexpr std::chrono::seconds longestWait{60};          // between two attempts

    explicit OutboxRepository(AccountDatabase &database) : m_database(database) {}

    static QString newOpId();               // UUID v4

    QCoro::Task<qint64> enqueue(qint64 chatId, QString clientOpId, QString opType, QJsonObject payload,
                                std::optional<qint64> targetMessageId = {}, QDateTime madeAt = {});     // null = now
    // For a text: false, and no row, while one that goes first is to be sent outside of the outbox.
    QCoro::Task<bool> enqueueInTurn(qint64 chatId, PlaceInLine place, QString clientOpId, QJsonObject payload);
    QCoro::Task<QList<UnsentText>> textsBefore(qint64 chatId, PlaceInLine place);
    QCoro::Task<QList<DbOutboxData>> dueRows();                     // at most 10, in their order
    QCoro::Task<int> countFirstSends();                             // under way, or still to be tried
    // Whether something that the user has written or changed is known here alone: also what only they send again, and what
    // never takes the outbox. What was read doesn't count.
    QCoro::Task<bool> hasUnsent();
    QCoro::Task<std::optional<DbOutboxData>> findByClientOpId(QString clientOpId);
    QCoro::Task<QString> statusByClientOpId(QString clientOpId);    // null without a row

    // All changes answer the number of changed rows.
    QCoro::Task<int> markInFlight(qint64 id);                       // none when it was withdrawn or held back
    QCoro::Task<int> markDone(qint64 id);                           // whatever it was
    // These two only while it is in flight: its event may have told before the answer that it is done.
    QCoro::Task<int> markRetry(int attempts, QString error, QDateTime nextAttemptAt, qint64 id);
    QCoro::Task<int> markFailed(std::optional<int> status, QString error, qint64 id);       // with which the service refused it

    // A row that waits for its next attempt keeps those behind it that concern the same message, or all of its chat. Texts
    // before it that wait, too, are tried first.
    QCoro::Task<int> holdFollowers(qint64 id, bool allOfChat);
    // For its age: the text in flight and, if they wait for it, all of its chat behind it, as they were. None as long as
    // one of them isn't old enough: they keep their order.
    QCoro::Task<QList<DbOutboxData>> giveUp(qint64 id, bool withFollowers, QString error);

    QCoro::Task<int> reclaimStaleInFlight(std::chrono::seconds olderThan = {});
    QCoro::Task<int> failStaleSends();
    QCoro::Task<int> kickRetriesNow();
    // What the service has refused is over. Only texts that were given up for their age, or because nobody was signed in
    // any more, go out again by themselves, and read marks, which cover no more than was read then.
    QCoro::Task<int> retryFailedNow();
    QCoro::Task<int> retryNowByClientOpId(QString clientOpId);      // only a failed row

    // A text that was given up here, or still waits, has been refused on its other way.
    QCoro::Task<int> noteRefusal(QString clientOpId, std::optional<int> status, QString error);

    // Takes the row away, so that nothing sends it again, and answers the status it had (null without a row). A send
    // that is under way still reports its outcome.
    QCoro::Task<QString> withdraw(QString clientOpId);
    QCoro::Task<QList<DbOutboxData>> unsentChanges();               // edits and deletions, in their order
    QCoro::Task<QStringList> editsUpTo(qint64 id, qint64 messageId);        // the texts that this device gave the message
    // Refused changes of messages, unless a later one of the same message, or a clear of its chat, is still to be sent.
    QCoro::Task<QList<DbOutboxData>> refusedChanges();
    QCoro::Task<int> withdrawTexts(qint64 chatId);                  // all that are not done
    QCoro::Task<int> failTexts(qint64 chatId, QString reason);      // the same, but their author may send them again
    // What the user has made of a text that was refused: this is what goes out when it is sent again.
    QCoro::Task<> correctFailed(QString clientOpId, QString text, QJsonArray customEmoji);

private:
    template<typename... Values>
    QCoro::Task<int> change(const char *sql, Values... values);

    AccountDatabase &m_database;
};

#pragma once

#include "providers/chat/messages/message_store.h"
#include "utils/timer.h"
#include "utils/turnstile.h"

#include <map>

struct PlaceInLine;
struct UnsentText;

// Outgoing texts and stickers: shown at once, then carried by the outbox or directly. Direct sends are repeated until
// the service takes or refuses them; those of one chat go one after another, in the order in which they were written.
class TextSender
{
public:
    explicit TextSender(ChatParts &parts) : m_parts(parts) {}

    struct Options
    {
        std::optional<QJsonObject> meta;
        MessagePtr replyTo;
        std::optional<qint64> replyToId;
        QString stickerPath;
    };
    QCoro::Task<> sendMessage(qint64 chatId, QString text, Options options);

    QDateTime monotonicSendTime(qint64 chatId) const;               // after everything the chat shows
    bool isOutboxOpen() const;                                      // the six queued writes may take the outbox
    bool isOutboxCarried(const QString &rowStatus) const;           // a row with that status needs no other carrier
    QCoro::Task<> driveV1Send(qint64 chatId, qint64 tempId);
    QCoro::Task<> kickV1SendsNow();
    void withdraw(qint64 tempId);                                   // it was deleted, or the outbox knows its end
    void endTextsOf(qint64 chatId);                                 // which has ended: they stay as failed
    bool isV1TextTemp(const Message &message) const;
    bool isDriven(qint64 tempId) const;                             // in flight, or waiting for its next attempt
    void onConfirmed(qint64 tempId);                                // it has got its real id
    // The id under which the service knows an answered message; none as long as it doesn't.
    std::optional<qint64> replyTarget(std::optional<qint64> messageId) const;
    bool awaitsReplyTarget(qint64 chatId, std::optional<qint64> messageId) const;      // it is itself on its way
    // Texts written before that message go first, also those of an earlier run: what nothing carries sets out. True: it has to wait.
    QCoro::Task<bool> sendEarlierFirst(qint64 chatId, qint64 tempId);
    // What waits for its next attempt gets it now, ahead of that message, and what waits for others follows.
    QCoro::Task<> sendLine(qint64 chatId, qint64 tempId);
    void giveUpForAge(qint64 chatId, qint64 tempId);
    QCoro::Task<MessageList> givenUpTexts();                        // of the loaded chats: the next connection sends them
    bool hasActiveSends() const;
    static bool isTransientSendError(std::exception_ptr error);

    void reset();

private:
    enum State {
        Resting,                                                    // until its author or a connection sends it again
        InLine,                                                     // in flight, or next in its chat's line
        Waiting                                                     // for its next attempt
    };

    struct Text
    {
        qint64 chatId = 0;
        State state = Resting;
        Timer timer;                                                // of that
        int failures = 0;
        bool isOvertaken = false;                                   // later ones don't try it first any more
        bool isGivenUp = false;                                     // for its age: who has failed for that still goes out

        bool isFollowing() const { return state == Waiting && !timer.isActive(); }      // the one that holds it
    };

    QCoro::Task<bool> queue(Message message, QJsonObject meta);     // false: it has to go directly
    QCoro::Task<bool> ownedByOutbox(QString opId);

    Text &textOf(qint64 chatId, qint64 tempId) { return m_texts.try_emplace(tempId, chatId).first->second; }
    const Text &known(qint64 tempId) const;                         // one that rests, where there is none
    void forget(qint64 tempId);
    PlaceInLine placeOf(qint64 chatId, qint64 tempId) const;
    QCoro::Task<QList<UnsentText>> textsBefore(qint64 chatId, PlaceInLine place);
    QCoro::Task<bool> takeUp(qint64 tempId);                        // false: it is gone
    bool isOver(qint64 chatId, qint64 tempId) const;
    bool isHeld(qint64 chatId, qint64 tempId) const;                // by one that waits for its next attempt
    bool isStuck(qint64 chatId, qint64 tempId) const;               // nothing waits for it

    QCoro::Task<> sendInTurn(qint64 chatId, qint64 tempId);
    QCoro::Task<> attempt(qint64 chatId, qint64 tempId);
    void waitForOthers(const Message &temp);
    QCoro::Task<> post(Message temp);
    void confirm(qint64 chatId, const Message &temp, const Message &confirmed);
    void takeFailure(qint64 chatId, const Message &temp, const std::exception_ptr &error);
    void giveUp(qint64 chatId, const Message &temp, const std::exception_ptr &refusal);
    void retryAfter(milliseconds delay, qint64 chatId, qint64 tempId);
    QCoro::Task<> repairSwapLater(qint64 chatId, qint64 tempId, Message confirmed);

    ChatParts &m_parts;
    std::map<qint64, Text> m_texts;                                 // by temporary id, as long as they are to be sent
    std::map<qint64, Turnstile> m_lines;                            // by chat
};

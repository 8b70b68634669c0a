#pragma once

#include "chat_table.h"
#include "unread_messages.h"
#include "utils/timer.h"

#include <QCoroTask>

class AccountPrefs;
struct ChatParts;

// What the user has read, here and at the service, and so what is unread. Another person's message counts once, whether
// the socket or a push brings it first.
class ReadMarks
{
public:
    explicit ReadMarks(ChatParts &parts) : m_parts(parts) {}

    // The user's own marks, which the service has to hear of
    QCoro::Task<> markRead(qint64 chatId);                          // never fails
    void noteSeen(qint64 chatId, qint64 messageId);                 // it came while the user looked at the chat
    void noteShown(qint64 chatId);                                  // a page of it was: the user may look at newer ones now
    QCoro::Task<> tellRead(qint64 chatId);                          // directly; a mark that fails is told again later
    QCoro::Task<> tellReadAgain();                                  // those that have failed, once a list has come
    std::optional<qint64> readWatermark(qint64 chatId) const;       // the last message id marked as read; 0 = none had one

    // The counts, whichever device has read
    bool countUnread(qint64 chatId, qint64 messageId);              // false: it was heard of before, or is read
    void incrementUnreadIfNeeded(qint64 chatId, std::optional<qint64> messageId);      // for a push message
    qint64 markAllRead(qint64 chatId);                              // the newest message that this covers
    void markReadUpTo(qint64 chatId, qint64 upTo);                  // and no later ones
    void noteReadThere(qint64 chatId);                              // all that the service had, also what is unheard of here
    void countAnew(qint64 chatId);                                  // what was taken for read isn't
    void forget(qint64 chatId, qint64 messageId);                   // it was deleted
    void forgetCleared(qint64 chatId, qint64 upTo);                 // 0 = nobody knows up to where
    void forget(qint64 chatId) { m_unread.forget(chatId); }         // the user isn't in it any more
    int merged(const ChatPtr &local, const Chat &answer, int asked);        // no `local`: the chat is new
    void takeStoredCounts(const QList<ChatPtr> &chats);
    void cancelNotificationsOf(qint64 chatId);                      // and all of them when nothing is new in any chat
    void cancelAllIfNothingIsNew();                                 // neither a message nor a reaction
    bool hasUnseenReaction(const ChatPtr &chat) const;
    static void unreadLog(const QString &line);

    void setAccount();                                              // of the session's owner, from now on
    void forgetAccount();                                           // at a logout
    void reset();

private:
    // Two accounts of this machine may be in the same chat, so these are kept for each user.
    struct Account
    {
        QHash<qint64, qint64> readUpTo;                             // by chat: on this device
        QHash<qint64, qint64> untold;                               // likewise: the service has yet to hear of these
    };
    Account &account();                                             // the session's owner's
    Account account() const;
    AccountPrefs preferences() const;

    void showUnread(qint64 chatId, bool isCertain = true);
    void tellLater();
    bool canTellAgain(qint64 chatId, qint64 upTo) const;
    QCoro::Task<bool> queueReadMark(qint64 chatId, qint64 upTo);

    ChatParts &m_parts;
    UnreadMessages m_unread;
    QHash<qint64, Account> m_accounts;
    Timer m_tellingAgain;
};

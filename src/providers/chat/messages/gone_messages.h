#pragma once

#include "models/message.h"
#include "recent_ids.h"

// What is gone is neither shown, stored nor quoted again, whoever tells of it, until its time is over or the service
// refuses: its answers may be older than that.
class GoneMessages
{
public:
    void noteDeleted(qint64 messageId, milliseconds time) { m_deleted.add(messageId, time); }       // the first time counts
    void noteUnquoted(qint64 messageId);                            // it is gone for everybody
    void noteCleared(qint64 chatId, qint64 upToId);
    void bringBack(qint64 messageId);                               // the service has refused, or it was found again
    void forgetClear(qint64 chatId) { m_clearedUpTo.remove(chatId); }

    bool isRecentlyDeleted(qint64 messageId) const { return m_deleted.contains(messageId); }
    bool isCleared(qint64 chatId, qint64 messageId) const;          // with its chat
    bool isGone(qint64 chatId, qint64 messageId) const { return isRecentlyDeleted(messageId) || isCleared(chatId, messageId); }
    QList<Message> withoutGone(QList<Message> messages) const;      // and without their quotes

    void forget();

private:
    RecentIds m_deleted;
    RecentIds m_unquoted;
    QHash<qint64, qint64> m_clearedUpTo;                            // message ids, by chat
};

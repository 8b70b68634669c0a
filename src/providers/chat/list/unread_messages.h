#pragma once

#include <QHash>

// How many messages of each chat are unread: as many as the service counted up to a certain message, and those that
// came after it, which are known one by one. Moments are numbers of requests, see ChatChanges.
class UnreadMessages
{
public:
    struct Count
    {
        int unread = 0;
        qint64 upTo = 0;                                    // the newest message of the chat then; 0 = unknown
        int asked = 0;
        qint64 readUpTo = 0;                                // on this device, whether or not the service knows
    };

    int count(qint64 chatId) const;
    bool add(qint64 chatId, qint64 messageId, int now);     // false: it counts already, or is read
    bool isNews(qint64 chatId, qint64 messageId) const;     // an answer has counted it before add() heard of it
    void addUnknown(qint64 chatId) { ++m_chats[chatId].counted; }
    void noteReadThere(qint64 chatId, int now);             // the service alone knows up to where
    bool isCertain(qint64 chatId) const { return m_chats.value(chatId).readThere < 0; }    // that what has come since is unread
    void readAll(qint64 chatId, qint64 upTo, int now);
    qint64 newestKnown(qint64 chatId) const { return m_chats.value(chatId).countedUpTo; }

    // These answer false when only the service can tell how many are left.
    bool take(qint64 chatId, const Count &count);
    bool read(qint64 chatId, qint64 upTo, int now);
    bool remove(qint64 chatId, qint64 messageId, int now);

    void forget(qint64 chatId) { m_chats.remove(chatId); }
    void forget() { m_chats.clear(); }

private:
    struct Chat
    {
        int counted = 0;
        qint64 countedUpTo = 0;
        int asked = 0;
        qint64 readUpTo = 0;
        qint64 heardUpTo = 0;                               // the newest that was added, whether or not it counted
        int lessSince = 0;                                  // when something was read or deleted last
        int readThere = -1;                                 // when the service read it, if it hasn't counted since
        QHash<qint64, int> since;                           // by message id: when it came
    };

    QHash<qint64, Chat> m_chats;
};

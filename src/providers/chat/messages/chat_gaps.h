#pragma once

#include "utils/turns.h"

#include <QSet>

// Where something may be missing here: the chats of which nobody has told what happened during a break of the connection,
// or while the user was out of them.
class ChatGaps
{
public:
    void noteBreak();
    void noteLost(qint64 chatId);                                   // the user isn't in it any more, perhaps for a while
    Turn connection() const { return m_connections.current(); }     // a page that was asked for before a break fills no gap
    void noteWhole(qint64 chatId, bool isListed);                   // a page has come that was asked for since

    bool isJoined(qint64 chatId) const { return m_joined.contains(chatId); }     // it lacks nothing from before this connection
    bool isLost(qint64 chatId) const { return m_lost.contains(chatId); }
    QList<qint64> lostChats() const { return m_lost.values(); }     // also those that are back, until nothing is missing

    void forget();

private:
    Turns m_connections;
    QSet<qint64> m_joined;
    QSet<qint64> m_lost;
};

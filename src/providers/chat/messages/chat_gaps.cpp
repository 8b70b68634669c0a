#include "chat_gaps.h"

void ChatGaps::noteBreak()
{
    m_connections.next();
    m_joined.clear();
}

void ChatGaps::noteLost(qint64 chatId)
{
    m_lost.insert(chatId);
    m_connections.next();                                   // a page that is on its way is from before
    m_joined.remove(chatId);
}

void ChatGaps::noteWhole(qint64 chatId, bool isListed)
{
    m_joined.insert(chatId);
    if (isListed)                                           // else the user is still out of it
        m_lost.remove(chatId);
}

void ChatGaps::forget()
{
    noteBreak();
    m_lost.clear();
}

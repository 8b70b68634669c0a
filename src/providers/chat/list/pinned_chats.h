#pragma once

#include "utils/turns.h"
#include "utils/turnstile.h"

#include <QCoroTask>
#include <QList>

struct ChatParts;

// The chats that the user has pinned, kept in the account's preferences. The user's own choice counts until the service
// has heard of it.
class PinnedChats
{
public:
    explicit PinnedChats(ChatParts &parts) : m_parts(parts) {}

    bool isChatPinned(qint64 chatId) const { return m_pinned.contains(chatId); }
    bool isEmpty() const { return m_pinned.isEmpty(); }
    QCoro::Task<> togglePinChat(qint64 chatId);
    void loadPinnedChats();
    void tellPins();                                                // those that the service hasn't heard of yet
    void takeTold(const QList<qint64> &chatIds);                    // by an event
    void takeListed(const QList<qint64> &chatIds, int asked);       // with a list that was asked for then

    void reset();

private:
    void setPins(const QList<qint64> &chatIds);
    void noteChange(int asked);
    QCoro::Task<> sendPins();

    ChatParts &m_parts;
    QList<qint64> m_pinned;                                         // top first
    int m_changed = 0;                                              // when the service had heard of the last change; `untold` = it hasn't yet
    Turns m_calls;
    Turnstile m_line{1};                                            // of two lists the one that arrives last counts
};

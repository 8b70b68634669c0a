#pragma once

#include "models/chat.h"

#include <QHash>

// When something of a chat changed here, counted in requests to the service. An answer tells of the moment when it was
// asked for: what has changed since then keeps its local value.
class ChatChanges
{
public:
    int ask() { return ++m_asked; }                         // the number of the request that is about to be made
    int now() const { return m_asked; }

    // `asked` is now() for what happens here, and its request's number for what an answer tells.
    void note(const Chat &before, const Chat &after, int asked);
    void noteJoinedOrLeft(qint64 chatId) { m_chats[chatId].joinedOrLeft = m_asked; }

    void noteReaction(qint64 chatId) { m_chats[chatId].reaction = m_asked; }

    bool hasJoinedOrLeft(qint64 chatId, int asked) const { return m_chats.value(chatId).joinedOrLeft >= asked; }
    bool hasNewPreview(qint64 chatId, int asked) const { return m_chats.value(chatId).preview >= asked; }
    bool hasLost(qint64 chatId, qint64 messageId, int asked) const;     // that message was the preview, and went
    bool hasNewReaction(qint64 chatId, int asked) const { return m_chats.value(chatId).reaction >= asked; }
    void keepNewer(Chat &answer, const Chat &local, int asked) const;

    void forget() { m_chats.clear(); }

private:
    // Numbers of the latest request before the change
    struct Times
    {
        int joinedOrLeft = 0;
        int preview = 0;
        int loss = 0;
        qint64 lostId = 0;
        int reaction = 0;
        QList<int> fields;
    };

    QHash<qint64, Times> m_chats;
    int m_asked = 0;
};

#pragma once

#include "providers/chat/list/chat_table.h"

#include <QSet>

struct ChatParts;

// The one way out of a chat, whoever ends it.
class ChatEnds
{
public:
    // Refused: a message that was sent directly, or by the outbox.
    enum End { DeletedElsewhere, RemovedByOthers, Refused, RefusedInOutbox, NoLongerListed, DeletedHere, LeftHere };

    explicit ChatEnds(ChatParts &parts) : m_parts(parts) {}

    void end(qint64 chatId, End how);
    void endUnlisted(const ChatPtr &chat);                          // a list came without it, and the row is gone already
    bool hasEnded(const Chat &chat, bool wasListed) const;          // it was deleted or left
    void noteOpened(qint64 chatId) { m_deleted.remove(chatId); }    // who has deleted a chat may want to write there again
    void noteListed(qint64 chatId) { m_deleted.remove(chatId); }
    void noteLeaving(qint64 chatId, bool isLeaving);                // by the user, here: its end is no news

    void reset();

private:
    void end(qint64 chatId, const ChatPtr &row, End how);
    void removeRow(qint64 chatId, const ChatPtr &row, End how);
    void tell(qint64 chatId, const ChatPtr &row, End how);

    ChatParts &m_parts;
    QSet<qint64> m_deleted;                                         // until they are listed, made or opened again
    QSet<qint64> m_leaving;
};

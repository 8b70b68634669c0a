#pragma once

#include "providers/chat/messages/message_order.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QObject>

class ChatProvider;
class MessageStream;
class V2Stack;

// Where a conversation has its messages from: the chat's window of stored messages or, while event sync isn't ready and
// when nothing can be stored, the messages in memory. Both grow towards older messages.
class MessageSource : public QObject
{
    Q_OBJECT
public:
    // `startsSmall`: the newest messages come ahead of the others.
    MessageSource(ChatProvider &chats, V2Stack &stack, qint64 chatId, bool startsSmall);
    ~MessageSource() override;

    bool followsDatabase() const { return m_stream != nullptr; }
    bool isFirstAwaited() const { return m_stream && !m_hasLatest; }       // nothing has come from the database yet
    const MessageList &latest() const { return m_latest; }                 // oldest first

    bool hasOlder() const;                                                  // the service may have some
    QCoro::Task<> loadOlder(const MessageList &displayed);                  // never fails; the pause after it included
    bool isLoadingOlder() const { return m_isLoadingOlder; }

    // Stored messages around and beside one, oldest first. What isn't stored is fetched, and stays unstored.
    QCoro::Task<MessageList> loadAround(qint64 messageId);                  // empty: there is none
    QCoro::Task<MessageList> loadBeside(MessagePtr message, bool isOlder);
    QCoro::Task<MessageList> loadAgain(MessageList messages);               // as they are stored now

signals:
    void changed();

private:
    void follow(int firstPage = 0);
    void leaveDatabase();
    void take(const MessageList &messages);
    QCoro::Task<MessageList> loadNewer(MessagePtr message);

    ChatProvider &m_chats;
    V2Stack &m_stack;
    const qint64 m_chatId;
    const std::shared_ptr<void> m_whole;        // keeps all that the chat has in memory
    std::unique_ptr<MessageStream> m_stream;
    bool m_hasLeftDatabase = false;
    MessageList m_latest;
    bool m_hasLatest = false;
    int m_version = -1;                         // of the messages in memory
    bool m_isLoadingOlder = false;
    Turns m_life;
};

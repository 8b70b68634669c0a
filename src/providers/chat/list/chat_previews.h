#pragma once

#include "chat_table.h"
#include "providers/chat/messages/message_order.h"

#include <QCoroTask>

struct ChatParts;

// Which message stands for a chat in the list: the newest that can be read, in its latest state.
class ChatPreviews
{
public:
    explicit ChatPreviews(ChatParts &parts) : m_parts(parts) {}

    void updateChatLastMessage(qint64 chatId, const Message &message);
    void syncPreviewFromMessages(qint64 chatId, const MessageList &messages);
    bool patchChatLastMessageStatus(qint64 messageId, MessageStatus status);
    bool patchPreview(qint64 messageId, const std::function<Message(const Message &)> &change);     // where it is one
    void replacePreview(qint64 chatId);                             // its message is gone
    std::optional<Message> merged(const ChatPtr &local, const Chat &answer, int asked);     // no `local`: the chat is new
    void lookBehindNotice(const Chat &listed);                      // if it hides what was never told
    QCoro::Task<> findPreviews();                                   // those that the service's answers left open

    // Nobody tells what happened in a group while the user was out of it, nor does the log of events.
    static bool tellsOfReturn(const Message &notice, const Chat &chat, std::optional<qint64> userId);

    void reset();

private:
    Message messageBehindNotice(const Chat &answer, const std::optional<Message> &shown);
    bool mayHaveComeFurther(const Chat &chat, const Message &message) const;
    bool leadsTo(const QList<Message> &stored, qint64 noticeId, const Message &known, const Chat &chat) const;
    QCoro::Task<std::optional<Message>> findPreview(qint64 chatId, qint64 noticeId);
    void showPreview(qint64 chatId, const std::optional<Message> &message, int asked);

    ChatParts &m_parts;
    QHash<qint64, qint64> m_awaited;                                // chats, and the notice that hides it; 0 = none does
    QHash<qint64, qint64> m_noticesLookedBehind;                    // by chat
    QHash<qint64, qint64> m_noticesTold;                            // by chat: one that came alone, until it is looked behind
};

#pragma once

#include "models/message.h"
#include "providers/chat/sending/per_chat_calls.h"

#include <QSet>

struct ChatParts;
struct SocketEvent;
class WebSocketService;

// Folds what happens to messages elsewhere into the chats: new ones, edits, deletions, and who has read what.
class MessageEvents
{
public:
    explicit MessageEvents(ChatParts &parts);

    void install(WebSocketService &socket);
    void forget() { m_deliveredAcks.forget(); m_readMarks.forget(); }

    void handleNewMessage(const Message &message, const QSet<qint64> &autoReadByUserIds = {});
    void handleStatusChanged(qint64 messageId, MessageStatus status);
    void handleMessageEdited(qint64 chatId, const QJsonObject &edited);
    void handleMessageDeleted(std::optional<qint64> chatId, qint64 messageId, bool isForAll);       // none: nobody tells it
    void handleMessagesRead(qint64 chatId, qint64 readerId, const QList<qint64> &messageIds);
    void handleChatReadOnOtherDevice(qint64 chatId, std::optional<qint64> upTo);    // none = all
    void handleReactionsSeenOnOtherDevice(qint64 chatId, const QList<qint64> &messageIds);

private:
    bool isOwn(const Message &message) const;
    bool replaceOwnTemporary(const Message &echo);
    Message withKnownReply(const Message &message) const;
    void noteForeignMessage(const Message &message, bool isAutoRead);
    void countForeignMessage(const Message &message, bool isAutoRead);

    ChatParts &m_parts;
    PerChatCalls m_deliveredAcks;
    PerChatCalls m_readMarks;
};

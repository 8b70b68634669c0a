#pragma once

#include "models/message.h"
#include "providers/chat/sending/per_chat_calls.h"
#include "recent_ids.h"

#include <QSet>

struct ChatCleared;
struct ChatParts;

// What follows for the chats when something has happened to messages: new ones, edits, deletions, clears, and who has read
// what. The socket and the service's log may each tell it first, or alone.
class MessageEvents
{
public:
    explicit MessageEvents(ChatParts &parts);

    void forget() { m_deliveredAcks.forget(); m_readMarks.forget(); }

    void handleNewMessage(const Message &message, const QSet<qint64> &autoReadByUserIds = {});
    void handleStatusChanged(qint64 messageId, MessageStatus status);
    void handleMessageEdited(qint64 chatId, qint64 messageId, const QJsonObject &edited);       // by the socket: perhaps a part of it
    void handleMessageEdited(const Message &stored);                                            // by the log: all of it
    void handleMessageDeleted(std::optional<qint64> chatId, qint64 messageId, bool isForAll);       // none: nobody tells it
    void onV2ChatClearedApplied(const ChatCleared &change);
    void noteToldToMembers(const Message &message);                 // by the chat's own channel: the user was in it before
    void onNoticeLogged(const Message &notice);
    void handleMessagesRead(qint64 chatId, qint64 readerId, const QList<qint64> &messageIds);
    void handleChatReadOnOtherDevice(qint64 chatId, std::optional<qint64> upTo);    // none = all
    void handleReactionsSeenOnOtherDevice(qint64 chatId, const QList<qint64> &messageIds);

private:
    bool isOwn(const Message &message) const;
    bool replaceOwnTemporary(const Message &echo);
    Message withKnownReply(const Message &message) const;
    void noteForeignMessage(const Message &message, bool isAutoRead);
    void countForeignMessage(const Message &message, bool isAutoRead);
    void forgetDeleted(qint64 chatId, qint64 messageId);
    QCoro::Task<> forgetStored(qint64 messageId);

    ChatParts &m_parts;
    PerChatCalls m_deliveredAcks;
    PerChatCalls m_readMarks;
    RecentIds m_toldToMembers;                                      // notices
};

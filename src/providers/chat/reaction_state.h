#pragma once

#include "models/read_receipt.h"
#include "services/sync/event_batch.h"
#include "services/transport/web_socket_service.h"

struct ChatRooms;

// Reactions to messages, and those to own messages that the user has not seen.
class ReactionState
{
public:
    explicit ReactionState(ChatRooms &rooms);

    QCoro::Task<bool> toggleReaction(qint64 messageId, QString emoji, QString myAvatar, QString myName);
    void handleReactionChanged(const SocketEvent &event);
    void onV2ReactionApplied(const ReactionApplied &change);

    QList<qint64> getUnseenReactionIds(qint64 chatId) const;        // newest first
    void addUnseenReaction(qint64 chatId, qint64 messageId);
    void consumeUnseenReaction(qint64 chatId, qint64 messageId);
    void forgetUnseen(qint64 chatId, const QList<qint64> &messageIds = {});     // none = all of the chat

    QCoro::Task<ReadReceiptInfo> getMessageReads(qint64 chatId, qint64 messageId);
};

#pragma once

#include "message_store.h"

// What is done with messages that exist: retry, edit, delete, forward; and the pass after every reconnection.
class MessageActions
{
public:
    explicit MessageActions(ChatRooms &rooms);

    QCoro::Task<> retryMessage(qint64 chatId, qint64 messageId);
    QCoro::Task<bool> editMessage(qint64 chatId, qint64 messageId, QString text, std::optional<QJsonArray> customEmoji);
    QCoro::Task<bool> deleteMessage(qint64 chatId, qint64 messageId, bool forAll);
    QCoro::Task<> forwardMessages(QList<qint64> messageIds, QList<qint64> chatIds);    // throws
    bool handleRemovedFromGroupError(qint64 chatId, std::exception_ptr error);

    void onConnectionRestored();
    QCoro::Task<> coldStartResumeSends();

    void reset();

private:
    ChatRooms &m_rooms;
};

#pragma once

#include "message_store.h"

// Fills the message lists from the database and the service, and keeps them equal to the service's.
class MessageLoader
{
public:
    explicit MessageLoader(ChatRooms &rooms);

    QCoro::Task<> loadMessages(qint64 chatId);                      // never fails
    QCoro::Task<bool> refreshMessages(qint64 chatId);               // true: something new; never fails
    QCoro::Task<bool> loadOlderMessages(qint64 chatId, std::optional<qint64> explicitOldestId = {});
    QCoro::Task<> warmUpChatsInBackground();
    void warmChatPixels(qint64 chatId, int maxPhotos = 8);

    static Message mergeServerCopy(const Message &local, const Message &server);
    void noteConfirmedId(qint64 messageId);                         // it replaced a temporary message just now
    bool isRecentlyConfirmed(qint64 messageId) const;

    void reset();
};

#pragma once

#include "message_store.h"

// Outgoing texts and stickers: shown at once, then carried by the outbox or directly.
class TextSender
{
public:
    explicit TextSender(ChatRooms &rooms);

    struct Options
    {
        std::optional<QJsonObject> meta;
        MessagePtr replyTo;
        std::optional<qint64> replyToId;
        QString stickerPath;
    };
    QCoro::Task<> sendMessage(qint64 chatId, QString text, Options options);

    QDateTime monotonicSendTime(qint64 chatId) const;               // after everything the chat shows
    bool isOutboxOpen() const;                                      // the six queued writes may take the outbox
    QCoro::Task<> driveV1Send(qint64 chatId, qint64 tempId);
    QCoro::Task<> kickV1SendsNow();
    void withdraw(qint64 tempId);                                   // its message was deleted before it was sent
    bool isV1TextTemp(const Message &message) const;
    bool isDriven(qint64 tempId) const;                             // in flight, or waiting for its next attempt
    bool hasActiveSends() const;
    static bool isTransientSendError(std::exception_ptr error);

    void reset();

private:
    ChatRooms &m_rooms;
};

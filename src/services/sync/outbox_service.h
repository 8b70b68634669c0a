#pragma once

#include <QCoroTask>
#include <QDateTime>
#include <QJsonArray>
#include <QJsonObject>

#include <optional>

class V2Stack;
struct PlaceInLine;

// Puts the user's changes into the outbox. Each call answers the key of its operation. The outbox worker has to be
// woken by the caller.
class OutboxService
{
public:
    struct Message
    {
        QString text;
        QString clientOpId;                 // null = a new one
        std::optional<qint64> replyToId;
        QList<qint64> mentions;             // user ids
        QJsonObject meta;
    };

    explicit OutboxService(V2Stack &stack) : m_stack(stack) {}

    QCoro::Task<QString> enqueueSendMessage(qint64 chatId, Message message);
    // For a message that is stored already. False, and nothing is queued, while an earlier text of its chat is to be
    // sent outside of the outbox.
    QCoro::Task<bool> enqueueInTurn(qint64 chatId, PlaceInLine place, Message message);
    // Without `customEmoji` those of the message stay; an empty list removes them. An edit may have been made before its
    // message was sent.
    QCoro::Task<QString> enqueueEditMessage(qint64 chatId, std::optional<QJsonArray> customEmoji, qint64 messageId,
                                            QString text, QDateTime madeAt = {});
    QCoro::Task<QString> enqueueDeleteMessage(qint64 chatId, qint64 messageId, bool forAll = false);
    QCoro::Task<QString> enqueueReact(bool add, qint64 chatId, QString emoji, qint64 messageId);
    QCoro::Task<QString> enqueueMarkRead(qint64 chatId, qint64 upToMessageId);
    QCoro::Task<QString> enqueueClearChat(qint64 chatId, bool forAll, qint64 newestMessageId = 0);      // 0 = none is known

private:
    QCoro::Task<QString> enqueue(qint64 chatId, QString type, QJsonObject payload,
                                 std::optional<qint64> targetMessageId = {}, QString clientOpId = {}, QDateTime madeAt = {});

    V2Stack &m_stack;
};

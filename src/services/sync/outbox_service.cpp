#include "outbox_service.h"

#include "v2_stack.h"

using namespace Qt::Literals::StringLiterals;

QCoro::Task<QString> OutboxService::enqueue(qint64 chatId, QString type, QJsonObject payload,
                                            std::optional<qint64> targetMessageId, QString clientOpId, QDateTime madeAt)
{
    OutboxRepository &outbox = m_stack.outbox();
    if (clientOpId.isEmpty())
        clientOpId = OutboxRepository::newOpId();
    co_await outbox.enqueue(chatId, clientOpId, type, payload, targetMessageId, madeAt);
    co_return clientOpId;
}

static QJsonObject payloadOf(const OutboxService::Message &message)
{
    QJsonObject payload{{"text"_L1, message.text}};
    if (message.replyToId)
        payload["reply_to_id"_L1] = *message.replyToId;
    if (!message.mentions.isEmpty()) {
        QJsonArray mentions;
        for (const qint64 userId : message.mentions)
            mentions.append(userId);
        payload["mentions"_L1] = mentions;
    }
    if (!message.meta.isEmpty())
        payload["meta"_L1] = message.meta;
    return payload;
}

QCoro::Task<QString> OutboxService::enqueueSendMessage(qint64 chatId, Message message)
{
    return enqueue(chatId, u"send_message"_s, payloadOf(message), std::nullopt, message.clientOpId);
}

QCoro::Task<bool> OutboxService::enqueueInTurn(qint64 chatId, PlaceInLine place, Message message)
{
    return m_stack.outbox().enqueueInTurn(chatId, place, message.clientOpId, payloadOf(message));
}

QCoro::Task<QString> OutboxService::enqueueEditMessage(qint64 chatId, std::optional<QJsonArray> customEmoji,
                                                       qint64 messageId, QString text, QDateTime madeAt)
{
    QJsonObject payload{{"text"_L1, text}};
    if (customEmoji)
        payload["custom_emoji"_L1] = *customEmoji;
    return enqueue(chatId, u"edit_message"_s, payload, messageId, {}, madeAt);
}

QCoro::Task<QString> OutboxService::enqueueDeleteMessage(qint64 chatId, qint64 messageId, bool forAll)
{
    return enqueue(chatId, u"delete_message"_s, QJsonObject{{"for_all"_L1, forAll}}, messageId);
}

QCoro::Task<QString> OutboxService::enqueueReact(bool add, qint64 chatId, QString emoji, qint64 messageId)
{
    const QString action = add ? u"add"_s : u"remove"_s;
    return enqueue(chatId, u"react"_s, QJsonObject{{"emoji"_L1, emoji}, {"action"_L1, action}}, messageId);
}

QCoro::Task<QString> OutboxService::enqueueMarkRead(qint64 chatId, qint64 upToMessageId)
{
    return enqueue(chatId, u"mark_read"_s, QJsonObject{{"up_to_message_id"_L1, upToMessageId}});
}

QCoro::Task<QString> OutboxService::enqueueClearChat(qint64 chatId, bool forAll, qint64 newestMessageId)
{
    return enqueue(chatId, u"clear_chat"_s, QJsonObject{{"for_all"_L1, forAll}},
                   newestMessageId > 0 ? std::optional(newestMessageId) : std::nullopt);
}

#pragma once

#include "models/account_scope.h"
#include "models/chat.h"
#include "services/transport/http_message.h"
#include "utils/turns.h"
#include "utils/worker.h"

#include <QCoroTask>
#include <QMap>

class ApiService;
class WebSocketService;

// The REST calls of chats and messages. Unless a call says otherwise it throws what ApiService throws, and JsonError for
// an answer that is not what it should be.
class ChatService
{
public:
    ChatService(ApiService &api, const WebSocketService &socket) : m_api(api), m_socket(socket) {}

    // Chats
    QCoro::Task<QList<Chat>> getChats();
    // The pinned chats, top first, as the last answer of getChats() told; absent when it told nothing.
    std::optional<QList<qint64>> serverPinnedChatIds() const { return m_serverPinnedChatIds; }
    QCoro::Task<QList<Chat>> getChatsOf(AccountScope account);      // which need not be the active one
    QCoro::Task<Chat> getChatInfo(qint64 chatId);
    QCoro::Task<Chat> createChat(qint64 userId);
    QCoro::Task<> deleteChat(qint64 chatId, bool forAll = false);
    QCoro::Task<> clearChat(qint64 chatId, bool forAll);
    QCoro::Task<QJsonObject> toggleMute(qint64 chatId);
    QCoro::Task<> setPinnedChats(QList<qint64> chatIds);
    QCoro::Task<QJsonObject> resolveByZid(QString zid);             // whom or what a public handle belongs to
    QCoro::Task<QJsonObject> resolveGroupByZid(QString zid);

    // Shared media
    QCoro::Task<QList<Message>> getChatAttachments(qint64 chatId, QString kind, int limit,
                                                   std::optional<qint64> beforeId = {});
    QCoro::Task<QMap<QString, qint64>> getChatAttachmentCounts(qint64 chatId);

    // Messages
    struct NewMessage
    {
        QString text;
        QString idempotencyKey;                                     // null = none
        std::optional<QJsonObject> meta;
        std::optional<qint64> replyToId;
        QString stickerPath;                                        // null unless it is a sticker
    };
    QCoro::Task<QList<Message>> getMessages(qint64 chatId, int limit, std::optional<qint64> beforeId = {});
    QCoro::Task<std::optional<Message>> fetchSingleMessage(qint64 chatId, qint64 messageId);    // never fails
    QCoro::Task<Message> sendMessage(qint64 chatId, NewMessage message);
    QCoro::Task<Message> editMessage(qint64 chatId, qint64 messageId, QString text,
                                     std::optional<QJsonArray> customEmoji = {});
    QCoro::Task<bool> deleteMessage(qint64 messageId, bool forAll);
    QCoro::Task<std::optional<QJsonObject>> toggleReaction(qint64 messageId, QString emoji);
    QCoro::Task<> reportMessage(qint64 messageId, QString reason);
    QCoro::Task<QJsonObject> getMessageReads(qint64 chatId, qint64 messageId);

    // Read marks and signals
    QCoro::Task<> markRead(qint64 chatId);
    QCoro::Task<> markDelivered(qint64 chatId);
    QCoro::Task<> sendTyping(qint64 chatId);
    QCoro::Task<> markReactionsSeen(qint64 chatId, qint64 messageId);   // this and the next two never fail
    QCoro::Task<> focus(qint64 chatId, QString socketId = {});
    QCoro::Task<> unfocus(QString socketId = {});

private:
    QJsonObject socketBody() const;

    ApiService &m_api;
    const WebSocketService &m_socket;
    std::optional<QList<qint64>> m_serverPinnedChatIds;
    Worker m_reader;                                                // of lists, which may be long
    Turns m_life;
};

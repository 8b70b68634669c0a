#include "chat_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"
#include "services/transport/web_socket_service.h"
#include "utils/debug_log_service.h"

#include <QDebug>

using namespace std::chrono_literals;

namespace {

QString chatPath(qint64 chatId, const QString &rest = {})
{
    return QStringLiteral("/chats/%1").arg(chatId) + rest;
}

QString messagePath(qint64 messageId, const QString &rest = {})
{
    return QStringLiteral("/messages/%1").arg(messageId) + rest;
}

QString pageQuery(int limit, std::optional<qint64> beforeId)
{
    const QString query = QStringLiteral("limit=%1").arg(limit);
    return beforeId ? query + QStringLiteral("&before_id=%1").arg(*beforeId) : query;
}

// Handles come from links too: as one segment they can't lead the call elsewhere.
QString pathSegment(const QString &text)
{
    if (text == QLatin1String(".") || text == QLatin1String(".."))          // these do, however they are written
        throw ApiException("no such handle", 404);
    return QString::fromLatin1(QUrl::toPercentEncoding(text));
}

QJsonObject socketBodyOf(const QString &socketId)
{
    return socketId.isNull() ? QJsonObject() : QJsonObject{{"socket_id", socketId}};
}

QString keysOf(const QJsonObject &object)
{
    return object.keys().join(u',');
}

std::optional<QList<qint64>> pinOrderIn(const QJsonArray &chats)
{
    bool isTold = false;
    QList<std::pair<qint64, qint64>> pins;
    for (const QJsonValue &value : chats) {
        const QJsonValue order = value["pin_order"];
        isTold |= !order.isUndefined();
        const auto id = json::strictInt(value["id"]);
        if (order.isDouble() && id)
            pins.append({qint64(order.toDouble()), *id});
    }
    if (!isTold)
        return std::nullopt;
    std::stable_sort(pins.begin(), pins.end(), [](const auto &a, const auto &b) { return a.first < b.first; });
    QList<qint64> ids;
    for (const auto &[order, id] : pins)
        ids.append(id);
    return ids;
}

QJsonValue firstMember(const QJsonValue &chat)
{
    return chat["members"].toArray().at(0);
}

void logChats(const QList<Chat> &chats, const QJsonArray &answer)
{
    const auto hasStatus = [](const User &member) { return member.emojiStatus.has_value(); };
    qsizetype statuses = 0;
    for (const Chat &chat : chats)
        statuses += std::count_if(chat.members.begin(), chat.members.end(), hasStatus);
    const auto first = std::find_if(answer.begin(), answer.end(),
                                    [](const QJsonValue &chat) { return firstMember(chat).isObject(); });
    const QString keys = first == answer.end() ? QStringLiteral("-") : keysOf(firstMember(*first).toObject());
    DebugLogService::general(QStringLiteral("chats: %1, members with emoji_status: %2; member keys: %3")
                                 .arg(chats.size()).arg(statuses).arg(keys));
}

} // namespace

QJsonObject ChatService::socketBody() const
{
    return socketBodyOf(m_socket.socketId());
}

// Chats

QCoro::Task<QList<Chat>> ChatService::getChats()
{
    const Turn life = m_life.current();
    const QJsonArray answer = co_await requiredListOf(m_api.get("/chats"));
    auto reading = m_reader.run([answer] { return json::records<Chat>(answer); });
    const QList<Chat> chats = co_await reading;
    if (life.isCurrent())                                   // with their chats: another answer may have come meanwhile
        m_serverPinnedChatIds = pinOrderIn(answer);
    logChats(chats, answer);
    co_return chats;
}

QCoro::Task<QList<Chat>> ChatService::getChatsOf(AccountScope account)
{
    const Turn life = m_life.current();
    const QJsonValue answer = co_await m_api.getForAccount(account, "/chats");
    if (!life.isCurrent())
        throw AccountSwitchedException();
    const QJsonValue list = answer.isArray() ? answer : answer["data"].isArray() ? answer["data"] : answer["chats"];
    auto reading = m_reader.run([list] { return json::records<Chat>(list); });
    co_return co_await reading;
}

QCoro::Task<Chat> ChatService::getChatInfo(qint64 chatId)
{
    const QJsonObject answer = co_await requiredObjectOf(m_api.get(chatPath(chatId)));
    auto reading = m_reader.run([answer] { return Chat::fromJson(answer); });          // a group may have thousands of members
    co_return co_await reading;
}

QCoro::Task<Chat> ChatService::createChat(qint64 userId)
{
    return recordOf<Chat>(m_api.post("/chats", QJsonObject{{"user_id", userId}}));
}

QCoro::Task<> ChatService::deleteChat(qint64 chatId, bool forAll)
{
    return doneWith(m_api.remove(chatPath(chatId, forAll ? "?for_all=1" : "")));
}

QCoro::Task<> ChatService::clearChat(qint64 chatId, bool forAll)
{
    return doneWith(m_api.postFromDevice(chatPath(chatId, forAll ? "/clear?for_all=1" : "/clear?for_all=0")));
}

QCoro::Task<QJsonObject> ChatService::toggleMute(qint64 chatId)
{
    return objectOf(m_api.post(chatPath(chatId, "/mute")));
}

QCoro::Task<> ChatService::setPinnedChats(QList<qint64> chatIds)
{
    return doneWith(m_api.put("/chats/pinned", QJsonObject{{"chat_ids", json::array(chatIds)}}));
}

QCoro::Task<QJsonObject> ChatService::resolveByZid(QString zid)
{
    return requiredObjectOf(m_api.get("/resolve/" + pathSegment(zid)));
}

QCoro::Task<QJsonObject> ChatService::resolveGroupByZid(QString zid)
{
    return requiredObjectOf(m_api.get("/groups/resolve/" + pathSegment(zid)));
}

// Shared media

QCoro::Task<QList<Message>> ChatService::getChatAttachments(qint64 chatId, QString kind, int limit,
                                                            std::optional<qint64> beforeId)
{
    const QString query = "/attachments?kind=" + pathSegment(kind) + u'&' + pageQuery(limit, beforeId);
    const QJsonValue answer = co_await m_api.get(chatPath(chatId, query));
    const QJsonArray page = json::listIn(answer, {"data"}).value_or(QJsonArray());
    auto reading = m_reader.run([page] { return json::records<Message>(page); });
    co_return co_await reading;
}

QCoro::Task<QMap<QString, qint64>> ChatService::getChatAttachmentCounts(qint64 chatId)
{
    const QJsonValue answer = co_await m_api.get(chatPath(chatId, "/attachments/counts"));
    const QJsonObject told = json::unwrapped(answer, {"counts", "data"}).toObject();
    QMap<QString, qint64> counts;
    for (auto kind = told.begin(); kind != told.end(); ++kind) {
        const QJsonValue value = *kind;
        if (const auto count = value.isDouble() ? json::strictInt(value) : json::looseInt(value))
            counts.insert(kind.key(), *count);
    }
    co_return counts;
}

// Messages

QCoro::Task<QList<Message>> ChatService::getMessages(qint64 chatId, int limit, std::optional<qint64> beforeId)
{
    if (beforeId && *beforeId <= 1)         // ids begin there; those of unsent messages are negative
        co_return QList<Message>();
    const QList<Message> page = co_await recordsOf<Message>(m_api.get(chatPath(chatId, "/messages?") + pageQuery(limit, beforeId)));
    const auto isAsked = [&](const Message &message) { return message.chatId == chatId && (!beforeId || message.id < *beforeId); };
    if (!std::all_of(page.begin(), page.end(), isAsked))         // what a page lacks counts as deleted
        throw TransportException(TransportException::BadAnswer, QStringLiteral("These are not the messages that were asked for"));
    co_return page;
}

QCoro::Task<std::optional<Message>> ChatService::fetchSingleMessage(qint64 chatId, qint64 messageId)
{
    if (messageId < 0)                      // it isn't sent yet
        co_return std::nullopt;
    try {
        const QList<Message> page = co_await getMessages(chatId, 1, messageId + 1);
        if (!page.isEmpty() && page.first().id == messageId)
            co_return page.first();
    } catch (const std::exception &failure) {
        DebugLogService::api(QStringLiteral("message %1 not fetched: ").arg(messageId) + failure.what());
    }
    co_return std::nullopt;
}

QCoro::Task<Message> ChatService::sendMessage(qint64 chatId, NewMessage message)
{
    QJsonObject body{{"text", message.text}};
    json::put(body, QLatin1String("reply_to_id"), message.replyToId);
    json::put(body, QLatin1String("meta"), message.meta);
    if (!message.stickerPath.isNull()) {
        body.insert("sticker_path", message.stickerPath);
        body.insert("type", "sticker");
    }
    Headers headers;
    if (!message.idempotencyKey.isNull())
        headers.append({"Idempotency-Key", message.idempotencyKey.toUtf8()});
    // The console learns which keys the meta holds, never what was written.
    if (message.meta)
        qInfo("[ChatService] sendMessage chatId=%lld meta=%s", chatId, qUtf8Printable(keysOf(*message.meta)));

    const QJsonObject answer = co_await requiredObjectOf(
        m_api.postFromDevice(chatPath(chatId, "/messages"), body, headers, 15s));
    if (const QJsonValue meta = answer.value("meta"); !meta.isUndefined() && !meta.isNull())
        qInfo().noquote() << "[ChatService] sendMessage RESPONSE meta=" + keysOf(meta.toObject());
    else
        qInfo("[ChatService] sendMessage RESPONSE meta=null (was sent: %s)", message.meta ? "true" : "false");
    co_return Message::fromJson(answer);
}

QCoro::Task<Message> ChatService::editMessage(qint64 chatId, qint64 messageId, QString text,
                                              std::optional<QJsonArray> customEmoji)
{
    QJsonObject body{{"text", text}};
    json::put(body, QLatin1String("custom_emoji"), customEmoji);
    return recordOf<Message>(m_api.put(chatPath(chatId) + messagePath(messageId), body));
}

QCoro::Task<bool> ChatService::deleteMessage(qint64 messageId, bool forAll)
{
    QJsonValue answer;
    try {
        answer = co_await m_api.remove(messagePath(messageId, forAll ? "?for_all=1" : "?for_all=0"));
    } catch (const ApiException &refusal) {
        if (refusal.status != 404)              // else it is gone already
            throw;
    }
    co_return !answer.isObject() || json::isTrue(answer["deleted"]) || json::isTrue(answer["success"]);
}

QCoro::Task<std::optional<QJsonObject>> ChatService::toggleReaction(qint64 messageId, QString emoji)
{
    const QJsonObject body{{"emoji", emoji}};
    const QJsonValue answer = co_await m_api.post(messagePath(messageId, "/react"), body);
    co_return json::object(answer);
}

QCoro::Task<> ChatService::reportMessage(qint64 messageId, QString reason)
{
    return doneWith(m_api.post(messagePath(messageId, "/report"), QJsonObject{{"reason", reason}}));
}

QCoro::Task<QJsonObject> ChatService::getMessageReads(qint64 chatId, qint64 messageId)
{
    return requiredObjectOf(m_api.get(chatPath(chatId) + messagePath(messageId, "/reads")));
}

// Read marks and signals

QCoro::Task<> ChatService::markRead(qint64 chatId)
{
    return doneWith(m_api.post(chatPath(chatId, "/read"), socketBody()));
}

QCoro::Task<> ChatService::markDelivered(qint64 chatId)
{
    return doneWith(m_api.post(chatPath(chatId, "/delivered"), socketBody()));
}

QCoro::Task<> ChatService::sendTyping(qint64 chatId)
{
    return doneWith(m_api.post(chatPath(chatId, "/typing")));
}

QCoro::Task<> ChatService::markReactionsSeen(qint64 chatId, qint64 messageId)
{
    const QJsonObject body{{"message_id", messageId}};
    return doneWithAttempt(m_api.postFromDevice(chatPath(chatId, "/reactions/seen"), body), "reactions seen");
}

QCoro::Task<> ChatService::focus(qint64 chatId, QString socketId)
{
    return doneWithAttempt(m_api.postFromDevice(chatPath(chatId, "/focus"), socketBodyOf(socketId)), "focus");
}

QCoro::Task<> ChatService::unfocus(QString socketId)
{
    return doneWithAttempt(m_api.postFromDevice("/chats/unfocus", socketBodyOf(socketId)), "unfocus");
}

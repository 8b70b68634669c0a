#include "socket_event.h"

#include "utils/json.h"

namespace {

QJsonValue parsed(const QString &text)
{
    // Within brackets, so that plain values are read too.
    const auto list = QJsonDocument::fromJson('[' + text.toUtf8() + ']');
    if (!list.isArray() || list.array().size() > 1)
        throw JsonError("the data is no JSON");
    return list.array().first();
}

// These may carry their data one text deeper.
bool mayBeWrapped(const QString &name)
{
    return name == u"message.read" || name == u"message.reaction" || name == u"chat.read"
        || name == u"chat.reaction.seen" || name.startsWith(u"game");
}

bool wantsChatId(const QString &name)
{
    return name.startsWith(u"location.") || name.startsWith(u"game");
}

} // namespace

std::optional<qint64> SocketEvent::channelChatId() const
{
    static const QRegularExpression pattern("chat\\.(\\d+)$");
    bool isNumber = false;
    const qint64 id = pattern.match(channel).captured(1).toLongLong(&isNumber);
    return isNumber ? std::optional(id) : std::nullopt;
}

std::optional<SocketFrame> SocketFrame::read(const QString &text)
{
    const QJsonObject json = json::parseObject(text.toUtf8());
    QString name = json["event"].toString();
    if (name.startsWith('.'))
        name.remove(0, 1);
    if (name.isEmpty())
        return {};
    return SocketFrame{name, json::text(json["channel"]), json["data"]};
}

SocketEvent SocketFrame::decoded() const
{
    QJsonValue value = data.isString() ? parsed(data.toString()) : data;
    const QJsonObject outer = value.toObject();
    if (mayBeWrapped(name) && outer.size() == 1 && outer["data"].isString())
        value = parsed(outer["data"].toString());
    if (name.startsWith(u"game") && !value.isObject())
        throw JsonError("the data is no object");

    SocketEvent event{name, channel, value.toObject()};
    const auto chatId = event.channelChatId();
    if (chatId && wantsChatId(name) && event.data["chat_id"].isNull())
        event.data["chat_id"] = *chatId;
    return event;
}

#include "socket_event.h"

#include "utils/json.h"

namespace {

std::optional<QJsonValue> parsed(const QString &text)
{
    // Within brackets, so that plain values are read too.
    const auto list = QJsonDocument::fromJson('[' + text.toUtf8() + ']');
    return list.isArray() && list.array().size() < 2 ? std::optional(list.array().first()) : std::nullopt;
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
    const QJsonValue data = json["data"];
    const auto value = data.isString() ? parsed(data.toString()) : data;
    return SocketFrame{name, json::text(json["channel"]), value.value_or(data), value.has_value()};
}

SocketEvent SocketFrame::decoded() const
{
    auto value = isReadable ? std::optional(data) : std::nullopt;
    const QJsonObject outer = data.toObject();
    if (mayBeWrapped(name) && outer.size() == 1 && outer["data"].isString())
        value = parsed(outer["data"].toString());
    if (!value)
        throw JsonError("the data is no JSON");
    if (name.startsWith(u"game") && !value->isObject())
        throw JsonError("the data is no object");

    SocketEvent event{name, channel, value->toObject()};
    const auto chatId = event.channelChatId();
    if (chatId && wantsChatId(name) && event.data["chat_id"].isNull())
        event.data["chat_id"] = *chatId;
    return event;
}

#include "location_events.h"

#include "live_location_provider.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/chat/messages/message_store.h"
#include "utils/debug_log_service.h"

using namespace Qt::StringLiterals;

namespace {

template<typename T, typename Told>
void take(std::optional<T> &value, const std::optional<Told> &told)
{
    if (told)
        value = T(*told);
}

void noteSharer(ChatList &list, qint64 chatId, qint64 userId, bool isSharing)
{
    list.patchChat(chatId, [=](Chat chat) {
        if (!isSharing)
            chat.liveLocations.removeAll(userId);
        else if (!chat.liveLocations.contains(userId))
            chat.liveLocations.append(userId);
        return chat;
    });
}

} // namespace

Attachment patchedLocation(Attachment location, const QString &kind, const QJsonObject &payload)
{
    if (!location.isLocation())
        return location;
    if (kind == "stopped"_L1) {
        location.active = false;
    } else if (kind == "destination"_L1 || kind == "checkpoint"_L1) {
        const QJsonValue told = payload[kind];
        if (told.isObject() || told.isNull() || told.isUndefined())
            (kind == "destination"_L1 ? location.destination : location.checkpoint) = json::object(told);
    } else {
        take(location.latitude, json::strictNumber(payload["lat"_L1]));
        take(location.longitude, json::strictNumber(payload["lng"_L1]));
        take(location.accuracy, wholeNumberAt(payload, "accuracy_m"_L1));
        take(location.heading, json::strictNumber(payload["heading"_L1]));
        take(location.updatedAt, json::time(payload["updated_at"_L1]));
        take(location.expiresAt, json::time(payload["expires_at"_L1]));
        if (kind == "started"_L1 && !json::has(payload, "expires_at"))
            location.expiresAt.reset();
        location.active = true;
    }
    return location;
}

void handleLocationEvent(LiveLocationProvider &live, ChatProvider &chats, const QString &kind, const QJsonObject &payload)
{
    try {
        live.onEvent(kind, payload);
    } catch (const JsonError &error) {
        DebugLogService::general(u"live-location event dropped: %1"_s.arg(QString::fromUtf8(error.what())));
        return;
    }
    const auto chatId = wholeNumberAt(payload, "chat_id"_L1), messageId = wholeNumberAt(payload, "message_id"_L1);
    if (!chatId || !messageId)
        return;
    chats.messages().updateMessageInBothCaches(*chatId, *messageId, [kind, payload](Message message) {
        for (Attachment &file : message.attachments)
            file = patchedLocation(file, kind, payload);
        return message;
    });
    if (const auto userId = wholeNumberAt(payload, "user_id"_L1); userId && (kind == "started"_L1 || kind == "stopped"_L1))
        noteSharer(chats.list(), *chatId, *userId, kind == "started"_L1);
    chats.notify();
}

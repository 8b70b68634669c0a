#include "forwarded_from.h"

#include "utils/dead_media_urls.h"
#include "utils/json.h"
#include "utils/shown_name.h"

using namespace Qt::Literals::StringLiterals;

ForwardedFrom ForwardedFrom::fromJson(const QJsonObject &json)
{
    ForwardedFrom origin;
    origin.userId = json::looseInt(json["user_id"_L1]).value_or(0);
    origin.userName = shownName(json::text(json["user_name"_L1]));
    origin.userAvatar = json::filledText(json["user_avatar"_L1]);
    origin.messageId = json::looseInt(json["message_id"_L1]);
    origin.chatId = json::looseInt(json["chat_id"_L1]);
    origin.chatName = shownName(json::text(json["chat_name"_L1]));
    origin.chatAvatar = json::filledText(json["chat_avatar"_L1]);
    origin.chatType = json::text(json["chat_type"_L1]);
    origin.isPrivateGroup = json::isTrue(json["is_private_group"_L1]);
    origin.isSearchable = json::isTrue(json["is_searchable"_L1], true);
    return origin;
}

QJsonObject ForwardedFrom::toJson() const
{
    QJsonObject json{
        {"user_id"_L1, userId},
        {"user_name"_L1, userName},
        {"is_private_group"_L1, isPrivateGroup},
        {"is_searchable"_L1, isSearchable},
    };
    json::put(json, "user_avatar"_L1, userAvatar);
    json::put(json, "message_id"_L1, messageId);
    json::put(json, "chat_id"_L1, chatId);
    json::put(json, "chat_name"_L1, chatName);
    json::put(json, "chat_avatar"_L1, chatAvatar);
    json::put(json, "chat_type"_L1, chatType);
    return json;
}

QString ForwardedFrom::fullAvatarUrl() const
{
    return DeadMediaUrls::avatarUrl(userAvatar);
}

QString ForwardedFrom::fullChatAvatarUrl() const
{
    return DeadMediaUrls::avatarUrl(chatAvatar);
}

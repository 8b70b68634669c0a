#include "news_channel.h"

#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

NewsChannel NewsChannel::fromJson(const QJsonObject &json)
{
    return {json::requiredStrictInt(json, "id"), json::text(json["name"_L1]), json::strictInt(json["chat_id"_L1])};
}

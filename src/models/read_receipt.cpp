#include "read_receipt.h"

#include "utils/json.h"
#include "utils/shown_name.h"

using namespace Qt::Literals::StringLiterals;

ReadReceipt ReadReceipt::fromJson(const QJsonObject &json)
{
    return {json::looseInt(json["user_id"_L1]).value_or(0), shownName(json::text(json["user_name"_L1])),
            json::filledText(json["user_avatar"_L1]), json::time(json["read_at"_L1])};
}

QJsonObject ReadReceipt::toJson() const
{
    QJsonObject json{{"user_id"_L1, userId}, {"user_name"_L1, userName}};
    json::put(json, "user_avatar"_L1, userAvatar);
    json::put(json, "read_at"_L1, readAt);
    return json;
}

ReadReceiptInfo ReadReceiptInfo::fromJson(const QJsonObject &json)
{
    return {json::records<ReadReceipt>(json["reads"_L1]), int(json::looseInt(json["total_members"_L1]).value_or(0)),
            int(json::looseInt(json["read_count"_L1]).value_or(0))};
}

QJsonObject ReadReceiptInfo::toJson() const
{
    return {{"reads"_L1, json::array(reads)}, {"total_members"_L1, totalMembers}, {"read_count"_L1, readCount}};
}

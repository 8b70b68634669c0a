#include "call.h"

#include "utils/json.h"

#include <QDebug>

using namespace Qt::Literals::StringLiterals;

Call Call::fromJson(const QJsonObject &json)
{
    Call call;
    call.id = json::requiredInt(json, "id");
    call.roomId = json::text(json["room_id"_L1]);
    call.type = json["type"_L1].toString(call.type);
    call.status = json["status"_L1].toString(call.status);
    call.caller = User::fromJson(json["caller"_L1].toObject());
    call.callee = User::fromJson(json["callee"_L1].toObject());
    qInfo().noquote() << u"📞 Call.fromJson: id=%1 type=%2 status=%3 room_id=%4"_s.arg(call.id).arg(
        call.type, call.status, call.roomId);
    return call;
}

QJsonObject Call::toJson() const
{
    return {
        {"id"_L1, id},
        {"room_id"_L1, roomId},
        {"type"_L1, type},
        {"status"_L1, status},
        {"caller"_L1, caller.toJson()},
        {"callee"_L1, callee.toJson()},
    };
}

#include "call_events.h"

#include "platform/push_port.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

std::optional<Call> callOfEvent(const QJsonObject &data)
{
    DebugLogService::call(u"Incoming call received"_s);
    try {
        const Call call = Call::fromJson(data["call"_L1].toObject());
        DebugLogService::call(u"call.incoming: id=%1 type=%2 caller=%3"_s.arg(QString::number(call.id), call.type, call.caller.name));
        return call;
    } catch (const JsonError &error) {
        qInfo("📞 WS call.incoming PARSE ERROR: %s", error.what());
        DebugLogService::error(u"WS call.incoming parse: "_s + QString::fromUtf8(error.what()));
        return std::nullopt;
    }
}

std::optional<CallStatusReport> statusOfEvent(const QJsonObject &data)
{
    const QJsonObject inner = data["call"_L1].toObject();
    const QJsonValue outerId = json::firstOf(data, {"call_id", "id"});
    const auto id = json::looseInt(outerId.isUndefined() ? inner["id"_L1] : outerId);
    const QString status = (json::has(data, "status") ? data : inner)["status"_L1].toVariant().toString();
    if (!id || status.isEmpty()) {
        DebugLogService::call(u"call.status: не распарсен, RAW="_s + QString::fromUtf8(json::compact(data)));
        return std::nullopt;
    }
    DebugLogService::call(u"call.status: id=%1 status=%2"_s.arg(*id).arg(status));
    return CallStatusReport{*id, status};
}

std::optional<Call> callOfPush(const PushMessage &push)
{
    const auto id = push.number(u"call_id"_s);
    if (!id)
        return std::nullopt;
    Call call{.id = *id, .roomId = push.data.value(u"room_id"_s), .type = push.data.value(u"call_type"_s, u"audio"_s)};
    call.caller.id = push.number(u"caller_id"_s).value_or(0);
    call.caller.name = push.data.value(u"caller_name"_s);
    if (const QString avatar = push.data.value(u"avatar_url"_s); !avatar.isEmpty())
        call.caller.avatar = avatar;
    return call;
}

#include "device_session.h"

#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

DeviceSession DeviceSession::fromJson(const QJsonObject &json)
{
    const auto text = [&](std::initializer_list<const char *> keys) { return json::firstOf(json, keys).toVariant().toString(); };
    DeviceSession session;
    session.id = json::requiredInt(json, "id");
    session.platform = text({"platform"});
    session.deviceName = text({"device_name"});
    session.osVersion = text({"os_version"});
    session.appVersion = text({"app_version"});
    session.location = text({"location", "city"});
    session.ip = text({"ip"});
    session.createdAt = json::time(json["created_at"_L1]);
    session.lastActiveAt = json::time(json::firstOf(json, {"last_active_at", "last_used_at"}));
    session.isCurrent = json::isTrue(json["current"_L1]) || json::isTrue(json["is_current"_L1]);
    return session;
}

#include "device_session.h"

#include "texts/interface_text.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

DeviceSession DeviceSession::fromJson(const QJsonObject &json)
{
    const auto text = [&](std::initializer_list<const char *> keys) { return json::firstOf(json, keys).toVariant().toString(); };
    DeviceSession session;
    session.id = json::requiredStrictInt(json, "id");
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

QString DeviceSession::title() const
{
    const QString name = deviceName.isEmpty() ? QrScanInfo::platformLabel(platform) : deviceName;
    if (name.isEmpty())
        return fixedText<"unknownDevice">();
    return osVersion.isEmpty() ? name : name + u" · "_s + osVersion;
}

QString DeviceSession::subtitle() const
{
    QStringList parts{appVersion.isEmpty() ? QString() : u"KOLTA "_s + appVersion, location, ip};
    parts.removeAll(QString());
    return parts.join(u" · "_s);
}

QString QrScanInfo::platformLabel(const QString &platform)
{
    static const QHash<QString, QString> labels{{u"web"_s, fixedText<"browserDevice">()}, {u"macos"_s, u"Mac"_s},
                                                {u"windows"_s, u"Windows"_s}, {u"linux"_s, u"Linux"_s},
                                                {u"ios"_s, u"iPhone"_s}, {u"android"_s, u"Android"_s}};
    return labels.value(platform, platform);
}

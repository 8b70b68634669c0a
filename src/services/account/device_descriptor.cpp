#include "device_descriptor.h"

#include "config/app_version.h"
#include "utils/debug_log_service.h"

#include <QSysInfo>

QCoro::Task<QJsonObject> DeviceDescriptor::describe()
{
    QJsonObject device{{"platform", "windows"}};
    const auto put = [&device](const char *key, const QString &value) {
        if (!value.isEmpty())
            device.insert(QLatin1String(key), value);
    };
    put("app_version", AppVersion::current().full());
    put("device_name", QSysInfo::machineHostName());
    put("os_version", QSysInfo::prettyProductName());
    try {
        const QString id = co_await m_identity.get();
        put("device_id", id);
    } catch (const SecureStoreError &error) {
        DebugLogService::error(QStringLiteral("device id: ") + error.what());
    }
    co_return QJsonObject(device);
}

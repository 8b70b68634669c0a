#include "call_settings_service.h"

#include "services/transport/api_service.h"
#include "services/transport/call_answers.h"

QCoro::Task<CallSettings> CallSettingsService::getSettings()
{
    return recordOf<CallSettings>(m_api.get(QStringLiteral("/call-settings")));
}

QCoro::Task<CallSettings> CallSettingsService::updateSettings(bool incomingCallsDisabled)
{
    const QJsonObject body{{"incoming_calls_disabled", incomingCallsDisabled}};
    return recordOf<CallSettings>(m_api.put(QStringLiteral("/call-settings"), body));
}

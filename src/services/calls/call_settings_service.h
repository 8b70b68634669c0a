#pragma once

#include "models/call_settings.h"

#include <QCoroTask>

class ApiService;

// Reads and writes what calls the user allows. Refusals are thrown like all other failures: they say nothing of what holds.
class CallSettingsService
{
public:
    explicit CallSettingsService(ApiService &api) : m_api(api) {}

    QCoro::Task<CallSettings> getSettings();
    QCoro::Task<CallSettings> updateSettings(bool incomingCallsDisabled);

private:
    ApiService &m_api;
};

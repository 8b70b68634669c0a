#include "calls.h"

#include "call_settings_provider.h"
#include "providers/session_providers.h"

Calls::Calls(SessionProviders &all) : settings(all.own<CallSettingsProvider>(all.api)) {}

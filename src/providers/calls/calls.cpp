#include "calls.h"

#include "call_provider.h"
#include "call_settings_provider.h"
#include "platform/machine.h"
#include "providers/session_providers.h"
#include "services/shell/notification_service.h"

Calls::Calls(SessionProviders &all, Machine &machine)
    : settings(all.own<CallSettingsProvider>(all.api)),
      current(all.own<CallProvider>(CallProvider::Ports{all.api, all.socket, *machine.rooms, all.cameras, *machine.sounds, all.audioFocus}))
{
    QObject::connect(&all.notifications, &NotificationService::callPushed, &current, &CallProvider::handleIncomingCallFromPush);
    QObject::connect(&all.notifications, &NotificationService::callStatusPushed, &current, &CallProvider::handleCallStatusFromPush);
}

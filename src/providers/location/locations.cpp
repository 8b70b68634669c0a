#include "locations.h"

#include "live_location_provider.h"
#include "location_events.h"
#include "platform/machine.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_provider.h"
#include "providers/session_providers.h"
#include "services/location/geo_search.h"
#include "services/location/location_service.h"
#include "services/transport/web_socket_service.h"

Locations::Locations(SessionProviders &all, Machine &machine)
    : opener(*machine.opener),
      service(all.own<LocationService>(all.api)),
      places(all.own<GeoSearch>()),
      live(all.own<LiveLocationProvider>(
          LiveLocationProvider::Ports{service, *machine.positions, all.chat.session(), all.preferences, all.accounts}))
{
    QObject::connect(&all.chat.notices(), &ChatNotices::locationTold, &live,
                     [this, &chats = all.chat](const QString &kind, const QJsonObject &payload) {
        handleLocationEvent(live, chats, kind, payload);
    });
    QObject::connect(&all.socket, &WebSocketService::resubscribed, &live, &LiveLocationProvider::catchUp);
}

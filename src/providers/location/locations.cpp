#include "locations.h"

#include "live_location_provider.h"
#include "location_events.h"
#include "platform/machine.h"
#include "providers/chat/chat_notices.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "services/location/geo_search.h"
#include "services/location/location_service.h"
#include "services/transport/web_socket_service.h"

namespace {

// A chat that isn't listed yet, as one that a notification has opened, hasn't been left.
void watchChatOfOwnShare(LiveLocationProvider &live, ChatProvider &chats)
{
    const auto look = [&live, &chats, listed = std::make_shared<qint64>()] {
        const qint64 chatId = live.ownBroadcast() ? live.ownBroadcast()->chatId : 0;
        if (chatId && chats.list().getChat(chatId))
            *listed = chatId;
        else if (chatId && std::exchange(*listed, 0) == chatId)
            live.leaveChat(chatId);
    };
    QObject::connect(&chats, &ChatProvider::changed, &live, look);
    QObject::connect(&live, &LiveLocationProvider::changed, &live, look);
    QObject::connect(&live, &LiveLocationProvider::seeded, &live, look);
}

} // namespace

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
    watchChatOfOwnShare(live, all.chat);
}

/*
 * Turns a message with a location into the look of its card. refresh() seeds the provider, has
 * LocationLook::of() make the texts and the map, adds the sender and signals only a difference. It
 * runs when the message, the width or the live state changes and at each tick of a timer. It needs
 * m_providers, so nothing is connected before componentComplete().
 */
#include "location_card.h"

#include "location_map.h"
#include "providers/chat/chat_provider.h"
#include "providers/chat/list/chat_list.h"
#include "providers/location/live_location_provider.h"
#include "providers/location/locations.h"
#include "providers/session_providers.h"
#include "widgets/engine/engine_object.h"

using namespace std::chrono_literals;

void LocationCard::componentComplete()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    connect(&m_providers->locations.live, &LiveLocationProvider::changed, this, &LocationCard::refresh);
    connect(this, &LocationCard::messageChanged, this, &LocationCard::refresh);
    connect(this, &LocationCard::widthChanged, this, &LocationCard::refresh);
    refresh();
}

const Attachment *LocationCard::file() const
{
    if (!m_message)
        return nullptr;
    const auto found = std::ranges::find_if(m_message->attachments, &Attachment::isLocation);
    return found == m_message->attachments.end() ? nullptr : &*found;
}

QString LocationCard::avatarUrl() const
{
    // The message's own user goes first; without a picture there, the sender is looked up among
    // the chat's members.
    const QString own = m_message->user ? m_message->user->fullAvatarUrl() : QString();
    const ChatPtr chat = m_providers->chat.list().getChat(m_message->chatId);
    if (!own.isEmpty() || !chat)
        return own;
    const auto member = std::ranges::find(chat->members, m_message->userId, &User::id);
    return member == chat->members.end() ? QString() : member->fullAvatarUrl();
}

void LocationCard::refresh()
{
    if (!file())
        return;
    LiveLocationProvider &live = m_providers->locations.live;
    // Seeding follows a change of message, not each refresh. The id is stored before the call, so
    // a refresh from inside seed() wouldn't seed again.
    if (std::exchange(m_seededId, m_message->id) != m_message->id)
        live.seed(*m_message);

    LocationLook look = LocationLook::of(*file(), live.of(m_message->id), m_width);
    look.avatarUrl = avatarUrl();
    look.senderName = m_message->user ? m_message->user->name : QString();
    // The width is compared with that of the last picture, so small steps add up: after 300, a
    // width of 339 keeps the picture and 340 gets a new one.
    if (look.mapKey == m_look.mapKey && std::abs(m_width - m_mapWidth) < 40)    // not for each pixel of a window that grows
        look.mapUrl = m_look.mapUrl;
    else
        m_mapWidth = m_width;
    // Ended shares tick too, since their subtitle tells the age of the last point.
    if (look.isLive && !m_ageing.isActive())
        m_ageing.startRepeating(20s, [this] { refresh(); });
    if (look == m_look)
        return;
    m_look = look;
    emit changed();
}

void LocationCard::openMap()
{
    if (!file())
        return;
    const auto held = m_providers->locations.live.of(m_message->id);
    LocationMap::open(*this, held ? *held : *LiveLocation::fromAttachment(*file(), m_message->chatId, m_message->id, m_message->userId));
}

/*
 * Tells QML whether a chat has a running location and opens the map at one. The first setChatId()
 * finds the provider and connects to it, so m_live is null until then. From there refresh() looks
 * again at each signal and when the next share ends.
 */
#include "live_in_chat.h"

#include "location_map.h"
#include "providers/location/live_location_provider.h"
#include "providers/location/locations.h"
#include "providers/session_providers.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

void LiveInChat::setChatId(qint64 chatId)
{
    if (!m_live) {
        SessionProviders &providers = *engineObject<SessionProviders>(qmlEngine(this));
        m_live = &providers.locations.live;
        connect(m_live, &LiveLocationProvider::changed, this, &LiveInChat::refresh);
        connect(m_live, &LiveLocationProvider::seeded, this, &LiveInChat::refresh);
        connect(&providers.socket, &WebSocketService::resubscribed, this, [this] {
            if (m_isAny)                                    // it may have ended unheard
                inBackground(m_live->loadChat(m_chatId));
        });
    }
    m_chatId = chatId;
    refresh();
}

void LiveInChat::refresh()
{
    const QList<LiveLocation> running = m_live->inChat(m_chatId);
    std::optional<QDateTime> firstEnd;
    for (const LiveLocation &location : running) {
        if (location.expiresAt && (!firstEnd || location.expiresAt < firstEnd))
            firstEnd = location.expiresAt;
    }
    // A share can run out without a signal, so the timer waits for the earliest end. The extra
    // millisecond makes it fire after that moment and not on it.
    if (firstEnd)
        m_nextEnd.start(milliseconds(Clock::current().now().msecsTo(*firstEnd) + 1), [this] { refresh(); });
    else
        m_nextEnd.stop();
    // The old flag equals the new emptiness only when it has flipped: true before and empty now,
    // or false before and running now.
    if (std::exchange(m_isAny, !running.isEmpty()) == running.isEmpty())
        emit changed();
}

void LiveInChat::openMap()
{
    if (const QList<LiveLocation> running = m_live->inChat(m_chatId); !running.isEmpty())
        LocationMap::open(*this, running.first());
}

/*
 * Keeps the place behind a handle up to date with what the session learns of it. setHandle() first
 * shows what is already known and then asks; a LinkedPlaces::changed for the same handle leads to
 * show() again. A restored connection and a change of membership make it ask anew.
 */
#include "short_link.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/links/linked_places.h"
#include "providers/chat/list/chat_list.h"
#include "providers/session_providers.h"
#include "services/transport/web_socket_service.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

void ShortLink::setHandle(const QString &handle)
{
    if (handle == m_handle)
        return;
    // Connected once, at the first handle. The slots read m_handle when they run, so a later
    // handle needs no new connections.
    if (!m_providers) {
        m_providers = engineObject<SessionProviders>(qmlEngine(this));
        connect(&m_providers->linkedPlaces, &LinkedPlaces::changed, this, [this](const QString &changed) {
            if (changed == m_handle)
                show();
        });
        connect(&m_providers->socket, &WebSocketService::connectionChanged, this, [this] {
            if (!isKnown() && m_providers->socket.isConnected())                // it may have been offline when it asked
                ask();
        });
        connect(&m_providers->chat, &ChatProvider::changed, this, [this] {
            const bool isInNow = isIn();
            // The exchange comes first, so m_wasIn is kept up even without a current user, when
            // nothing is asked.
            if (std::exchange(m_wasIn, isInNow) != isInNow && m_providers->chat.session().currentUserId)
                ask();                                                          // they have joined or left it since
        });
    }
    m_handle = handle;
    show();
    ask();
}

void ShortLink::ask()
{
    if (!m_handle.isEmpty() && !m_providers->linkedPlaces.isUnknown(m_handle))
        inBackground(m_providers->linkedPlaces.resolve(m_handle));
}

void ShortLink::show()
{
    const auto known = m_providers->linkedPlaces.known(m_handle);
    m_place = known ? LinkedPlace::of(m_handle, *known) : LinkedPlace();
    m_wasIn = isIn();
    emit changed();
}

bool ShortLink::isIn() const
{
    return !m_place.isPerson && m_providers->chat.list().getChat(m_place.id);
}

#include "short_link.h"

#include "providers/chat/links/linked_places.h"
#include "providers/session_providers.h"
#include "utils/background.h"
#include "widgets/engine/engine_object.h"

void ShortLink::setHandle(const QString &handle)
{
    if (handle == m_handle)
        return;
    if (!m_providers) {
        m_providers = engineObject<SessionProviders>(qmlEngine(this));
        connect(&m_providers->linkedPlaces, &LinkedPlaces::changed, this, [this](const QString &changed) {
            if (changed == m_handle)
                show();
        });
    }
    m_handle = handle;
    show();
    if (!m_providers->linkedPlaces.isUnknown(handle))
        inBackground(m_providers->linkedPlaces.resolve(handle));
}

void ShortLink::show()
{
    const auto known = m_providers->linkedPlaces.known(m_handle);
    m_place = known ? LinkedPlace::of(m_handle, *known) : LinkedPlace();
    emit changed();
}

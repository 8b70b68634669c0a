#include "portal_response.h"

#include <QDBusConnection>
#include <QUuid>

PortalResponse::PortalResponse() : m_token("kolta" + QUuid::createUuid().toString(QUuid::Id128))
{
    auto bus = QDBusConnection::sessionBus();
    const QString sender = bus.baseService().mid(1).replace('.', '_');
    bus.connect("org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop/request/" + sender + "/" + m_token,
                "org.freedesktop.portal.Request", "Response", this, SLOT(onResponse(uint, QVariantMap)));
}

void PortalResponse::onResponse(uint code, const QVariantMap &values)
{
    results.resolve(code == 0 ? std::optional(values) : std::nullopt);
}

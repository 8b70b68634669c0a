#include "portal_response.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QUuid>

PortalResponse::PortalResponse() : m_token("kolta" + QUuid::createUuid().toString(QUuid::Id128))
{
    auto bus = QDBusConnection::sessionBus();
    const QString sender = bus.baseService().mid(1).replace('.', '_');
    m_path = "/org/freedesktop/portal/desktop/request/" + sender + "/" + m_token;
    bus.connect("org.freedesktop.portal.Desktop", m_path,
                "org.freedesktop.portal.Request", "Response", this, SLOT(onResponse(uint, QVariantMap)));
}

void PortalResponse::cancel()
{
    const auto close = QDBusMessage::createMethodCall("org.freedesktop.portal.Desktop", m_path, "org.freedesktop.portal.Request", "Close");
    QDBusConnection::sessionBus().send(close);
    results.resolve(std::nullopt);                             // last: whoever waits may destroy this
}

void PortalResponse::onResponse(uint code, const QVariantMap &values)
{
    results.resolve(code == 0 ? std::optional(values) : std::nullopt);
}

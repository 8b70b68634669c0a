#include "portal_response.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusServiceWatcher>
#include <QUuid>

PortalResponse::PortalResponse() : m_token("kolta" + QUuid::createUuid().toString(QUuid::Id128))
{
    auto bus = QDBusConnection::sessionBus();
    const QString sender = bus.baseService().mid(1).replace('.', '_');
    m_path = "/org/freedesktop/portal/desktop/request/" + sender + "/" + m_token;
    bus.connect("org.freedesktop.portal.Desktop", m_path,
                "org.freedesktop.portal.Request", "Response", this, SLOT(onResponse(uint, QVariantMap)));
    const auto *portal = new QDBusServiceWatcher("org.freedesktop.portal.Desktop", bus, QDBusServiceWatcher::WatchForUnregistration, this);
    connect(portal, &QDBusServiceWatcher::serviceUnregistered, this, [this] { results.resolve(std::nullopt); });     // it won't answer any more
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

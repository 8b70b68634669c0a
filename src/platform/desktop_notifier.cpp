#include "desktop_notifier.h"

#include "texts/interface_text.h"

#include <QCoroDBusPendingCall>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusReply>
#include <QDBusServiceWatcher>
#include <QUrl>

namespace {

const QString service = "org.freedesktop.Notifications";
const QString path = "/org/freedesktop/Notifications";

QDBusPendingCall call(const QString &method, const QVariantList &arguments = {})
{
    auto message = QDBusMessage::createMethodCall(service, path, service, method);
    message.setArguments(arguments);
    return QDBusConnection::sessionBus().asyncCall(message);
}

QVariantMap hintsOf(const DesktopNotification &notification)
{
    constexpr uchar normal = 1, critical = 2;               // some desktops take all others away after seconds
    const bool isCall = notification.category == NotificationCategory::calls;
    QVariantMap hints{{"desktop-entry", "kolta"}, {"urgency", QVariant::fromValue(isCall ? critical : normal)}};
    if (isCall)
        hints["category"] = "call.incoming";
    else if (notification.category != NotificationCategory::updates)
        hints["category"] = "im.received";
    if (notification.hasSound)
        hints["sound-name"] = "message-new-instant";
    else
        hints["suppress-sound"] = true;
    if (!notification.picture.isEmpty())
        hints["image-path"] = QUrl::fromLocalFile(notification.picture).toString();
    return hints;
}

} // namespace

DesktopNotifier::DesktopNotifier()
{
    auto bus = QDBusConnection::sessionBus();
    bus.connect(service, path, service, "NotificationClosed", this, SLOT(onClosed(uint)));
    bus.connect(service, path, service, "ActionInvoked", this, SLOT(onAction(uint, QString)));
    bus.connect(service, path, service, "ActivationToken", this, SLOT(onActivationToken(uint, QString)));
    const auto *desktop = new QDBusServiceWatcher(service, bus, QDBusServiceWatcher::WatchForOwnerChange, this);
    connect(desktop, &QDBusServiceWatcher::serviceOwnerChanged, this, [this](const QString &, const QString &before) {
        if (before.isEmpty())
            return;
        m_onScreen.clear();                 // they went with it: the next one gives their numbers to other programs
        m_readsMarkup.reset();
    });
}

QCoro::Task<> DesktopNotifier::show(DesktopNotification notification)
{
    while (m_beingSent.contains(notification.id))
        co_await m_beingSent.value(notification.id);
    Deferred<> sent;
    m_beingSent.insert(notification.id, sent);
    QString failure;
    try {
        const uint replacedId = m_onScreen.value(notification.id).serverId;
        const uint serverId = co_await send(notification, replacedId);
        m_onScreen.insert(notification.id, OnScreen{serverId, notification.payload});
    } catch (const NotifierError &error) {
        failure = error.what();
    }
    m_beingSent.remove(notification.id);
    sent.resolve();
    if (!failure.isEmpty())
        throw NotifierError(failure);
}

QCoro::Task<uint> DesktopNotifier::send(DesktopNotification notification, uint replacedId)
{
    co_await askForMarkup();
    const QString body = m_readsMarkup.value_or(true) ? notification.body.toHtmlEscaped() : notification.body;
    const QStringList actions{"default", fixedText<"openProgram">()};       // a click; Xfce makes a button of it instead
    constexpr int usual = -1, untilTakenAway = 0;
    const QVariantList arguments{"KOLTA", replacedId, "kolta", notification.title, body, actions, hintsOf(notification),
                                 notification.category == NotificationCategory::calls ? untilTakenAway : usual};
    const QDBusPendingCall sending = call("Notify", arguments);
    const QDBusReply<uint> answer = co_await sending;
    if (!answer.isValid())
        throw NotifierError(answer.error().message());
    co_return answer.value();
}

QCoro::Task<> DesktopNotifier::askForMarkup()
{
    if (m_readsMarkup)
        co_return;
    const QDBusPendingCall asking = call("GetCapabilities");
    const QDBusReply<QStringList> abilities = co_await asking;
    if (abilities.isValid())            // else it may not have started yet
        m_readsMarkup = abilities.value().contains("body-markup");
}

QCoro::Task<> DesktopNotifier::cancel(qint64 id)
{
    while (m_beingSent.contains(id))
        co_await m_beingSent.value(id);
    const auto notification = m_onScreen.take(id);
    if (!notification.serverId)
        co_return;
    const QDBusPendingCall closing = call("CloseNotification", {notification.serverId});
    co_await closing;                  // one that is gone already is no failure
}

QList<ShownNotification> DesktopNotifier::shown() const
{
    QList<ShownNotification> all;
    for (auto notification = m_onScreen.begin(); notification != m_onScreen.end(); ++notification)
        all << ShownNotification{notification.key(), notification->payload};
    return all;
}

std::optional<qint64> DesktopNotifier::idOf(uint serverId) const
{
    for (auto notification = m_onScreen.begin(); notification != m_onScreen.end(); ++notification)
        if (notification->serverId == serverId)
            return notification.key();
    return std::nullopt;
}

void DesktopNotifier::onClosed(uint serverId)
{
    if (const auto id = idOf(serverId))
        m_onScreen.remove(*id);
}

void DesktopNotifier::onAction(uint serverId, const QString &action)
{
    const auto id = idOf(serverId);
    if (!id || action != "default")
        return;
    const QString payload = m_onScreen.value(*id).payload;
    cancel(*id);
    if (onClick)
        onClick(payload);
}

void DesktopNotifier::onActivationToken(uint serverId, const QString &token)
{
    if (idOf(serverId))
        qputenv("XDG_ACTIVATION_TOKEN", token.toUtf8());       // lets the window come to the front on Wayland
}

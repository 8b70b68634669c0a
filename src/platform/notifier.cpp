#include "notifier.h"

QCoro::Task<> Notifier::cancelAll()
{
    const auto all = shown();
    for (const auto &notification : all)
        co_await cancel(notification.id);
}

QCoro::Task<> ScriptedNotifier::show(DesktopNotification notification)
{
    co_await cancel(notification.id);
    if (failing)
        throw NotifierError("the desktop shows no notifications");
    onScreen << notification;
}

QCoro::Task<> ScriptedNotifier::cancel(qint64 id)
{
    onScreen.removeIf([id](const auto &shown) { return shown.id == id; });
    co_return;
}

QList<ShownNotification> ScriptedNotifier::shown() const
{
    QList<ShownNotification> all;
    for (const auto &notification : onScreen)
        all << ShownNotification{notification.id, notification.payload};
    return all;
}

void ScriptedNotifier::click(qint64 id)
{
    for (const auto &notification : QList(onScreen)) {
        if (notification.id != id)
            continue;
        cancel(id);
        if (onClick)
            onClick(notification.payload);
    }
}

#include "notification_service.h"

using namespace Qt::StringLiterals;

namespace {

constexpr qint64 idOfCall = std::numeric_limits<qint64>::min();     // one call rings at a time; no chat has such an id

} // namespace

// It rings for a minute at most: the picture may come later.
QCoro::Task<> NotificationService::showCall(DesktopNotification notification, qint64 chatId, QString avatar)
{
    const Turn call = m_calls.next();
    const auto account = m_ports.accounts.active();
    if ((account && account->notificationsOff) || !mayNotify(chatId, false))
        co_return;
    const bool isNameless = isHidden(chatId);
    notification.id = idOfCall;
    notification.category = NotificationCategory::calls;
    notification.hasSound = false;                          // the call has its own
    notification.payload = PushRecipient::callPayload;
    if (isNameless)
        notification.title = u"KOLTA"_s;
    co_await show(notification);
    if (isNameless || avatar.isEmpty() || !call.isCurrent())
        co_return;

    const QString picture = co_await pictureOf(avatar);
    if (!call.isCurrent() || picture.isEmpty() || isHidden(chatId))
        co_return;
    const QList<ShownNotification> shown = m_ports.notifier.shown();
    if (std::ranges::find(shown, idOfCall, &ShownNotification::id) == shown.end())
        co_return;                                          // the user has sent it away
    notification.picture = picture;
    co_await show(notification);
}

QCoro::Task<> NotificationService::cancelCall()
{
    m_calls.next();
    return m_ports.notifier.cancel(idOfCall);
}

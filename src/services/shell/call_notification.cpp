#include "notification_service.h"

#include "utils/background.h"
#include "utils/debug_log_service.h"

using namespace Qt::StringLiterals;

QCoro::Task<bool> NotificationService::showCall(DesktopNotification notification, std::optional<qint64> chatId, QString avatar)
{
    const Turn call = m_calls.next();
    const auto account = m_ports.accounts.active();
    const bool isOff = account && account->notificationsOff;
    if (const char *reason = isOff ? "notifications are off for the account" : whySilent(chatId, false)) {
        DebugLogService::push(u"no notification of a call: chat=%1, %2"_s.arg(chatId.value_or(0)).arg(QLatin1String(reason)));
        co_return false;
    }
    const bool isNameless = isHidden(chatId);
    notification.id = callNoticeId;
    notification.category = NotificationCategory::calls;
    notification.hasSound = false;                          // the call has its own
    notification.payload = PushRecipient::callPayload;
    if (isNameless)
        notification.title = u"KOLTA"_s;
    co_await show(notification);
    if (!call.isCurrent() || !isCallShown())
        co_return false;
    if (!isNameless && !avatar.isEmpty())
        inBackground(addCallPicture(notification, chatId, avatar));
    co_return true;
}

// It rings for a minute at most: the picture may come later.
QCoro::Task<> NotificationService::addCallPicture(DesktopNotification notification, std::optional<qint64> chatId, QString avatar)
{
    const Turn call = m_calls.current();
    const QString picture = co_await pictureOf(avatar);
    if (!call.isCurrent() || picture.isEmpty() || isHidden(chatId) || !isCallShown())
        co_return;
    notification.picture = picture;
    co_await show(notification);
}

bool NotificationService::isCallShown() const               // and the user hasn't sent it away
{
    const QList<ShownNotification> shown = m_ports.notifier.shown();
    return std::ranges::find(shown, callNoticeId, &ShownNotification::id) != shown.end();
}

QCoro::Task<> NotificationService::cancelCall()
{
    m_calls.next();
    return m_ports.notifier.cancel(callNoticeId);
}

#include "app_toast.h"

using namespace std::chrono_literals;

void AppToast::show(const QString &message, const ToastOptions &options)
{
    if (!m_isSeen && m_isError && !options.isError && m_toasts.lastKey())
        return;                                     // nobody would see it, and the error would be gone
    m_toasts.gone(m_toasts.lastKey());
    m_onAction = options.onAction;
    m_toasts.add({{QStringLiteral("message"), message},
                  {QStringLiteral("isError"), options.isError},
                  {QStringLiteral("action"), options.action},
                  {QStringLiteral("bottomInset"), options.bottomInset}});
    m_isError = options.isError;
    m_left = options.duration.value_or(options.action.isEmpty() ? 2200ms : 3500ms);
    m_hiding.stop();
    if (m_isSeen || !m_isError)
        run();
}

void AppToast::run()
{
    m_runsSince = Clock::current().elapsed();
    m_hiding.start(m_left, [this] { dismiss(); });
}

void AppToast::setSeen(bool isSeen)
{
    m_isWindowSeen = isSeen;
    followSight();
}

void AppToast::setCovered(bool isCovered)
{
    m_isCovered = isCovered;
    followSight();
}

void AppToast::followSight()
{
    const bool isSeen = m_isWindowSeen && !m_isCovered;
    if (std::exchange(m_isSeen, isSeen) == isSeen || !m_isError || !m_toasts.lastKey())
        return;
    if (isSeen)
        return run();
    m_hiding.stop();
    m_left -= Clock::current().elapsed() - m_runsSince;
}

void AppToast::show(const QString &message, const QJSValue &options)
{
    ToastOptions taken;
    taken.isError = options.property(QStringLiteral("isError")).toBool();
    if (const QJSValue action = options.property(QStringLiteral("action")); action.isString())
        taken.action = action.toString();
    if (const QJSValue onAction = options.property(QStringLiteral("onAction")); onAction.isCallable())
        taken.onAction = [onAction] { onAction.call(); };
    if (const QJSValue duration = options.property(QStringLiteral("duration")); duration.isNumber())
        taken.duration = milliseconds(duration.toInt());
    if (const QJSValue inset = options.property(QStringLiteral("bottomInset")); inset.isNumber())
        taken.bottomInset = inset.toNumber();
    show(message, taken);
}

void AppToast::reveal(const QString &message, bool isError)
{
    m_revealed.gone(m_revealed.lastKey());
    m_revealed.add({{QStringLiteral("message"), message}, {QStringLiteral("isError"), isError}});
}

void AppToast::tell(const QString &message, bool isError)
{
    const QVariantMap *shown = m_toasts.last();
    if (shown && !shown->value(QStringLiteral("action")).toString().isEmpty())
        reveal(message, isError);
    else
        show(message, {.isError = isError});
}

void AppToast::dismiss()
{
    m_hiding.stop();
    m_onAction = {};
    m_toasts.leave(m_toasts.lastKey());
}

void AppToast::act()
{
    const int pressed = m_toasts.lastKey();
    const auto onAction = std::exchange(m_onAction, {});
    if (onAction)
        onAction();
    if (m_toasts.lastKey() == pressed)              // the action may have brought a toast of its own
        dismiss();
}

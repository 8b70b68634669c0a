#include "app_toast.h"

using namespace std::chrono_literals;

void AppToast::show(const QString &message, const ToastOptions &options)
{
    m_toasts.gone(m_toasts.lastKey());
    m_onAction = options.onAction;
    m_toasts.add({{QStringLiteral("message"), message},
                  {QStringLiteral("isError"), options.isError},
                  {QStringLiteral("action"), options.action},
                  {QStringLiteral("bottomInset"), options.bottomInset}});
    m_hiding.start(options.duration.value_or(options.action.isEmpty() ? 2200ms : 3500ms), [this] { dismiss(); });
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

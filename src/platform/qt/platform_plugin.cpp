#include "platform_plugin.h"

#include <private/qguiapplication_p.h>
#include <qpa/qplatforminputcontext.h>
#include <qpa/qplatformintegration.h>
#include <qpa/qplatformnativeinterface.h>
#include <qpa/qplatformwindow_p.h>

#if QT_VERSION < QT_VERSION_CHECK(6, 8, 0)
#elif __has_include(<private/qdesktopunixservices_p.h>)             // after 6.8
#include <private/qdesktopunixservices_p.h>
using DesktopServices = QDesktopUnixServices;
#else
#include <private/qgenericunixservices_p.h>
using DesktopServices = QGenericUnixServices;
#endif

bool platform_plugin::composes(QKeyEvent &key)
{
    QPlatformInputContext *inputMethod = QGuiApplicationPrivate::platformIntegration()->inputContext();
    return inputMethod && inputMethod->filterEvent(&key);
}

quint32 platform_plugin::x11Time()
{
    return quint32(quintptr(qGuiApp->platformNativeInterface()->nativeResourceForScreen("gettimestamp", qGuiApp->primaryScreen())));
}

QString platform_plugin::portalName(QWindow &window)
{
#if QT_VERSION >= QT_VERSION_CHECK(6, 8, 0)
    if (auto *services = dynamic_cast<DesktopServices *>(QGuiApplicationPrivate::platformIntegration()->services()))
        return services->portalWindowIdentifier(&window);
#endif
    return {};
}

void platform_plugin::requestActivationToken(QWindow &window, std::function<void(const QString &token)> use)
{
#if QT_VERSION >= QT_VERSION_CHECK(6, 8, 0)
    using namespace QNativeInterface;
    auto *surface = window.nativeInterface<Private::QWaylandWindow>();
    const auto *wayland = qGuiApp->nativeInterface<QWaylandApplication>();
    if (surface && wayland && window.isVisible()) {             // a hidden one can't ask, and crashes
        QObject::connect(surface, &Private::QWaylandWindow::xdgActivationTokenCreated, &window, std::move(use), Qt::SingleShotConnection);
        surface->requestXdgActivationToken(wayland->lastInputSerial());
        return;
    }
#endif
    use({});
}

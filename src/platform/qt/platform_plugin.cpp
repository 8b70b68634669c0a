#include "platform_plugin.h"

#include <private/qguiapplication_p.h>
#include <qpa/qplatforminputcontext.h>
#include <qpa/qplatformintegration.h>
#include <qpa/qplatformnativeinterface.h>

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

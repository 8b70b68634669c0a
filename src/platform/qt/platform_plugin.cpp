#include "platform_plugin.h"

#include <private/qguiapplication_p.h>
#include <qpa/qplatforminputcontext.h>
#include <qpa/qplatformintegration.h>
#include <qpa/qplatformnativeinterface.h>

bool platform_plugin::composes(QKeyEvent &key)
{
    QPlatformInputContext *inputMethod = QGuiApplicationPrivate::platformIntegration()->inputContext();
    return inputMethod && inputMethod->filterEvent(&key);
}

quint32 platform_plugin::x11Time()
{
    return quint32(quintptr(qGuiApp->platformNativeInterface()->nativeResourceForScreen("gettimestamp", qGuiApp->primaryScreen())));
}

#include "fonts.h"

#include <QFontDatabase>
#include <QGuiApplication>
#include <QQuickWindow>

#include <utility>

void loadFonts()
{
    static bool isLoaded = false;
    if (std::exchange(isLoaded, true))
        return;
    for (const char *file : {"Inter-Regular.otf", "Inter-Medium.otf", "Inter-SemiBold.otf", "Inter-Bold.otf",
                             "Inter-Italic.otf", "Inter-ExtraLight.otf", "MaterialIcons-Regular.ttf"})
        QFontDatabase::addApplicationFont(QStringLiteral(":/fonts/") + QLatin1String(file));
    QFont font(QStringLiteral("Kolta"));
    font.setPixelSize(14);
    QGuiApplication::setFont(font);
    QQuickWindow::setTextRenderType(QQuickWindow::NativeTextRendering);     // firmer, and without coloured fringes
}

#include "fonts.h"

#include <QFontDatabase>
#include <QGuiApplication>
#include <QQuickWindow>
#include <QResource>

#include <utility>

void loadFonts()
{
    static bool isLoaded = false;
    if (std::exchange(isLoaded, true))
        return;
    for (const char *file : {"Inter-Regular.otf", "Inter-Medium.otf", "Inter-SemiBold.otf", "Inter-Bold.otf",
                             "Inter-Italic.otf", "Inter-ExtraLight.otf", "MaterialIcons-Regular.ttf"}) {
        // Where they lie in the program: by its name, every thread that draws would copy the whole file.
        const QResource font(QStringLiteral(":/fonts/") + QLatin1String(file));
        QFontDatabase::addApplicationFontFromData(QByteArray::fromRawData(reinterpret_cast<const char *>(font.data()), font.size()));
    }
    QFont font(QStringLiteral("Kolta"));
    font.setPixelSize(14);
    QGuiApplication::setFont(font);
    QQuickWindow::setTextRenderType(QQuickWindow::NativeTextRendering);     // firmer, and without coloured fringes
}

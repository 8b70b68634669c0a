/*
 * Takes a window through four combinations of size, theme and language and has the driver save a
 * picture of each. Where a menu is given, it is opened anew for every look and closed with Escape
 * before the next resize. At the end the window gets its former size back, while the theme and
 * language of the last look stay.
 */
#include "gallery.h"

#include "stage.h"

using namespace Qt::StringLiterals;

void keepEveryLook(Stage &stage, const QString &name, const std::function<void()> &open)
{
    static const struct Look
    {
        QString name;
        QSize size;
        ThemeProvider::AppThemeMode mode;
        QString locale;
    } looks[] = {{u"small-light-en"_s, {380, 500}, ThemeProvider::Light, u"en"_s},
                 {u"wide-light-ru"_s, {1600, 1000}, ThemeProvider::Light, u"ru"_s},
                 {u"small-dark-ru"_s, {380, 500}, ThemeProvider::Dark, u"ru"_s},
                 {u"middle-dark-en"_s, {900, 640}, ThemeProvider::Dark, u"en"_s}};
    const QSize size = stage.window->size();
    for (const Look &look : looks) {
        stage.window->resize(look.size);
        // Compared before setMode(), which would make the two equal and hide that the colours are
        // changing.
        const bool isNewTheme = stage.look.themeProvider.mode() != look.mode;
        stage.look.themeProvider.setMode(look.mode);
        stage.look.localeProvider.setLocale(look.locale);
        pass(isNewTheme ? 600 : 150);               // the colours take their time
        if (open) {
            open();
            pass(300);
        }
        stage.driver.picture(name + u'-' + look.name);
        if (open) {
            stage.driver.press(Qt::Key_Escape);
            pass(300);
        }
    }
    stage.window->resize(size);
    pass(50);
}

/*
 * Creates the colours from the current theme and has them read anew whenever its mode changes.
 */
#include "erudit_colors.h"

#include "theme/theme.h"

EruditColors *EruditColors::create(QQmlEngine *engine, QJSEngine *)
{
    const Theme *theme = engineObject<Theme>(engine);
    auto *colors = new EruditColors(theme->isDark());
    connect(theme, &Theme::modeChanged, colors, [colors, theme] {
        colors->m_isDark = theme->isDark();
        emit colors->changed();
    });
    return colors;
}

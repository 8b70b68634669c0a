/*
 * Works out whether the interface is dark, from the stored mode and, in Auto, from the system's
 * appearance. A new mode and a change of the system both call refresh() before changed(), so
 * listeners read the new value.
 */
#include "theme_provider.h"

#include <iterator>

namespace {
const QString modeKey = QStringLiteral("app_theme_mode");
constexpr const char *modeNames[] = {"auto", "dark", "light"};      // as stored

ThemeProvider::AppThemeMode modeNamed(const QString &name)
{
    const auto found = std::find(std::begin(modeNames), std::end(modeNames), name);
    // The position is the enum's value: "light" is at 2, which is Light. A missing or unknown name
    // gives Auto.
    return found == std::end(modeNames) ? ThemeProvider::Auto : ThemeProvider::AppThemeMode(found - modeNames);
}
}

ThemeProvider::ThemeProvider(Preferences &preferences, SystemAppearance &appearance)
    : m_preferences(preferences), m_appearance(appearance), m_mode(modeNamed(preferences.getString(modeKey).value_or(QString())))
{
    connect(&appearance, &SystemAppearance::changed, this, &ThemeProvider::onPlatformBrightnessChanged);
    refresh();
}

void ThemeProvider::setMode(AppThemeMode mode)
{
    if (mode == m_mode)
        return;
    m_mode = mode;
    refresh();
    emit changed();
    m_preferences.setString(modeKey, QLatin1String(modeNames[mode]));
}

void ThemeProvider::onPlatformBrightnessChanged()
{
    if (m_mode != Auto)
        return;
    refresh();
    emit changed();
}

void ThemeProvider::refresh()
{
    m_isDark = m_mode == Auto ? m_appearance.isDark() : m_mode == Dark;
}

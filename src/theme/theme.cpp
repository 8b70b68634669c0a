/*
 * Keeps the colours in step with the provider's dark flag. The flag and modeChanged() switch at
 * once, while m_lightness runs to its new end, and each step emits colorsChanged() so that blend()
 * is read again.
 */
#include "theme.h"

#include "motion.h"

Theme::Theme(ThemeProvider &provider) : m_isDark(provider.isDark()), m_lightness(m_isDark ? 0 : 1)
{
    connect(&provider, &ThemeProvider::changed, this, [this, &provider] { follow(provider); });
    connect(&m_change, &QVariantAnimation::valueChanged, this, [this](const QVariant &value) {
        m_lightness = value.toReal();
        emit colorsChanged();
    });
}

void Theme::setLite(bool lite)
{
    if (lite == m_isLite)
        return;
    m_isLite = lite;
    emit modeChanged();
}

void Theme::follow(const ThemeProvider &provider)
{
    if (provider.isDark() == m_isDark)
        return;
    m_isDark = provider.isDark();
    emit modeChanged();
    m_change.stop();
    // From the present mixture, so a switch in mid-change turns round without a jump.
    m_change.setStartValue(m_lightness);
    m_change.setEndValue(m_isDark ? 0.0 : 1.0);
    m_change.setDuration(Motion::themeChange);
    m_change.start();
}

QColor Theme::blend(QRgb dark, QRgb light) const
{
    // Adding 0.5 rounds: 10 to 20 at 0.25 gives int(13.0) = 13.
    const auto mix = [this](int a, int b) { return int(a + (b - a) * m_lightness + 0.5); };
    return QColor(mix(qRed(dark), qRed(light)), mix(qGreen(dark), qGreen(light)), mix(qBlue(dark), qBlue(light)),
                  mix(qAlpha(dark), qAlpha(light)));
}

#pragma once

#include "theme_provider.h"

#include <QColor>
#include <QVariantAnimation>

// Every shared colour of the interface, as it is now. A change of theme runs through all of them together.
class Theme : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool dark READ isDark NOTIFY modeChanged)
    Q_PROPERTY(bool lite READ isLite NOTIFY modeChanged)
#define COLOR(name, dark, light) Q_PROPERTY(QColor name READ name NOTIFY colorsChanged)
#include "theme/colors.def"
#undef COLOR

public:
    explicit Theme(ThemeProvider &provider);
    static Theme *create(QQmlEngine *engine, QJSEngine *) { return engineObject<Theme>(engine); }

    bool isDark() const { return m_isDark; }
    bool isLite() const { return m_isLite; }        // no blur, no moving backgrounds
    void setLite(bool lite);

#define COLOR(name, dark, light) QColor name() const { return blend(dark, light); }
#include "theme/colors.def"
#undef COLOR

signals:
    void modeChanged();
    void colorsChanged();

private:
    void follow(const ThemeProvider &provider);
    QColor blend(QRgb dark, QRgb light) const;

    bool m_isDark = false;
    bool m_isLite = false;
    qreal m_lightness = 0;              // 0 dark, 1 light
    QVariantAnimation m_change;
};

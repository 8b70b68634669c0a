/*
 * Includes the list of colours twice, first to declare a property for each and then its getter; a
 * single flag picks the dark or the light value at each read.
 */
#pragma once

#include <QColor>
#include <QQmlEngine>

// The word game's own colours, for the theme that is set.
class EruditColors : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
#define COLOR(name, dark, light) Q_PROPERTY(QColor name READ name NOTIFY changed)
#include "erudit_colors.def"
#undef COLOR

public:
    explicit EruditColors(bool isDark) : m_isDark(isDark) {}
    static EruditColors *create(QQmlEngine *engine, QJSEngine *);

#define COLOR(name, dark, light) QColor name() const { return QColor::fromRgba(m_isDark ? dark : light); }
#include "erudit_colors.def"
#undef COLOR

signals:
    void changed();

private:
    bool m_isDark;
};

/*
 * Holds the chosen mode and the darkness that follows from it, and offers both to QML with one
 * signal for either change.
 */
#pragma once

#include "platform/preferences.h"
#include "platform/system_appearance.h"
#include "widgets/engine/engine_object.h"

// The colour theme that the user chose. Device-wide.
class ThemeProvider : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(AppThemeMode mode READ mode WRITE setMode NOTIFY changed)
    Q_PROPERTY(bool isDark READ isDark NOTIFY changed)

public:
    // The values index the stored names in the .cpp file, so both lists must keep the same order.
    enum AppThemeMode { Auto, Dark, Light };
    Q_ENUM(AppThemeMode)

    ThemeProvider(Preferences &preferences, SystemAppearance &appearance);
    static ThemeProvider *create(QQmlEngine *engine, QJSEngine *) { return engineObject<ThemeProvider>(engine); }

    AppThemeMode mode() const { return m_mode; }
    void setMode(AppThemeMode mode);
    bool isDark() const { return m_isDark; }

signals:
    void changed();

private:
    void onPlatformBrightnessChanged();
    void refresh();

    // Only references: both objects must outlive this one.
    Preferences &m_preferences;
    SystemAppearance &m_appearance;
    AppThemeMode m_mode = Auto;
    bool m_isDark = false;
};

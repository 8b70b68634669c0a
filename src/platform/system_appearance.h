#pragma once

#include <QObject>

// What the desktop asks of the looks of its programs.
class SystemAppearance : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;
    virtual bool isDark() = 0;
    virtual bool prefersStillness() = 0;                // as little movement as possible

signals:
    void changed();
};

// For tests: the desktop changes on request.
class ScriptedAppearance : public SystemAppearance
{
public:
    explicit ScriptedAppearance(bool dark = false) : m_isDark(dark) {}
    bool isDark() override { return m_isDark; }
    bool prefersStillness() override { return false; }
    void setDark(bool dark)
    {
        m_isDark = dark;
        emit changed();
    }

private:
    bool m_isDark;
};

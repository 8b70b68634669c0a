#pragma once

#include <QObject>

// Whether the desktop asks its programs to be dark.
class SystemAppearance : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;
    virtual bool isDark() = 0;

signals:
    void changed();
};

// For tests: the desktop changes on request.
class ScriptedAppearance : public SystemAppearance
{
public:
    explicit ScriptedAppearance(bool dark = false) : m_isDark(dark) {}
    bool isDark() override { return m_isDark; }
    void setDark(bool dark)
    {
        m_isDark = dark;
        emit changed();
    }

private:
    bool m_isDark;
};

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
    bool prefersStillness() override { return m_prefersStillness; }
    void setDark(bool dark)
    {
        m_isDark = dark;
        emit changed();
    }
    void setPrefersStillness(bool prefers)
    {
        m_prefersStillness = prefers;
        emit changed();
    }

private:
    bool m_isDark;
    bool m_prefersStillness = false;
};

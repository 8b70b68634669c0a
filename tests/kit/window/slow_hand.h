#pragma once

#include <QGuiApplication>
#include <QStyleHints>

// While it is there, every press is a long one.
class SlowHand
{
public:
    SlowHand() { m_hints.setMousePressAndHoldInterval(0); }
    ~SlowHand() { m_hints.setMousePressAndHoldInterval(m_usual); }

private:
    QStyleHints &m_hints = *QGuiApplication::styleHints();
    const int m_usual = m_hints.mousePressAndHoldInterval();
};

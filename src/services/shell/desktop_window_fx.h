#pragma once

#include "utils/turns.h"

#include <QCoroTask>

class DesktopWindow;
enum class WantedBy;

// Lets the window fade away and come back. A wish that comes during a fade ends it and is met at once.
class DesktopWindowFx
{
public:
    explicit DesktopWindowFx(DesktopWindow &window) : m_window(window) {}

    QCoro::Task<> hideSmooth();
    QCoro::Task<> showSmooth(WantedBy whom);

private:
    bool interruptFade();
    void endFade();

    DesktopWindow &m_window;
    bool m_isBusy = false;
    Turns m_fades;
};

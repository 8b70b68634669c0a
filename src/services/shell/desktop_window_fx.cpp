#include "desktop_window_fx.h"

#include "platform/desktop_window.h"
#include "utils/waiting.h"

namespace {

constexpr milliseconds stepTime{24};
constexpr double step = 0.16;

} // namespace

QCoro::Task<> DesktopWindowFx::hideSmooth()
{
    if (interruptFade()) {
        m_window.hide();
        co_return;
    }
    m_isBusy = true;
    const Turn fade = m_fades.next();
    for (double opacity = 0.85; opacity >= 0.05; opacity -= step) {
        m_window.setOpacity(opacity);
        co_await sleepFor(stepTime);
        if (!fade.isCurrent())
            co_return;
    }
    m_window.hide();
    endFade();
}

QCoro::Task<> DesktopWindowFx::showSmooth(WantedBy whom)
{
    const bool isShown = m_window.isVisible() && !m_window.isMinimized();
    if (interruptFade() || isShown) {
        m_window.bringUp(whom);
        co_return;
    }
    m_isBusy = true;
    const Turn fade = m_fades.next();
    m_window.setOpacity(0);
    m_window.bringUp(whom);
    for (double opacity = 0.2; opacity < 1; opacity += step) {
        m_window.setOpacity(opacity);
        co_await sleepFor(stepTime);
        if (!fade.isCurrent())
            co_return;
    }
    endFade();
}

bool DesktopWindowFx::interruptFade()
{
    const bool wasBusy = m_isBusy;
    if (wasBusy) {
        m_fades.next();
        endFade();
    }
    return wasBusy;
}

void DesktopWindowFx::endFade()
{
    m_window.setOpacity(1);
    m_isBusy = false;
}

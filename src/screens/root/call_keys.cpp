#include "call_keys.h"

#include "providers/calls/call_provider.h"
#include "root_screen.h"
#include "window_controller.h"

#include <QEvent>

namespace {

constexpr int steps = 10;                                   // not one: a window that is busy coming up hears of no keys meanwhile
constexpr milliseconds step{100};

} // namespace

CallKeys::CallKeys(QObject &window, const CallProvider &calls, const RootScreen &screen, const WindowController &controller)
    : m_calls(calls), m_screen(screen)
{
    window.installEventFilter(this);
    connect(&calls, &CallProvider::ringing, this, &CallKeys::holdForPage);
    connect(&screen, &RootScreen::lockChanged, this, &CallKeys::holdForPage);
    connect(&calls, &CallProvider::changed, this, [this] {
        if (m_calls.state() != CallState::incomingRinging && !m_hasIntruded)
            m_pause.stop();                                 // who was typing a message goes on
    });
    connect(&controller, &WindowController::intruding, this, [this] {
        m_hasIntruded = true;
        hold();
    });
    connect(&controller, &WindowController::invited, this, [this] {
        m_hasIntruded = false;
        m_pause.stop();
    });
    connect(&controller, &WindowController::focused, this, [this] {
        if (m_pause.isActive())
            hold();                                         // only now the keys come here
    });
}

void CallKeys::hold()
{
    m_pause.startRepeating(step, [this, left = steps]() mutable {
        if (--left > 0)
            return;
        m_hasIntruded = false;
        m_pause.stop();
    });
}

void CallKeys::holdForPage()
{
    if (m_calls.state() == CallState::incomingRinging && !m_screen.isLocked())
        hold();
}

bool CallKeys::eventFilter(QObject *, QEvent *event)
{
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::ShortcutOverride;
    if (!isKey || !m_pause.isActive())
        return false;
    hold();
    event->accept();                                        // nor is it a shortcut
    return true;
}

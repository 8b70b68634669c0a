#include "held_keys.h"

#include "outside_requests.h"
#include "providers/calls/call_provider.h"
#include "root_screen.h"
#include "window_controller.h"

#include <QEvent>

namespace {

constexpr int steps = 10;                                   // not one: a window that is busy coming up hears of no keys meanwhile
constexpr milliseconds step{100};

} // namespace

HeldKeys::HeldKeys(QObject &window, const CallProvider &calls, const OutsideRequests &requests, const RootScreen &screen,
                   const WindowController &controller)
    : m_calls(calls), m_screen(screen)
{
    window.installEventFilter(this);
    connect(&calls, &CallProvider::ringing, this, &HeldKeys::holdForPage);
    connect(&screen, &RootScreen::lockChanged, this, &HeldKeys::holdForPage);
    connect(&calls, &CallProvider::changed, this, [this] {
        if (m_calls.state() != CallState::incomingRinging && !m_hasIntruded)
            m_pause.stop();                                 // who was typing a message goes on
    });
    connect(&requests, &OutsideRequests::opening, this, [this] {
        m_hasIntruded = true;
        holdForPage();
    });
    connect(&controller, &WindowController::intruding, this, [this] {
        m_hasIntruded = true;
        hold();
    });
    connect(&controller, &WindowController::invited, this, &HeldKeys::release);
    connect(&controller, &WindowController::focused, this, [this] {
        if (m_pause.isActive())
            hold();                                         // only now the keys come here
    });
}

void HeldKeys::hold()
{
    m_pause.startRepeating(step, [this, left = steps]() mutable {
        if (--left == 0)
            release();
    });
}

void HeldKeys::release()
{
    m_hasIntruded = false;
    m_pause.stop();
}

void HeldKeys::holdForPage()
{
    const bool isThere = m_hasIntruded || m_calls.state() == CallState::incomingRinging;
    if (isThere && !m_screen.isLocked())                    // else it is to be seen only once the PIN is entered
        hold();
}

bool HeldKeys::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::TouchBegin)
        release();
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::ShortcutOverride;
    if (!isKey || !m_pause.isActive())
        return false;
    hold();
    event->accept();                                        // nor is it a shortcut
    return true;
}

#include "held_keys.h"

#include "providers/calls/call_provider.h"
#include "root_screen.h"
#include "window_controller.h"

#include <QGuiApplication>
#include <QInputMethodEvent>

namespace {

constexpr int steps = 10;                                   // not one: a window that is busy coming up hears of no keys meanwhile
constexpr milliseconds step{100};

// What an input method writes: null for any other event, and for one that only clears what was half written.
const QInputMethodEvent *writingIn(const QEvent &event)
{
    if (event.type() != QEvent::InputMethod)
        return nullptr;
    const auto &change = static_cast<const QInputMethodEvent &>(event);
    const bool writes = !change.commitString().isEmpty() || !change.preeditString().isEmpty() || change.replacementLength() != 0;
    return writes ? &change : nullptr;
}

} // namespace

HeldKeys::HeldKeys(QWindow &window, const CallProvider &calls, const RootScreen &screen, const WindowController &controller)
    : m_calls(calls), m_screen(screen)
{
    const auto watch = [this](QObject *text) {              // input methods write into it, past its window
        if (text)
            text->installEventFilter(this);
    };
    connect(&window, &QWindow::focusObjectChanged, this, watch);
    watch(window.focusObject());
    window.installEventFilter(this);
    connect(&calls, &CallProvider::ringing, this, &HeldKeys::holdForPage);
    connect(&screen, &RootScreen::lockChanged, this, &HeldKeys::holdForPage);
    connect(&calls, &CallProvider::changed, this, [this] {
        if (m_calls.state() != CallState::incomingRinging && !m_hasIntruded && !m_screen.isLocked())
            m_pause.stop();                                 // who was typing a message goes on
    });
    connect(&controller, &WindowController::intruding, this, &HeldKeys::intrudeWithWindow);
    connect(&controller, &WindowController::invited, this, &HeldKeys::release);
    connect(&controller, &WindowController::focused, this, [this] {
        if (m_pause.isActive())
            hold();                                         // only now the keys come here
    });
}

void HeldKeys::intrude()
{
    m_hasIntruded = true;
    holdForPage();
}

void HeldKeys::intrudeWithWindow()
{
    m_hasIntruded = m_hasIntruded || !m_screen.isLocked();
    hold();
}

void HeldKeys::hold()
{
    if (!m_pause.isActive())
        QGuiApplication::inputMethod()->commit();           // what is half written belongs where it was begun
    m_pause.startRepeating(step, [this, left = steps]() mutable {
        if (--left == 0)
            release();
    });
}

void HeldKeys::release()
{
    m_hasIntruded = m_hasIntruded && m_screen.isLocked();   // nobody has seen it yet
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
    const QInputMethodEvent *writing = writingIn(*event);
    if (!m_pause.isActive() || (!isKey && !writing))
        return false;
    hold();
    if (writing && !writing->preeditString().isEmpty())
        QGuiApplication::inputMethod()->reset();            // it would bring the same again with the next letter
    event->accept();                                        // nor is it a shortcut
    return true;
}

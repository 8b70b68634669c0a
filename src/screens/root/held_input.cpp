#include "held_input.h"

#include "providers/calls/call_provider.h"
#include "root_screen.h"
#include "window_controller.h"

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>

namespace {

constexpr int steps = 10;                                   // not one: a window that is busy coming up hears of no keys meanwhile
constexpr milliseconds step{100};
constexpr milliseconds firstLook{700};                      // at a page that has slid in

bool isPress(const QEvent &event)
{
    return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick || event.type() == QEvent::TouchBegin;
}

// Enter, the space bar and arrows may as well answer a question.
bool isLetter(const QEvent &event)
{
    const QString text = static_cast<const QKeyEvent &>(event).text().trimmed();
    return !text.isEmpty() && text.front().isPrint();
}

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

HeldInput::HeldInput(QWindow &window, const CallProvider &calls, const RootScreen &screen, const WindowController &controller)
    : m_calls(calls), m_screen(screen)
{
    const auto watch = [this](QObject *text) {              // input methods write into it, past its window
        if (text)
            text->installEventFilter(this);
    };
    connect(&window, &QWindow::focusObjectChanged, this, watch);
    watch(window.focusObject());
    window.installEventFilter(this);
    connect(&calls, &CallProvider::ringing, this, &HeldInput::holdForPage);
    connect(&screen, &RootScreen::lockChanged, this, &HeldInput::holdForPage);
    connect(&calls, &CallProvider::changed, this, [this] {
        if (m_calls.state() != CallState::incomingRinging && !m_hasIntruded && !m_screen.isLocked())
            m_pause.stop();                                 // who was typing a message goes on
    });
    connect(&controller, &WindowController::intruding, this, &HeldInput::intrudeWithWindow);
    connect(&controller, &WindowController::invited, this, &HeldInput::release);
    connect(&controller, &WindowController::focused, this, [this] {
        if (m_pause.isActive())
            hold();                                         // only now the keys come here
    });
}

void HeldInput::intrude()
{
    m_hasIntruded = true;
    holdForPage();
}

void HeldInput::intrudeWithWindow()
{
    m_hasIntruded = m_hasIntruded || !m_screen.isLocked();
    holdUntilSeen();
}

void HeldInput::intrudeOnWriter()
{
    if (m_isWriting)
        intrude();
}

void HeldInput::hold()
{
    if (!m_pause.isActive())
        QGuiApplication::inputMethod()->commit();           // what is half written belongs where it was begun
    m_pause.startRepeating(step, [this, left = steps]() mutable {
        if (--left == 0)
            release();
    });
}

void HeldInput::holdUntilSeen()
{
    hold();
    m_unseen.start(firstLook, [] {});
}

void HeldInput::release()
{
    m_hasIntruded = m_hasIntruded && m_screen.isLocked();   // nobody has seen it yet
    m_pause.stop();
    m_unseen.stop();
}

void HeldInput::holdForPage()
{
    const bool isThere = m_hasIntruded || m_calls.state() == CallState::incomingRinging;
    if (isThere && !m_screen.isLocked())                    // else it is to be seen only once the PIN is entered
        holdUntilSeen();
}

bool HeldInput::eventFilter(QObject *, QEvent *event)
{
    if (isPress(*event) && m_unseen.isActive()) {
        event->accept();                                    // else Qt tries a touch once more, as a mouse
        return true;
    }
    if (isPress(*event)) {
        release();
        m_isWriting = false;
    }
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::ShortcutOverride;
    const QInputMethodEvent *writing = writingIn(*event);
    m_isWriting = m_isWriting || writing || (isKey && isLetter(*event));
    if (!m_pause.isActive() || (!isKey && !writing))
        return false;
    hold();
    if (writing && !writing->preeditString().isEmpty())
        QGuiApplication::inputMethod()->reset();            // it would bring the same again with the next letter
    event->accept();                                        // nor is it a shortcut
    return true;
}

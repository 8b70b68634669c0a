#include "attendance.h"

#include "platform/desktop_window.h"

using namespace std::chrono_literals;

static constexpr milliseconds longestPause = 30s, longestGap = 1s;

void Attendance::watch(QQuickWindow &window)
{
    m_window = &window;
    m_lastHand = Clock::current().elapsed();
    window.installEventFilter(this);
    connect(&window, &QWindow::activeChanged, this, [this] {
        if (m_window && m_window->isActive())
            m_lastHand = Clock::current().elapsed();        // somebody has just turned to it
        follow();
    });
    connect(&window, &QWindow::visibilityChanged, this, &Attendance::followView);
    followView();
    lookAgain();
}

void Attendance::setSeen(bool isSeen)
{
    if (std::exchange(m_isSeen, isSeen) != isSeen)
        emit seenChanged();
    followView();
}

void Attendance::setBehindLock(bool isBehindLock)
{
    const bool wasBehindLock = std::exchange(m_isBehindLock, isBehindLock);
    followView();                               // who hears of the lock asks for that
    if (wasBehindLock != isBehindLock)
        emit lockChanged();
}

bool Attendance::eventFilter(QObject *, QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::Wheel:
    case QEvent::KeyPress:
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TabletPress:
        m_lastHand = Clock::current().elapsed();
        if (!m_isHere)
            follow();
        break;
    case QEvent::Expose:
        if (isWaylandWindow())
            followExposure();
        break;
    default:
        break;
    }
    return false;
}

void Attendance::follow()
{
    const bool isHere = m_window && m_window->isActive() && Clock::current().elapsed() - m_lastHand < longestPause;
    if (std::exchange(m_isHere, isHere) == isHere)
        return;
    if (isHere) {
        lookAgain();
        m_window->update();                     // whatever rests looks around with the next frame
    }
    emit changed();
}

// Wayland's desktops ask for no more frames while the window is minimised or wholly covered. A busy one is late with them.
void Attendance::followExposure()
{
    const auto follow = [this] {
        m_isExposed = m_window && m_window->isExposed();
        followView();
    };
    if (m_window->isExposed()) {
        m_hiding.stop();
        follow();
    } else if (!m_hiding.isActive()) {
        m_hiding.start(longestGap, follow);
    }
}

void Attendance::followView()
{
    const QWindow::Visibility visibility = m_window ? m_window->visibility() : QWindow::AutomaticVisibility;
    const bool isOnScreen = visibility != QWindow::Hidden && visibility != QWindow::Minimized && !m_isBehindLock
        && (m_isExposed || !isWaylandWindow());
    if (std::exchange(m_isOnScreen, isOnScreen) != isOnScreen)
        emit screenChanged();
    const bool isInView = m_isSeen || (isWaylandWindow() && isOnScreen);
    if (std::exchange(m_isInView, isInView) != isInView)
        emit viewChanged();
}

void Attendance::lookAgain()
{
    m_looking.start(m_lastHand + longestPause - Clock::current().elapsed(), [this] {
        follow();
        if (m_isHere)
            lookAgain();
    });
}

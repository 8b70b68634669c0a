#include "desktop_window.h"

#include <QEvent>
#include <QGuiApplication>
#include <QWindow>

QtDesktopWindow::QtDesktopWindow(QWindow &window) : m_window(window), m_wasMinimized(isMinimized())
{
    window.installEventFilter(this);
    connect(&window, &QWindow::windowStateChanged, this, &QtDesktopWindow::followState);
    connect(&m_lock, &ScreenLock::changed, this, &DesktopWindow::lockChanged);
}

bool QtDesktopWindow::isVisible() const
{
    return m_window.isVisible();
}

bool QtDesktopWindow::isMinimized() const
{
    return m_window.windowStates() & Qt::WindowMinimized;
}

bool QtDesktopWindow::isFocused() const
{
    return m_window.isActive();
}

bool QtDesktopWindow::isCovered() const
{
    return m_stack.hides(quint32(m_window.winId())).value_or(!m_window.isExposed());
}

void QtDesktopWindow::bringUp()
{
    if (isMinimized())
        m_window.setWindowStates(m_window.windowStates() & ~Qt::WindowMinimized);
    m_window.setVisible(true);
    m_window.raise();
    m_window.requestActivate();
}

void QtDesktopWindow::hide()
{
    if (m_window.windowStates() == Qt::WindowNoState)
        m_window.setPosition(m_window.position());  // told to the desktop, which then shows it there again
    m_window.hide();
}

void QtDesktopWindow::setOpacity(double opacity)
{
    if (QGuiApplication::platformName() == "xcb")   // others can't, and say so at every step
        m_window.setOpacity(opacity);
}

bool QtDesktopWindow::eventFilter(QObject *, QEvent *event)
{
    switch (event->type()) {
    case QEvent::Close:
        event->ignore();
        emit closeRequested();
        return true;
    case QEvent::FocusIn:
        emit focused();
        break;
    case QEvent::FocusOut:
        emit blurred();
        break;
    case QEvent::Expose:
        emit surroundingsChanged();         // on Wayland nothing else tells of it
        break;
    case QEvent::KeyPress:
    case QEvent::MouseButtonPress:
    case QEvent::Wheel:
    case QEvent::TouchBegin:
        m_lock.setUp(false);                // nothing comes through it: the desktop hasn't told of its end
        break;
    default:
        break;
    }
    return false;
}

void QtDesktopWindow::followState()
{
    const bool wasMinimized = std::exchange(m_wasMinimized, isMinimized());
    if (m_wasMinimized && !wasMinimized)
        emit minimized();
    else if (!m_wasMinimized && wasMinimized)
        emit restored();
}

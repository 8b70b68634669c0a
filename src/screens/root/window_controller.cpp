#include "window_controller.h"

#include "platform/desktop_window.h"
#include "services/shell/desktop_presence_service.h"
#include "services/shell/tray_service.h"

#include <QDebug>
#include <QGuiApplication>
#include <QStyleHints>

namespace {

constexpr milliseconds probeDelay{600};         // the desktop may take a moment to hide or minimise
constexpr milliseconds clickTakesFocus{700};    // a click on the tray takes the focus before it is told
constexpr milliseconds longestMixUp{1000};      // who types elsewhere takes so long to see the window

} // namespace

WindowController::WindowController(DesktopWindow &window, TrayService &tray, DesktopPresenceService &presence)
    : m_window(window), m_presence(presence), m_fx(window)
{
    connect(&window, &DesktopWindow::focused, this, &WindowController::onFocus);
    connect(&window, &DesktopWindow::blurred, this, &WindowController::onBlur);
    connect(&window, &DesktopWindow::minimized, this, &WindowController::leave);
    connect(&window, &DesktopWindow::restored, this, &WindowController::onRestore);
    connect(&window, &DesktopWindow::surroundingsChanged, this, [this] {
        if (!m_probe.isActive())
            m_probe.start(probeDelay, [this] { lookAround(); });
    });
    connect(&window, &DesktopWindow::lockChanged, this, &WindowController::followLock);
    connect(&window, &DesktopWindow::closeRequested, this, &WindowController::hideToTray);
    connect(&tray, &TrayService::windowWanted, this, &WindowController::invite);
    connect(&tray, &TrayService::clicked, this, &WindowController::onTrayClick);
}

QCoro::Task<> WindowController::show(WantedBy whom)
{
    const Turn life = m_life.current();
    if (whom == WantedBy::program && !isOnScreen())
        emit intruding();
    co_await m_fx.showSmooth(whom);
    if (!life.isCurrent() || !isOnScreen())                 // hidden again while it came
        co_return;
    m_presence.visible();
    lookAround();                                           // the desktop may keep it behind the others
    emit shown();
}

void WindowController::invite()
{
    emit invited();
    show(WantedBy::user);
}

void WindowController::hideToTray()
{
    emit attentionChanged(false);
    m_presence.hidden();
    m_fx.hideSmooth();
}

void WindowController::onTrayClick()
{
    const milliseconds now = Clock::current().elapsed(), doubleClick(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    if (m_lastRaise && now - *m_lastRaise < doubleClick)      // the second half of a double click
        return;
    const bool wasFocused = m_window.isFocused() || (m_lastBlur && now - *m_lastBlur < clickTakesFocus);
    if (wasFocused && isOnScreen()) {
        hideToTray();
    } else {
        m_lastRaise = now;
        invite();
    }
}

void WindowController::onFocus()
{
    m_lastFocus = Clock::current().elapsed();
    qInfo("🔔 Window focused");
    if (!m_window.isBehindLock()) {                         // the focus may be given also there
        m_presence.visible();
        emit attentionChanged(true);
    }
    emit focused();
}

void WindowController::onBlur()
{
    m_lastBlur = Clock::current().elapsed();
    qInfo("🔔 Window blurred (focus kept)");
    m_probe.start(probeDelay, [this] { probeVisibility(); });
}

void WindowController::leave()
{
    m_presence.hidden();
    emit attentionChanged(false);
}

// Nobody sees anything yet: the desktop may leave it behind the others, or where it was.
void WindowController::onRestore()
{
    if (m_window.isBehindLock())
        return;
    m_presence.visible();
    m_probe.start(probeDelay, [this] { probeVisibility(); });
}

void WindowController::followLock()
{
    if (m_window.isBehindLock()) {
        leave();
    } else if (isOnScreen()) {
        m_presence.visible();
        lookAround();
    }
}

void WindowController::probeVisibility()
{
    if (isOnScreen())
        lookAround();
    else
        leave();
}

// Behind another window the chat still counts as seen, unless that covers all of it. The user is here either way.
void WindowController::lookAround()
{
    const bool isLeaving = !m_presence.isWindowVisible();   // it fades on its way to the tray
    if (isOnScreen() && !isLeaving)
        emit attentionChanged(m_window.isFocused() || !m_window.isCovered());
}

bool WindowController::isInUse() const
{
    return m_window.isFocused() && m_lastFocus && Clock::current().elapsed() - *m_lastFocus >= longestMixUp;
}

bool WindowController::isOnScreen() const
{
    return m_window.isVisible() && !m_window.isMinimized() && !m_window.isBehindLock();
}

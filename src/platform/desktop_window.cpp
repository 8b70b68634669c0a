#include "desktop_window.h"

#include "qt/platform_plugin.h"

#include <QEvent>
#include <QGuiApplication>
#include <QRasterWindow>

using namespace std::chrono_literals;

namespace {

constexpr int longestAlert = 60'000;                // ms: no call rings longer
constexpr milliseconds settlingTime{400};           // a maximised window has its new size before its new state
constexpr milliseconds landingTime{200};            // of a new window, until the desktop knows its place
constexpr milliseconds focusTime{400};              // until it has the keyboard, if the desktop gives it
constexpr milliseconds heraldTime{1000};            // at most
constexpr milliseconds repetitionTime{1500};        // another start of the program may ask twice, with its token the first time

bool isOnWayland()                                  // also behind its X11 server
{
    return qEnvironmentVariableIsSet("WAYLAND_DISPLAY") || isWaylandWindow();
}

bool isDesktopOf(const char *name)
{
    return qEnvironmentVariable("XDG_CURRENT_DESKTOP").split(u':').contains(QLatin1String(name));
}

} // namespace

bool isWaylandWindow()
{
    return QGuiApplication::platformName().startsWith(QLatin1String("wayland"));
}

QtDesktopWindow::QtDesktopWindow(QWindow &window) : m_window(window), m_wasMinimized(isMinimized()), m_ownPlace(window.geometry())
{
    window.installEventFilter(this);
    connect(&window, &QWindow::windowStateChanged, this, &QtDesktopWindow::followState);
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, &QtDesktopWindow::followFocus);        // also from a dialog above it
    connect(&m_lock, &ScreenLock::changed, this, &DesktopWindow::lockChanged);
    m_stack.onChanged = [this] { emit surroundingsChanged(); };
    m_stack.onActivation = [this] { QMetaObject::invokeMethod(this, &QtDesktopWindow::followFocus, Qt::QueuedConnection); };
}

bool QtDesktopWindow::isVisible() const
{
    return m_window.isVisible();
}

bool QtDesktopWindow::isMinimized() const
{
    return m_window.windowStates() & Qt::WindowMinimized;
}

// Qt takes its wish for the focus for the focus itself. The desktop may tell of the real one a moment before or after.
bool QtDesktopWindow::isFocused() const
{
    return m_window.isActive() && m_stack.isActive(quint32(QGuiApplication::focusWindow()->winId())).value_or(true);
}

bool QtDesktopWindow::isCovered() const
{
    if (isOnWayland())
        return true;                                // there nobody learns of the windows of others
    return m_stack.hides(quint32(m_window.winId())).value_or(!m_window.isExposed());
}

bool QtDesktopWindow::isOnDesktop() const
{
    return isVisible() && (!isMinimized() || m_stack.isElsewhere(quint32(m_window.winId())));  // some take that for the same
}

void QtDesktopWindow::bringUp(WantedBy whom)
{
    const quint32 id = quint32(m_window.winId());
    if (whom == WantedBy::program && isOnDesktop()) {
        callForALook();
        return;
    }
    const bool comesOnlyWithKeyboard = isMinimized() && isDesktopOf("GNOME");       // else that stays where somebody writes
    if (isMinimized())
        m_window.setWindowStates(m_window.windowStates() & ~Qt::WindowMinimized);
    if (!isVisible() && m_wasMaximized) {           // not every desktop remembers
        m_window.setGeometry(m_ownPlace);
        if (isWaylandWindow())
            maximizeSoon();
        else
            m_window.setWindowStates(Qt::WindowMaximized);
    }
    const bool isNew = !isVisible();
    m_window.setVisible(true);
    if ((whom == WantedBy::user || comesOnlyWithKeyboard) && m_stack.activate(id))
        return;
    const bool hasToken = !qEnvironmentVariableIsEmpty("XDG_ACTIVATION_TOKEN");
    m_window.raise();
    m_window.requestActivate();                     // takes the token
    if (hasToken)
        m_served.start(repetitionTime, [] {});
    else if (whom == WantedBy::user && !isNew && !m_served.isActive() && isWaylandWindow() && isDesktopOf("KDE"))
        insistSoon();
}

void QtDesktopWindow::callForALook()
{
    const bool isWordless = !isDesktopOf("GNOME");  // that makes a notification of it: over the program's own, and for who wants none
    if (isOnDesktop() && isWordless)
        m_window.alert(longestAlert);
}

// The size in which it appears is the one that some desktops give it back later.
void QtDesktopWindow::maximizeSoon()
{
    m_window.setWindowStates(Qt::WindowNoState);
    m_landing.start(landingTime, [this] {
        if (m_window.windowStates() == Qt::WindowNoState)
            m_window.setWindowStates(Qt::WindowMaximized);
    });
}

// Plasma keeps the tray's token for itself, and a terminal has none. A new window gets the keyboard all the same, and who has
// it may hand it on. Nobody sees this one; to map the program's own anew would stop films and may end the program.
void QtDesktopWindow::insistSoon()
{
    m_insisting.start(focusTime, [this] {
        m_herald.reset();                           // of the click before
        if (!isVisible() || isFocused())
            return;
        const auto end = [this] { m_herald.reset(); };
        m_herald = std::make_unique<QRasterWindow>();
        m_herald->setFlags(Qt::FramelessWindowHint);
        QSurfaceFormat transparent;
        transparent.setAlphaBufferSize(8);
        m_herald->setFormat(transparent);
        m_herald->resize(1, 1);
        connect(m_herald.get(), &QWindow::activeChanged, this, [this, end] {
            if (m_herald && m_herald->isActive())
                handOver(*m_herald);
            else if (m_herald)
                m_insisting.start(0ms, end);
        });
        m_herald->show();
        m_insisting.start(heraldTime, end);
    });
}

// Left to itself, Qt asks for a token only once the user has clicked or typed here.
void QtDesktopWindow::handOver(QWindow &owner)
{
    platform_plugin::requestActivationToken(owner, [this](const QString &token) {
        if (!token.isEmpty())
            qputenv("XDG_ACTIVATION_TOKEN", token.toUtf8());
        m_window.requestActivate();
    });
}

void QtDesktopWindow::hide()
{
    if (!isVisible())
        return;
    m_wasMaximized = m_landing.isActive() || m_window.windowStates() & Qt::WindowMaximized;
    m_landing.stop();
    m_insisting.stop();
    m_herald.reset();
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
    case QEvent::FocusOut:
        followFocus();
        break;
    case QEvent::Move:
    case QEvent::Resize:
        m_settling.start(settlingTime, [this] {
            if (isVisible() && m_window.windowStates() == Qt::WindowNoState)
                m_ownPlace = m_window.geometry();
        });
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
    case QEvent::Drop:
        m_stack.activate(quint32(m_window.winId()));        // a caption is written next. On Wayland the desktop alone decides
        break;
    default:
        break;
    }
    return false;
}

void QtDesktopWindow::followFocus()
{
    const bool hadFocus = std::exchange(m_hasFocus, isFocused());
    if (m_hasFocus && !hadFocus)
        emit focused();
    else if (!m_hasFocus && hadFocus)
        emit blurred();
}

void QtDesktopWindow::followState()
{
    const bool wasMinimized = std::exchange(m_wasMinimized, isMinimized());
    if (m_wasMinimized && !wasMinimized)
        emit minimized();
    else if (!m_wasMinimized && wasMinimized)
        emit restored();
}

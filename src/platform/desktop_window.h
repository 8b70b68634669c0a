#pragma once

#include "screen_lock.h"
#include "utils/timer.h"
#include "window_stack.h"

#include <QWindow>

bool isWaylandWindow();                             // not behind its X11 server: there no window hears that it is out of sight

enum class WantedBy { user, program };              // the user has clicked or started something; nobody has

// The program's window, as its desktop knows it.
class DesktopWindow : public QObject
{
    Q_OBJECT

public:
    virtual bool isVisible() const = 0;             // also while it is minimised or behind others
    virtual bool isMinimized() const = 0;
    virtual bool isFocused() const = 0;
    virtual bool isCovered() const = 0;             // by others, or on another of the desktop's workspaces: wholly, or nobody knows
    virtual bool isBehindLock() const = 0;          // the desktop's

    // Shown, in front of the others, with the keyboard. What only the program wants leaves it to whoever types elsewhere.
    virtual void bringUp(WantedBy whom) = 0;
    virtual void callForALook() = 0;                // from the task bar, without a word
    virtual void hide() = 0;
    virtual void setOpacity(double opacity) = 0;

signals:
    void focused();
    void blurred();
    void minimized();
    void restored();
    void surroundingsChanged();                     // other windows lie above it now, perhaps
    void lockChanged();
    void closeRequested();                          // it stays as it is until somebody acts
};

class QtDesktopWindow : public DesktopWindow
{
    Q_OBJECT

public:
    explicit QtDesktopWindow(QWindow &window);

    bool isVisible() const override;
    bool isMinimized() const override;
    bool isFocused() const override;
    bool isCovered() const override;
    bool isBehindLock() const override { return m_lock.isUp(); }
    void bringUp(WantedBy whom) override;
    void callForALook() override;
    void hide() override;
    void setOpacity(double opacity) override;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool isOnDesktop() const;
    void maximizeSoon();
    void insistSoon();
    void handOver(QWindow &owner);
    void followFocus();
    void followState();

    QWindow &m_window;
    WindowStack m_stack;
    ScreenLock m_lock;
    bool m_hasFocus = false;
    bool m_wasMinimized;
    bool m_wasMaximized = false;                    // when it was hidden
    QRect m_ownPlace;                               // while it isn't maximised
    Timer m_settling;
    Timer m_landing;
    Timer m_insisting;
    Timer m_served;
    std::unique_ptr<QWindow> m_herald;
};

// For tests: does as it is told, and remembers its opacities.
class ScriptedWindow : public DesktopWindow
{
    Q_OBJECT

public:
    bool isShown = true;
    bool isIcon = false;
    bool hasFocus = true;
    bool isBehind = false;
    bool isDesktopLocked = false;
    QList<double> opacities;

    bool isVisible() const override { return isShown; }
    bool isMinimized() const override { return isIcon; }
    bool isFocused() const override { return hasFocus; }
    bool isCovered() const override { return isBehind; }
    bool isBehindLock() const override { return isDesktopLocked; }
    void bringUp(WantedBy whom) override
    {
        hasFocus = hasFocus || whom == WantedBy::user || !isShown || isIcon;
        isShown = true;
        isIcon = false;
    }
    void callForALook() override {}
    void hide() override { isShown = hasFocus = false; }
    void setOpacity(double opacity) override { opacities << opacity; }
};

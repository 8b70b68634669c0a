#pragma once

#include <QString>

#include <functional>

class TrayIcon;

// The tray icon with its menu, and how many unread messages it tells of.
class TrayService
{
public:
    explicit TrayService(TrayIcon &icon);
    ~TrayService();

    void init();
    void setVisible(bool isVisible);                // whether the user wants it
    void updateUnreadBadge(int count);              // forgotten while there is no icon
    void setPinEnabled(bool isEnabled);             // then the menu can lock the program

    std::function<void()> onShowWindow;
    std::function<void()> onTrayClick;              // none: onShowWindow
    std::function<void()> onLock;
    std::function<void()> onQuit;

private:
    void create();
    void destroy();
    void showCount();
    void rebuildMenu();
    void onMenuItem(const QString &label) const;

    TrayIcon &m_icon;
    bool m_isInitialized = false;
    bool m_isVisible = true;
    bool m_pinEnabled = false;
    int m_unreadCount = 0;
};

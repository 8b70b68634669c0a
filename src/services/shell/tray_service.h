#pragma once

#include <QObject>

class TrayIcon;

// The tray icon with its menu, and how many unread messages it tells of.
class TrayService : public QObject
{
    Q_OBJECT
public:
    explicit TrayService(TrayIcon &icon);
    ~TrayService() override;

    void init();
    void setVisible(bool isVisible);                // whether the user wants it
    void updateUnreadBadge(int count);              // forgotten while there is no icon
    void setPinEnabled(bool isEnabled);             // then the menu can lock the program

signals:
    void clicked();
    void windowWanted();
    void lockWanted();
    void quitWanted();

private:
    void create();
    void destroy();
    void showCount();
    void rebuildMenu();
    void onMenuItem(const QString &label);

    TrayIcon &m_icon;
    bool m_isInitialized = false;
    bool m_isVisible = true;
    bool m_pinEnabled = false;
    int m_unreadCount = 0;
};

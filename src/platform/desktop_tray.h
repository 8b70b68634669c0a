#pragma once

#include "tray_icon.h"

#include <QMenu>
#include <QSystemTrayIcon>

// Needs a QApplication, whose menus it uses.
class DesktopTray : public TrayIcon
{
public:
    DesktopTray();

    void show() override { m_icon.show(); }
    void hide() override { m_icon.hide(); }
    void setPicture(TrayPicture picture) override;
    void setToolTip(const QString &text) override { m_icon.setToolTip(text); }
    void setMenu(const QStringList &labels) override;

private:
    QMenu m_menu;
    QSystemTrayIcon m_icon;
};

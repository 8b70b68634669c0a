#pragma once

#include "tray_icon.h"

#include <QMenu>
#include <QSystemTrayIcon>

#include <memory>

// Needs a QApplication, whose menus it uses. It asks the desktop for its tray, which takes a moment, when it is first used.
class DesktopTray : public TrayIcon
{
public:
    void show() override { parts().icon.show(); }
    void hide() override { parts().icon.hide(); }
    void setPicture(TrayPicture picture) override;
    void setToolTip(const QString &text) override { parts().icon.setToolTip(text); }
    void setMenu(const QStringList &labels) override;

private:
    struct Parts
    {
        QMenu menu;
        QSystemTrayIcon icon;
    };
    Parts &parts();

    std::unique_ptr<Parts> m_parts;
};

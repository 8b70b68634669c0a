#include "desktop_tray.h"

DesktopTray::DesktopTray()
{
    setPicture(TrayPicture::plain);
    m_icon.setContextMenu(&m_menu);
    QObject::connect(&m_icon, &QSystemTrayIcon::activated, &m_icon, [this](QSystemTrayIcon::ActivationReason reason) {
        if (reason == QSystemTrayIcon::Trigger && onPress)
            onPress();
    });
    QObject::connect(&m_menu, &QMenu::triggered, &m_icon, [this](const QAction *item) {
        if (onMenuItem)
            onMenuItem(item->text());
    });
}

void DesktopTray::setPicture(TrayPicture picture)
{
    m_icon.setIcon(QIcon(picture == TrayPicture::plain ? ":/pictures/tray_icon.svg" : ":/pictures/tray_icon_badge.svg"));
}

void DesktopTray::setMenu(const QStringList &labels)
{
    m_menu.clear();
    for (const QString &label : labels)
        label.isEmpty() ? m_menu.addSeparator() : m_menu.addAction(label);
}

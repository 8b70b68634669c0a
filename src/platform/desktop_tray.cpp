#include "desktop_tray.h"

DesktopTray::Parts &DesktopTray::parts()
{
    if (m_parts)
        return *m_parts;
    m_parts = std::make_unique<Parts>();
    auto &[menu, icon] = *m_parts;
    setPicture(TrayPicture::plain);
    icon.setContextMenu(&menu);
    QObject::connect(&icon, &QSystemTrayIcon::activated, &icon, [this](QSystemTrayIcon::ActivationReason reason) {
        if (reason == QSystemTrayIcon::Trigger && onPress)
            onPress();
    });
    QObject::connect(&menu, &QMenu::triggered, &icon, [this](const QAction *item) {
        if (onMenuItem)
            onMenuItem(item->text());
    });
    return *m_parts;
}

void DesktopTray::setPicture(TrayPicture picture)
{
    parts().icon.setIcon(QIcon(picture == TrayPicture::plain ? ":/pictures/tray_icon.svg" : ":/pictures/tray_icon_badge.svg"));
}

void DesktopTray::setMenu(const QStringList &labels)
{
    QMenu &menu = parts().menu;
    menu.clear();
    for (const QString &label : labels)
        label.isEmpty() ? menu.addSeparator() : menu.addAction(label);
}

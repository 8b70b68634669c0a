#include "tray_service.h"

#include "platform/tray_icon.h"
#include "texts/interface_text.h"

namespace {

const QString openLabel = fixedText<"openProgram">();
const QString lockLabel = fixedText<"lockProgram">();
const QString quitLabel = fixedText<"quitProgram">();

} // namespace

TrayService::TrayService(TrayIcon &icon) : m_icon(icon)
{
    m_icon.onPress = [this] { emit clicked(); };
    m_icon.onMenuItem = [this](const QString &label) { onMenuItem(label); };
}

TrayService::~TrayService()
{
    destroy();
    m_icon.onPress = nullptr;
    m_icon.onMenuItem = nullptr;
}

void TrayService::init()
{
    if (!m_isInitialized && m_isVisible)
        create();
}

void TrayService::setVisible(bool isVisible)
{
    if (std::exchange(m_isVisible, isVisible) == isVisible)
        return;
    if (isVisible)
        create();
    else
        destroy();
}

void TrayService::create()
{
    m_isInitialized = true;
    m_icon.setPicture(m_unreadCount > 0 ? TrayPicture::unread : TrayPicture::plain);
    rebuildMenu();
    showCount();
    m_icon.show();
}

void TrayService::destroy()
{
    if (std::exchange(m_isInitialized, false))
        m_icon.hide();
}

void TrayService::updateUnreadBadge(int count)
{
    if (!m_isInitialized)
        return;
    const bool hadUnread = std::exchange(m_unreadCount, count) > 0;
    if (hadUnread != (count > 0))
        m_icon.setPicture(count > 0 ? TrayPicture::unread : TrayPicture::plain);
    showCount();
}

void TrayService::showCount()
{
    m_icon.setToolTip(m_unreadCount < 1 ? QString("Kolta") : QString("Kolta (%1)").arg(m_unreadCount));
}

void TrayService::setPinEnabled(bool isEnabled)
{
    if (std::exchange(m_pinEnabled, isEnabled) != isEnabled && m_isInitialized)
        rebuildMenu();
}

void TrayService::rebuildMenu()
{
    QStringList labels{openLabel};
    if (m_pinEnabled)
        labels << QString() << lockLabel;
    m_icon.setMenu(labels << QString() << quitLabel);
}

void TrayService::onMenuItem(const QString &label)
{
    if (label == openLabel)
        emit windowWanted();
    else if (label == lockLabel)
        emit lockWanted();
    else if (label == quitLabel)
        emit quitWanted();
}

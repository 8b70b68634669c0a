#pragma once

#include "system_appearance.h"

#include <QDBusPendingCall>
#include <QDBusVariant>

#include <optional>

// Asks the desktop portal, which most Linux desktops answer; else judges by the palette of the desktop's theme.
class DesktopAppearance : public SystemAppearance
{
    Q_OBJECT

public:
    DesktopAppearance();
    bool isDark() override;

private slots:
    void onSettingChanged(const QString &group, const QString &key, const QDBusVariant &value);

private:
    void readAnswer();
    void take(const QVariant &colorScheme);

    std::optional<QDBusPendingCall> m_question;
    std::optional<bool> m_prefersDark;
};

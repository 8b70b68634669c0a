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
    explicit DesktopAppearance(int answerLimitMs = 150);        // the first frame waits for the answer
    bool isDark() override;
    bool prefersStillness() override;

private slots:
    void onSettingChanged(const QString &group, const QString &key, const QDBusVariant &value);

private:
    struct Setting
    {
        QString group;
        QString key;
        std::optional<QDBusPendingCall> question = {};
        QVariant value = {};                        // invalid while the desktop says nothing about it
    };

    static QDBusPendingCall ask(const Setting &setting, int answerLimitMs);
    const QVariant &answerTo(Setting &setting);
    void take(Setting &setting, const QVariant &value);

    Setting m_colorScheme{QStringLiteral("org.freedesktop.appearance"), QStringLiteral("color-scheme")};
    Setting m_animations{QStringLiteral("org.gnome.desktop.interface"), QStringLiteral("enable-animations")};
};

#include "file_formats.h"

#include <QSet>

static const QString s_trustedKey = QStringLiteral("trusted_file_formats");

namespace file_formats {

bool isBlocked(const QString &format)
{
    static const QSet<QString> blocked{
        "exe", "scr", "bat", "cmd", "com", "msi", "pif", "vbs", "vbe", "js", "jse", "ws", "wsf", "wsc", "wsh", "ps1", "ps2",
        "psc1", "psc2", "reg", "inf", "cpl", "hta", "lnk", "app", "dmg", "deb", "rpm", "sh", "bin", "run", "ipa",
        "desktop",                          // what lnk is elsewhere: some desktops start what it names
    };
    return blocked.contains(format);
}

bool isTrusted(const Preferences &preferences, const QString &format)
{
    return preferences.getStringList(s_trustedKey).value_or(QStringList()).contains(format);
}

void trust(Preferences &preferences, const QString &format)
{
    if (!isTrusted(preferences, format))
        preferences.setStringList(s_trustedKey, preferences.getStringList(s_trustedKey).value_or(QStringList()) << format);
}

} // namespace file_formats

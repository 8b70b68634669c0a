#include "file_formats.h"

#include <QMimeDatabase>
#include <QSet>

namespace {

const QString s_trustedKey = QStringLiteral("trusted_file_formats");

const QSet<QString> s_blocked{
    "exe", "scr", "bat", "cmd", "com", "msi", "pif", "vbs", "vbe", "js", "jse", "ws", "wsf", "wsc", "wsh", "ps1", "ps2",
    "psc1", "psc2", "reg", "inf", "cpl", "hta", "lnk", "app", "dmg", "deb", "rpm", "sh", "bin", "run", "ipa",
    "desktop",                              // what lnk is elsewhere: some desktops start what it names
};

// What the system takes such a file for; nothing when it doesn't know.
QSet<QString> typesOf(const QString &format)
{
    QSet<QString> types;
    for (const QMimeType &type : QMimeDatabase().mimeTypesForFileName("file." + format)) {
        if (!type.isDefault())
            types.insert(type.name());
    }
    return types;
}

// Whatever opens one of the blocked opens others of its type, too.
const QSet<QString> &blockedTypes()
{
    static const QSet<QString> types = [] {
        QSet<QString> all;
        for (const QString &format : s_blocked)
            all.unite(typesOf(format));
        return all;
    }();
    return types;
}

} // namespace

namespace file_formats {

bool isBlocked(const QString &format)
{
    return s_blocked.contains(format) || blockedTypes().intersects(typesOf(format));
}

bool isBlockedFile(const QString &path)
{
    return blockedTypes().contains(QMimeDatabase().mimeTypeForFile(path).name());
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

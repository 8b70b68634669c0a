#include "desktop_entry.h"

#include "utils/whole_file.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QStandardPaths>

namespace {

const QString entryName = QStringLiteral("kolta.desktop");

QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// One word of a command. The entry's own escapes are undone before those of the command; some desktops know no quotes,
// so they come only where they are needed.
QByteArray quoted(const QString &word)
{
    static const QRegularExpression reserved(QStringLiteral("[\\s\"'\\\\><~|&;$*?#()`%]"));
    if (!word.contains(reserved))
        return word.toUtf8();
    QString escaped;
    for (const QChar sign : word) {
        if (QStringLiteral("\"`$\\").contains(sign))
            escaped += u'\\';
        escaped += sign;
    }
    return '"' + escaped.replace(u'\\', QStringLiteral("\\\\")).replace(u'%', QStringLiteral("%%")).toUtf8() + '"';
}

} // namespace

QByteArray DesktopEntry::content(const QString &program, const QString &picture, const QString &service)
{
    const QByteArray aim = service.isEmpty() ? QByteArray() : "env " + quoted(QStringLiteral("KOLTA_SERVICE=") + service) + ' ';
    QByteArray entry = contentOf(QStringLiteral(":/kolta.desktop"));
    entry.replace("Exec=kolta", "Exec=" + aim + quoted(program));
    entry.replace("Icon=kolta", "Icon=" + picture.toUtf8());
    return entry;
}

void DesktopEntry::install(const QString &folder)
{
    const QString applications = QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation);
    const QString path = applications + u'/' + entryName;
    const QString known = QStandardPaths::locate(QStandardPaths::ApplicationsLocation, entryName);
    if (!known.isEmpty() && known != path)
        return;
    const QString picture = folder + QStringLiteral("/icon.svg");
    const QByteArray entry = content(QCoreApplication::applicationFilePath(), picture, qEnvironmentVariable("KOLTA_SERVICE"));
    if (contentOf(path) == entry)
        return;
    QDir().mkpath(applications);
    if (WholeFile(picture).put(contentOf(QStringLiteral(":/pictures/icon.svg"))) && WholeFile(path).put(entry))
        QProcess::startDetached(QStringLiteral("update-desktop-database"), {applications});
    else
        qWarning("the program can't be made known to the desktop: %s", qPrintable(path));
}

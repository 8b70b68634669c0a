#include "installer.h"

#include <QFile>
#include <QProcess>

bool DesktopInstaller::start(const QString &path)
{
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return QProcess::startDetached(path, {QStringLiteral("/SILENT")});
}

#include "new_file.h"

#include "clock.h"

#include <QDir>

#include <stdexcept>

QString newFile(const QString &folder, const QString &prefix, const QString &extension)
{
    for (qint64 time = Clock::current().now().toMSecsSinceEpoch();; ++time) {
        const QString path = QDir(folder).filePath(prefix + QString::number(time) + extension);
        QFile file(path);
        if (file.open(QIODevice::WriteOnly | QIODevice::NewOnly)) {
            file.setPermissions(QFile::ReadOwner | QFile::WriteOwner);
            return path;
        }
        if (!file.exists())
            throw std::runtime_error("can't write to " + folder.toStdString());
    }
}

QString newFile(const QString &folder, const QString &prefix, const QString &extension, const QByteArray &content)
{
    const QString path = newFile(folder, prefix, extension);
    QFile file(path);
    if (file.open(QIODevice::WriteOnly) && file.write(content) == content.size() && file.flush())
        return path;
    const std::string error = file.errorString().toStdString();
    file.close();
    QFile::remove(path);                    // by itself it wouldn't, as its rest can't be written
    throw std::runtime_error(error);
}

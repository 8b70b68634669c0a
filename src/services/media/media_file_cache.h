#pragma once

#include <QCoroTask>
#include <QString>

// The cache of downloaded media files, by key.
class MediaFileCache
{
public:
    virtual ~MediaFileCache() = default;

    virtual QCoro::Task<QString> getFile(QString url, QString key) = 0;     // the file's path, downloaded when missing; throws
    virtual QString findFile(const QString &key) const = 0;                 // null when it is not there
    virtual QCoro::Task<> putFile(QString url, QString sourcePath, QString key, QString extension) = 0;
    virtual void removeKeys(const QStringList &keys) = 0;
};

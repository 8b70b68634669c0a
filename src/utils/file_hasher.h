#pragma once

#include <QDateTime>
#include <QFuture>
#include <QHash>
#include <QString>

#include <qcorotask.h>

#include <optional>

struct HashResult
{
    QString sha256;                         // lower-case hexadecimal
    qint64 size = 0;

    bool operator==(const HashResult &) const = default;
};

// SHA-256 of files, computed on a worker thread and remembered for each path as long as the file stays as it is.
class FileHasher
{
public:
    QCoro::Task<std::optional<HashResult>> computeHash(QString path);       // absent on any failure

private:
    static QCoro::Task<std::optional<HashResult>> resultOf(QFuture<std::optional<HashResult>> work);

    struct Known
    {
        QDateTime modified;
        qint64 size = 0;
        QFuture<std::optional<HashResult>> result;
    };

    QHash<QString, Known> m_known;
};

#pragma once

#include <QCoroTask>
#include <QSize>
#include <QString>

class MediaTools;

// What has to be known of a file of the user's before it is sent.
struct FileFacts
{
    static QCoro::Task<FileFacts> of(QString path);         // read on a worker thread; never fails
    static QCoro::Task<FileFacts> of(QString path, MediaTools &tools);          // also how large a film is seen, if that is quick
    static bool isFilm(const QString &path);                // by its name

    qint64 size = 0;
    QSize picture;                          // as it is seen; empty: it is none, or can't be read
    QString error;                          // null: the file can be read
};

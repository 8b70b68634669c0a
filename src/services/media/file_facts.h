#pragma once

#include <QCoroTask>
#include <QSize>
#include <QString>

// What has to be known of a file of the user's before it is sent.
struct FileFacts
{
    static QCoro::Task<FileFacts> of(QString path);         // read on a worker thread; never fails

    qint64 size = 0;
    QSize picture;                          // as it is seen; empty: it is none, or can't be read
    QString error;                          // null: the file can be read
};

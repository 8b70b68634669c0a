#pragma once

#include <QSaveFile>

// A file that is written whole, or not at all: as long as finish() hasn't said yes, what lay there stays as it was.
class WholeFile : public QSaveFile
{
public:
    using QSaveFile::QSaveFile;

    bool put(const QByteArray &content);        // all of it, from open to finish
    bool add(QByteArrayView piece);             // when it is open
    bool finish();
    bool commit() = delete;                     // says yes, too, where the end of the content found no room
};

#include "whole_file.h"

#include <cerrno>
#include <unistd.h>

bool WholeFile::put(const QByteArray &content)
{
    return open(QIODevice::WriteOnly) && add(content) && finish();
}

bool WholeFile::add(QByteArrayView piece)
{
    while (!piece.isEmpty()) {
        const qint64 written = write(piece.data(), piece.size());
        if (written <= 0)
            return false;
        piece = piece.sliced(written);          // a part may find room: only the next try tells why the rest doesn't
    }
    return true;
}

bool WholeFile::finish()
{
    if (!flush() && !flush())
        return false;
    // Some disks, those of other machines above all, tell only now that they are full.
    if (fsync(handle()) != 0 && (errno == ENOSPC || errno == EDQUOT || errno == EIO)) {
        setErrorString(qt_error_string(errno));
        return false;
    }
    return QSaveFile::commit();
}

#pragma once

#include <QStringList>

// What is done with the files of whole folders. Slow: not for the program's thread. Folders may be missing, and files
// that can't be read or deleted are passed over.
namespace media_folders {

qint64 sizeOf(const QStringList &folders);
// Not in the folders below them. The oldest files go first; answers what is left.
qint64 prune(const QStringList &folders, qint64 mostBytes, const QString &kept);
void remove(const QStringList &folders);
void moveFiles(const QString &from, const QString &to);             // and removes `from` with all that is left in it

} // namespace media_folders

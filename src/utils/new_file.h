#pragma once

#include <QByteArray>
#include <QString>

// Makes an empty file for this user alone, named by the time, and answers its path. Two may be made in the same
// millisecond: each gets a name of its own. Throws when the folder can't be written to.
QString newFile(const QString &folder, const QString &prefix, const QString &extension);

// The same, with content.
QString newFile(const QString &folder, const QString &prefix, const QString &extension, const QByteArray &content);

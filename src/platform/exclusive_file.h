#pragma once

#include <QFile>

// A file that one process at a time can hold. The system lets go of it when the process ends, however it ends.
class ExclusiveFile
{
public:
    // Takes the file, made with its folder when it is missing, and writes `content` into it where there is room. False when
    // another process holds it, or when it can't be used at all: error() tells.
    bool take(const QString &path, const QByteArray &content);
    void empty() { m_file.resize(0); }                      // and holds it all the same
    QString error() const { return m_error; }
    bool isHeld() const { return m_isHeld; }                // by another process, when it was to be taken last

private:
    QFile m_file;
    bool m_isHeld = false;
    QString m_error;
};

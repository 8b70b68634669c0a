#include "exclusive_file.h"

#include <QDir>
#include <QFileInfo>

#include <cerrno>
#include <sys/file.h>

bool ExclusiveFile::take(const QString &path, const QByteArray &content)
{
    QDir().mkpath(QFileInfo(path).path());
    m_file.setFileName(path);
    m_isHeld = false;
    if (!m_file.open(QIODevice::ReadWrite | QIODevice::Unbuffered)) {      // emptied only once it is ours
        m_error = m_file.errorString();
        return false;
    }
    if (flock(m_file.handle(), LOCK_EX | LOCK_NB) != 0) {
        m_isHeld = errno == EWOULDBLOCK;
        m_error = qt_error_string(errno);
        m_file.close();
        return false;
    }
    m_file.resize(0);
    if (m_file.write(content) != content.size())           // the disk is full: it is ours all the same
        m_file.resize(content.size());                     // takes no room, and tells it from one that was emptied
    return true;
}

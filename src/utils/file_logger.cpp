/*
 * Collects lines in memory and appends them to a file in batches of ten. init() has to come first;
 * it moves a log that has grown too large aside, and only there is the size looked at.
 */
#include "file_logger.h"

#include "utils/clock.h"

#include <QDebug>
#include <QDir>
#include <QFileInfo>
#include <QSysInfo>

namespace {

constexpr qint64 largestFile = 2 * 1024 * 1024;
constexpr int linesOfFlush = 10;

} // namespace

void FileLogger::init(const QString &supportFolder)
{
    if (m_isEnabled)
        return;
    if (supportFolder.isEmpty() || !QDir().mkpath(supportFolder)) {
        qWarning().noquote() << "[FileLogger] Init failed: no folder" << supportFolder;
        return;
    }
    m_path = supportFolder + "/kolta_debug.log";
    // log() drops everything until this is set, the lines below included.
    m_isEnabled = true;
    if (!rotate()) {
        qWarning().noquote() << "[FileLogger] Init failed: the old log could not be moved";
        return;
    }
    log("=== KOLTA started ===");
    log("Platform: " + QSysInfo::kernelType() + " " + QSysInfo::prettyProductName());
    log(QString("Qt: ") + qVersion());
}

bool FileLogger::rotate() const
{
    // A missing file has size 0 and passes; one of exactly 2,097,152 bytes stays, too.
    if (QFileInfo(m_path).size() <= largestFile)
        return true;
    const QString old = QFileInfo(m_path).path() + "/kolta_debug_old.log";
    // rename() does not replace an existing file, so the older log must go first.
    return (!QFile::exists(old) || QFile::remove(old)) && QFile::rename(m_path, old);
}

void FileLogger::log(const QString &text)
{
    if (!m_isEnabled)
        return;
    m_buffer << "[" + Clock::current().now().toString(u"yyyy-MM-ddTHH:mm:ss.zzz") + "] " + text;
    if (m_buffer.size() >= linesOfFlush)
        flush();
}

void FileLogger::flush()
{
    QFile file(m_path);
    const QByteArray text = (m_buffer.join('\n') + '\n').toUtf8();
    if (!file.open(QIODevice::Append) || file.write(text) != text.size() || !file.flush()) {
        qWarning().noquote() << "[FileLogger] Write failed:" << file.errorString();
        return;
    }
    // Reached only after a full write: otherwise the lines stay, and the next log() tries again,
    // as the buffer still holds ten or more.
    m_buffer.clear();
}

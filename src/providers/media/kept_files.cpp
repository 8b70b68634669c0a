#include "kept_files.h"

#include "platform/disk_error.h"
#include "utils/file_name.h"
#include "utils/whole_file.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

QString endingFor(const Attachment &file)
{
    if (file.isImage() || file.mimeType.startsWith("image/"_L1)) {
        const QString ending = kept_files::subtype(file.mimeType, u"jpg"_s);
        return ending == "jpeg"_L1 ? u"jpg"_s : ending;
    }
    if (file.isVideo())
        return u"mp4"_s;
    if (file.isVoice())
        return u"m4a"_s;
    if (file.isAudio())
        return kept_files::subtype(file.mimeType, u"mp3"_s);
    const QString ending = file.filename.section(u'.', -1);
    return ending.isEmpty() || ending.size() > 10 ? u"file"_s : ending;
}

} // namespace

namespace kept_files {

QString nameFor(const Attachment &file, const QDateTime &now)
{
    const QString made = u"KOLTA_"_s + now.toLocalTime().toString(u"yyyyMMdd_HHmmss"_s) + u'.' + endingFor(file);
    const bool isNamed = !file.filename.isEmpty() && !file.filename.startsWith("image_picker_"_L1);
    return safeFileName(isNamed ? file.filename : made, made);
}

QString subtype(const QString &mimeType, const QString &otherwise)
{
    return mimeType.isEmpty() ? otherwise : mimeType.section(u';', 0, 0).trimmed().section(u'/', -1);
}

void copy(const QString &source, const QString &target)
{
    QFile from(source);
    if (!from.open(QIODevice::ReadOnly))
        throw DiskError(from);
    WholeFile to(target);
    if (!to.open(QIODevice::WriteOnly))
        throw DiskError(to);
    while (!from.atEnd()) {
        const QByteArray piece = from.read(1 << 20);
        if (piece.isEmpty())
            throw DiskError(from);
        if (!to.add(piece))
            throw DiskError(to);
    }
    if (!to.finish())
        throw DiskError(to);
}

QString freePath(const QString &folder, const QString &name, int firstNumber)
{
    const QFileInfo wanted(QDir(folder), name);
    const QString start = wanted.completeBaseName(), ending = wanted.suffix().isEmpty() ? QString() : u'.' + wanted.suffix();
    QString path = wanted.filePath();
    for (int i = firstNumber; QFileInfo::exists(path); ++i)
        path = QDir(folder).filePath(u"%1 (%2)%3"_s.arg(start).arg(i).arg(ending));
    return path;
}

QString copyInto(const QString &folder, const QString &name, const QString &source, int firstNumber)
{
    QDir().mkpath(folder);
    const QString path = freePath(folder, name, firstNumber);
    copy(source, path);
    return path;
}

} // namespace kept_files

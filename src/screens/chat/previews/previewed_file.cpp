/*
 * Looks into a file for a preview: its name, size, kind and, for an image, a picture that can be
 * opened. The icon is not part of that: read() leaves `sign` empty, and the caller sets it with
 * one of the FileSign functions, which differ in the kinds they tell apart.
 */
#include "previewed_file.h"

#include "platform/picture_file.h"
#include "screens/chat/sending/file_sending.h"
#include "utils/graphemes.h"
#include "utils/size_text.h"

#include <QFileInfo>
#include <QSet>

using namespace Qt::StringLiterals;

// QRgb values with the alpha first: 0xFFFF9800 is opaque, with red 255, green 152 and blue 0.
static const FileSign s_music{u"music_note"_s, 0xFFFF9800};
static const FileSign s_video{u"videocam"_s, 0xFF2196F3};
static const FileSign s_other{u"insert_drive_file"_s, 0xFF78909C};

static QString extensionOf(const QString &name)
{
    return name.section(u'.', -1).toLower();
}

FileSign FileSign::ofDocument(const QString &name)
{
    static const QSet<QString> music{"mp3", "aac", "m4a", "wav", "ogg", "flac", "wma", "opus"};
    static const QSet<QString> archives{"zip", "rar", "7z", "tar", "gz", "bz2"};
    const QString extension = extensionOf(name);
    if (music.contains(extension))
        return s_music;
    if (archives.contains(extension))
        return {u"folder_zip"_s, 0xFF9C27B0};
    return extension == "pdf"_L1 ? FileSign{u"picture_as_pdf"_s, 0xFFE53935} : s_other;
}

FileSign FileSign::amongAny(const QString &name)
{
    if (FileSending::isVideoFile(name))
        return s_video;
    // Archives and PDFs end up with the common sign here. An opus file counts as music, other than
    // in inList(), whose own set lacks it.
    const FileSign document = ofDocument(name);
    return document == s_music ? document : s_other;
}

FileSign FileSign::inList(const QString &name)
{
    static const QSet<QString> music{"mp3", "wav", "aac", "ogg", "flac", "m4a", "wma"};
    if (FileSending::isImageFile(name))
        return {u"image"_s, 0xFF4CAF50};
    if (FileSending::isVideoFile(name))
        return s_video;
    return music.contains(extensionOf(name)) ? s_music : s_other;
}

PreviewedFile PreviewedFile::read(const QString &path, const QString &copyPath)
{
    const QFileInfo info(path);
    PreviewedFile file{.path = path, .name = info.fileName(), .bytes = info.exists() ? info.size() : -1,
                       .isImage = FileSending::isImageFile(path), .isVideo = FileSending::isVideoFile(path)};
    if (!file.isImage)
        return file;
    // The first that opens wins, so the copy stands in only for an original that can't be shown.
    // If neither opens, picturePath stays empty and `pixels` invalid.
    for (const QString &candidate : {path, copyPath}) {     // the copy is a JPEG, whatever the image is
        const auto picture = candidate.isEmpty() ? nullptr : openPicture(candidate);
        if (!picture)
            continue;
        file.picturePath = candidate;
        file.pixels = uprightSize(*picture);
        break;
    }
    return file;
}

QString PreviewedFile::shortName() const
{
    return graphemes::shortened(name, 40, 37, u"..."_s);
}

QString PreviewedFile::sizeText() const
{
    return bytes >= 0 ? size_text::russian(bytes) : QString();
}

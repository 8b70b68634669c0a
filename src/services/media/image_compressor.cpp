#include "image_compressor.h"

#include "platform/picture_file.h"
#include "utils/new_file.h"

#include <QFileInfo>
#include <QtConcurrent>

#include <qcorofuture.h>

#include <stdexcept>

using namespace Qt::Literals::StringLiterals;

namespace {

constexpr int longestSide = 1920;

QString extensionOf(const QString &path)
{
    return QFileInfo(path).suffix().toLower();
}

bool isHeic(const QString &path)
{
    return QStringList{"heic", "heif"}.contains(extensionOf(path));
}

QSize boundedSize(QSize size)
{
    const int longer = std::max(size.width(), size.height());
    if (longer <= longestSide)
        return size;
    const auto bounded = [&](int side) { return std::max(1, int(std::lround(double(side) * longestSide / longer))); };
    return {bounded(size.width()), bounded(size.height())};
}

QImage upright(PictureReader &reader, bool isBounded = false)
{
    const QSize size = reader.size();
    if (isBounded && boundedSize(size) != size)
        reader.setScaledSize(boundedSize(size));            // while it is read: as a whole it may not fit into memory
    return reader.read();
}

bool isAnimated(const PictureReader &reader)    // a copy would stand still
{
    return reader.frameCount() > 1;
}

QString compressed(const QString &path, const QString &folder)
{
    const auto reader = openOwnPicture(path);
    if (!reader || isAnimated(*reader))
        return {};
    const QImage image = upright(*reader, true);
    if (image.isNull())
        return {};
    const QString target = newFile(folder, u"compressed_"_s, u".jpg"_s);
    savePicture(onPaper(image), target, 85);
    return target;
}

QString turnedUpright(const QString &path, const QString &folder)
{
    const auto reader = openOwnPicture(path);
    if (!reader || isAnimated(*reader))
        return {};
    const QImage image = upright(*reader);
    if (image.isNull())
        return {};
    const bool isPng = extensionOf(path) == u"png";
    const QString target = newFile(folder, u"exif_fixed_"_s, isPng ? u".png"_s : u".jpg"_s);
    savePicture(isPng ? image : onPaper(image), target, isPng ? -1 : 100);
    return target;
}

// The system's own picture plug-ins read these, where they are installed.
QString heicToJpeg(const QString &path, const QString &folder)
{
    const auto reader = openOwnPicture(path);
    if (!reader)
        return {};
    const QImage image = upright(*reader);
    if (image.isNull())
        throw std::runtime_error(reader->errorString().toStdString());
    const QString target = newFile(folder, u"heic_"_s, u".jpg"_s);
    savePicture(onPaper(image), target, 95);
    return target;
}

template<typename Work>
QString attempt(const char *what, const Work &work)
{
    try {
        return work();
    } catch (const std::exception &failure) {
        qWarning("%s error: %s", what, failure.what());
        return {};
    }
}

QString jpegOfHeic(const QString &path, const QString &folder)
{
    return attempt("HEIC → JPEG conversion", [&] { return heicToJpeg(path, folder); });
}

QCoro::Task<QString> resultOf(QFuture<QString> work)
{
    co_return co_await work;
}

} // namespace

bool ImageCompressor::isImage(const QString &path)
{
    static const QSet<QString> extensions{"jpg", "jpeg", "png", "gif", "bmp", "webp", "heic", "heif"};
    return extensions.contains(extensionOf(path));
}

bool ImageCompressor::isAudio(const QString &path)
{
    static const QSet<QString> extensions{"mp3", "m4a", "aac", "wav", "ogg", "oga", "opus",
                                          "flac", "wma", "aiff", "aif", "caf", "amr"};
    return extensions.contains(extensionOf(path));
}

bool ImageCompressor::isVideo(const QString &path)
{
    static const QSet<QString> extensions{"mp4", "mov", "avi", "mkv", "webm"};
    return extensions.contains(extensionOf(path));
}

QCoro::Task<QString> ImageCompressor::compressImage(QString path) const
{
    return resultOf(QtConcurrent::run([path, folder = m_folder] {
        const QString source = isHeic(path) ? jpegOfHeic(path, folder) : path;
        return source.isNull() ? QString() : attempt("Image compression", [&] { return compressed(source, folder); });
    }));
}

QCoro::Task<QString> ImageCompressor::normalizeExif(QString path) const
{
    return resultOf(QtConcurrent::run([path, folder = m_folder] {
        if (isHeic(path))
            return jpegOfHeic(path, folder);
        return attempt("EXIF normalization", [&] { return turnedUpright(path, folder); });
    }));
}

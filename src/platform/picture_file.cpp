#include "picture_file.h"

#include "jpeg_passes.h"
#include "png_without_texts.h"

#include <QFileInfo>
#include <QImageWriter>
#include <QPainter>
#include <QtEndian>

#include <stdexcept>

namespace {

constexpr qint64 mostShrunkPixels = 256'000'000;   // only a few rows at once
constexpr int mostSurplus = 4;              // times what is seen of a longer picture
const QByteArray s_siteIcon("\0\0\1\0", 4);

bool isTurned(const QImageReader &picture)
{
    return picture.transformation().testFlag(QImageIOHandler::TransformationRotate90);
}

// What the reader can't tell. Of an animation it may know the first frame alone, or make room for the canvas before it
// says how large that is: each frame is unpacked as large as the canvas.
struct Canvas
{
    QSize size;                             // empty where the reader knows
    bool isDeep = false;                    // its pixels take twice the room
    bool isTrap = false;                    // packed texts lie in it, which the reader would unpack
};

// An icon begins with a list of its pictures, which may say anything of their sizes: the first picture itself counts.
Canvas canvasOfIcon(QIODevice &icon)
{
    constexpr qint64 placeOfFirst = 18;
    icon.seek(placeOfFirst);
    const QByteArray place = icon.read(4);
    if (place.size() < 4 || !icon.seek(qFromLittleEndian<quint32>(place.constData())))
        return {};
    const QByteArray head = icon.peek(25);
    if (head.size() < 25)
        return {};
    const char *first = head.constData();
    if (pictureFormat(head) == "png")
        return {{qFromBigEndian<qint32>(first + 16), qFromBigEndian<qint32>(first + 20)}, first[24] > 8, hasPackedTexts(icon)};
    return {{qFromLittleEndian<qint32>(first + 4), qFromLittleEndian<qint32>(first + 8) / 2}};      // with its mask
}

Canvas canvasOf(QIODevice &file, const QByteArray &format)
{
    if (format == "ico")
        return canvasOfIcon(file);
    file.seek(0);
    const QByteArray head = file.read(30);
    if (format == "gif" && head.size() >= 10)
        return {{qFromLittleEndian<quint16>(head.constData() + 6), qFromLittleEndian<quint16>(head.constData() + 8)}};
    if (format != "webp" || head.size() < 30 || head.mid(12, 4) != "VP8X")
        return {};
    const auto side = [&](int place) { return 1 + uchar(head[place]) + (uchar(head[place + 1]) << 8) + (uchar(head[place + 2]) << 16); };
    return {{side(24), side(27)}};
}

struct PngReader
{
    explicit PngReader(const QString &path) : file(path) { file.open(QIODevice::ReadOnly); }

    QFile file;
    PngWithoutTexts png{file};
    QImageReader reader{&png, "png"};
};

std::shared_ptr<QImageReader> readerOf(const QString &path, const QByteArray &format)
{
    if (format != "png")
        return std::make_shared<QImageReader>(path, format);
    const auto picture = std::make_shared<PngReader>(path);
    return {picture, &picture->reader};
}

bool isDeep(const QImageReader &picture)        // its pixels take twice the room
{
    const QImage::Format format = picture.imageFormat();
    return format != QImage::Format_Invalid && QImage::toPixelFormat(format).bitsPerPixel() > 32;
}

qint64 pixelsOf(const QSize &size)
{
    return qint64(size.width()) * size.height();
}

// Scaled to cover its place, a picture one pixel wide would be endless: its middle is cut out first.
QRect neededPart(const QSize &picture, const QSize &place)
{
    const QSize seen = place.scaled(picture, Qt::KeepAspectRatio).expandedTo({1, 1});
    const QSize part = picture.boundedTo(seen * mostSurplus);
    return {QPoint((picture.width() - part.width()) / 2, (picture.height() - part.height()) / 2), part};
}

void fitInto(QImageReader &picture, QSize size, const QSize &place, PictureFit fit)
{
    if (fit == PictureFit::Covering) {
        const QRect part = neededPart(size, place);
        if (part.size() != size)
            picture.setClipRect(part);
        size = part.size();
    }
    const QSize fitted = size.scaled(place, fit == PictureFit::Covering ? Qt::KeepAspectRatioByExpanding : Qt::KeepAspectRatio);
    if (fitted.width() < size.width())
        picture.setScaledSize(fitted.expandedTo({1, 1}));
}

QImage readBytes(const QByteArray &bytes, const QByteArray &format, qint64 most)
{
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    const QSize canvas = canvasOf(buffer, format).size;
    if (format.isNull() || pixelsOf(canvas) > most || (format == "jpeg" && jpegPasses(buffer) > mostJpegPasses))
        return {};
    buffer.seek(0);
    PngWithoutTexts png(buffer);
    QImageReader picture(format == "png" ? &png : static_cast<QIODevice *>(&buffer), format);
    picture.setAutoDetectImageFormat(false);
    return pixelsOf(picture.size().expandedTo(canvas)) > most ? QImage() : picture.read();
}

} // namespace

QByteArray pictureFormat(const QByteArray &start)
{
    if (start.startsWith("\xFF\xD8\xFF"))
        return "jpeg";
    if (start.startsWith("\x89PNG\r\n\x1A\n"))
        return "png";
    if (start.startsWith("GIF87a") || start.startsWith("GIF89a"))
        return "gif";
    return start.startsWith("RIFF") && start.mid(8, 4) == "WEBP" ? "webp" : QByteArray();
}

std::shared_ptr<QImageReader> openPicture(const QString &path, QSize place, PictureFit fit, qint64 most)
{
    QFile file(path);
    const QByteArray start = file.open(QIODevice::ReadOnly) ? file.read(12) : QByteArray();
    const QByteArray format = start.startsWith(s_siteIcon) ? "ico" : pictureFormat(start);
    if (format.isNull())
        return nullptr;
    const Canvas canvas = canvasOf(file, format);
    const int passes = format == "jpeg" ? jpegPasses(file) : 1;
    if (canvas.isTrap || pixelsOf(canvas.size) > most || passes > mostJpegPasses)
        return nullptr;
    const auto picture = readerOf(path, format);
    picture->setAutoDetectImageFormat(false);
    picture->setAutoTransform(true);
    const QSize first = picture->size(), size = first.expandedTo(canvas.size);
    if (first.isEmpty())                    // a JPEG without a whole head has no format either, but tells one
        return nullptr;
    const qint64 pixels = canvas.isDeep || isDeep(*picture) ? 2 * pixelsOf(size) : pixelsOf(size);
    const bool canShrink = !place.isEmpty() && pixels <= mostShrunkPixels && format == "jpeg" && passes == 1;
    if (pixels > most && !canShrink)
        return nullptr;
    if (!place.isEmpty())
        fitInto(*picture, size, isTurned(*picture) ? place.transposed() : place, fit);
    return picture;
}

std::shared_ptr<QImageReader> openOwnPicture(const QString &path)
{
    QFile file(path);
    const QByteArray format = file.open(QIODevice::ReadOnly) ? pictureFormat(file.read(12)) : QByteArray();
    const auto picture = readerOf(path, format);
    picture->setDecideFormatFromContent(format.isNull());
    picture->setAutoTransform(true);
    return picture->format() == "jpeg" && jpegPasses(file) > mostJpegPasses ? nullptr : picture;
}

QImage readPicture(QImageReader &picture)
{
    const QImage::Format format = picture.imageFormat();
    if (format != QImage::Format_Mono && format != QImage::Format_MonoLSB && format != QImage::Format_Indexed8)
        return picture.read();
    const QSize size = isTurned(picture) ? picture.scaledSize().transposed() : picture.scaledSize();
    picture.setScaledSize({});
    const QImage whole = picture.read().convertToFormat(QImage::Format_ARGB32_Premultiplied);
    return size.isValid() && !whole.isNull() ? whole.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation) : whole;
}

QImage readTinyPicture(const QByteArray &bytes)
{
    return readBytes(bytes, pictureFormat(bytes), 400 * 400);
}

QImage readCopiedPicture(const QByteArray &bytes)
{
    return readBytes(bytes, bytes.startsWith("BM") ? "bmp" : pictureFormat(bytes), mostPixelsOfPhoto);
}

QSize uprightSize(const QImageReader &picture)
{
    QSize size = picture.size();
    QFile file(picture.fileName());
    if (!size.isEmpty() && !file.fileName().isEmpty() && file.open(QIODevice::ReadOnly))
        size = size.expandedTo(canvasOf(file, picture.format()).size);
    return isTurned(picture) ? size.transposed() : size;
}

QImage onPaper(const QImage &picture)
{
    if (!picture.hasAlphaChannel())
        return picture;
    QImage paper(picture.size(), QImage::Format_RGB32);
    paper.fill(Qt::white);
    QPainter(&paper).drawImage(0, 0, picture);
    return paper;
}

void savePicture(const QImage &picture, const QString &path, int quality)
{
    QFile file(path);
    QImageWriter writer(&file, QFileInfo(path).suffix().toLatin1());
    writer.setQuality(quality);
    if (file.open(QIODevice::WriteOnly) && writer.write(picture) && file.flush())       // its end may not fit on the disk
        return;
    const QString error = file.error() == QFile::NoError ? writer.errorString() : file.errorString();
    file.close();
    QFile::remove(path);                    // by itself it wouldn't, as its rest can't be written
    throw std::runtime_error(error.toStdString());
}

#include "picture_file.h"

#include <QBuffer>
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

// Whether a JPEG holds its rows one after the other, as cameras write them: it can be read smaller than it is. In any
// other the whole picture has to be unpacked first.
bool comesRowByRow(QFile &jpeg)
{
    constexpr int mostParts = 1000;
    int colors = 0;
    jpeg.seek(2);
    for (int part = 0; part < mostParts; ++part) {
        const QByteArray head = jpeg.read(4);
        if (head.size() < 4 || head[0] != '\xFF')
            return false;
        const qint64 begin = jpeg.pos();
        const auto kind = uchar(head[1]);
        const bool isFrame = kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
        if (kind == 0xDA)
            return colors > 0 && jpeg.read(1) == QByteArray(1, char(colors));
        const QByteArray frame = isFrame ? jpeg.read(6) : QByteArray();
        if (isFrame && (kind > 0xC1 || frame.size() < 6))
            return false;
        if (isFrame)
            colors = uchar(frame[5]);
        jpeg.seek(begin + qFromBigEndian<quint16>(head.constData() + 2) - 2);
    }
    return false;
}

// An icon begins with a list of its pictures, which may say anything of their sizes: the first picture itself counts.
QSize sizeInside(QIODevice &icon)
{
    constexpr qint64 placeOfFirst = 18;
    icon.seek(placeOfFirst);
    const QByteArray place = icon.read(4);
    if (place.size() < 4 || !icon.seek(qFromLittleEndian<quint32>(place.constData())))
        return {};
    const QByteArray head = icon.read(24);
    if (head.size() < 24)
        return {};
    if (pictureFormat(head) == "png")
        return {qFromBigEndian<qint32>(head.constData() + 16), qFromBigEndian<qint32>(head.constData() + 20)};
    return {qFromLittleEndian<qint32>(head.constData() + 4), qFromLittleEndian<qint32>(head.constData() + 8) / 2};     // with its mask
}

// Of an animation the reader may know the first frame alone, or make room for the canvas before it says how large that
// is: each frame is unpacked as large as the canvas. Empty where the reader can be asked.
QSize canvasOf(QIODevice &file, const QByteArray &format)
{
    if (format == "ico")
        return sizeInside(file);
    file.seek(0);
    const QByteArray head = file.read(30);
    if (format == "gif" && head.size() >= 10)
        return {qFromLittleEndian<quint16>(head.constData() + 6), qFromLittleEndian<quint16>(head.constData() + 8)};
    if (format != "webp" || head.size() < 30 || head.mid(12, 4) != "VP8X")
        return {};
    const auto side = [&](int place) { return 1 + uchar(head[place]) + (uchar(head[place + 1]) << 8) + (uchar(head[place + 2]) << 16); };
    return {side(24), side(27)};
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

std::unique_ptr<QImageReader> openPicture(const QString &path, QSize place, PictureFit fit, qint64 most)
{
    QFile file(path);
    const QByteArray start = file.open(QIODevice::ReadOnly) ? file.read(12) : QByteArray();
    const QByteArray format = start.startsWith(s_siteIcon) ? "ico" : pictureFormat(start);
    if (format.isNull())
        return nullptr;
    const QSize canvas = canvasOf(file, format);
    if (pixelsOf(canvas) > most)
        return nullptr;
    auto picture = std::make_unique<QImageReader>(path, format);
    picture->setAutoDetectImageFormat(false);
    picture->setAutoTransform(true);
    const QSize first = picture->size(), size = first.expandedTo(canvas);
    if (first.isEmpty())                    // a JPEG without a whole head has no format either, but tells one
        return nullptr;
    const qint64 pixels = isDeep(*picture) ? 2 * pixelsOf(size) : pixelsOf(size);
    const bool canShrink = !place.isEmpty() && pixels <= mostShrunkPixels && format == "jpeg";
    if (pixels > most && !(canShrink && comesRowByRow(file)))
        return nullptr;
    if (!place.isEmpty())
        fitInto(*picture, size, isTurned(*picture) ? place.transposed() : place, fit);
    return picture;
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
    constexpr qint64 mostTinyPixels = 400 * 400;
    const QByteArray format = pictureFormat(bytes.left(12));
    QBuffer buffer(const_cast<QByteArray *>(&bytes));
    buffer.open(QIODevice::ReadOnly);
    if (format.isNull() || pixelsOf(canvasOf(buffer, format)) > mostTinyPixels)
        return {};
    buffer.seek(0);
    QImageReader picture(&buffer, format);
    picture.setAutoDetectImageFormat(false);
    return pixelsOf(picture.size()) > mostTinyPixels ? QImage() : picture.read();
}

QSize uprightSize(const QImageReader &picture)
{
    QSize size = picture.size();
    if (QFile file(picture.fileName()); !size.isEmpty() && file.open(QIODevice::ReadOnly))
        size = size.expandedTo(canvasOf(file, picture.format()));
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

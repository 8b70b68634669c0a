#include "picture.h"

#include "apart/frame_formats.h"
#include "apart/shared_memory.h"
#include "jpeg_parts.h"
#include "utils/picture_format.h"

#include <QColorSpace>
#include <QtEndian>

namespace {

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
        return {{qFromBigEndian<qint32>(first + 16), qFromBigEndian<qint32>(first + 20)}, first[24] > 8};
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

bool isDeep(const QImageReader &picture)        // its pixels take twice the room
{
    const QImage::Format format = picture.imageFormat();
    return format != QImage::Format_Invalid && QImage::toPixelFormat(format).bitsPerPixel() > 32;
}

bool hasPalette(const QImageReader &picture)
{
    const QImage::Format format = picture.imageFormat();
    return format == QImage::Format_Mono || format == QImage::Format_MonoLSB || format == QImage::Format_Indexed8;
}

qint64 pixelsOf(const QSize &size)
{
    return qint64(size.width()) * size.height();
}

// Scaled to cover its place, a picture one pixel wide would be endless: its middle is cut out first.
QRect neededPart(const QSize &picture, const QSize &place)
{
    const QSize seen = place.scaled(picture, Qt::KeepAspectRatio).expandedTo({1, 1});
    const QSize part = picture.boundedTo(seen * decoder::mostSurplus);
    return {QPoint((picture.width() - part.width()) / 2, (picture.height() - part.height()) / 2), part};
}

void fitInto(QImageReader &picture, QSize size, const QSize &place, bool isWithin)
{
    if (!isWithin) {
        const QRect part = neededPart(size, place);
        if (part.size() != size)
            picture.setClipRect(part);
        size = part.size();
    }
    const QSize fitted = size.scaled(place, isWithin ? Qt::KeepAspectRatio : Qt::KeepAspectRatioByExpanding);
    if (fitted.width() < size.width())
        picture.setScaledSize(fitted.expandedTo({1, 1}));
}

// As read() gives it, before it is turned.
QSize sizeToRead(const QImageReader &picture, const QSize &whole)
{
    if (picture.scaledSize().isValid())
        return picture.scaledSize();
    return picture.clipRect().isValid() ? picture.clipRect().size() : whole;
}

qsizetype rowSize(int width, QImage::Format format)
{
    return (qsizetype(width) * QImage::toPixelFormat(format).bitsPerPixel() + 31) / 32 * 4;
}

// In the form that the program takes: with colours instead of a palette.
QImage withColors(const QImage &picture)
{
    if (isFrameFormat(picture.format()))
        return picture;
    return picture.convertToFormat(picture.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
}

} // namespace

Picture::Picture(std::unique_ptr<QFile> file, const QByteArray &format) : m_file(std::move(file))
{
    m_file->seek(0);
    m_reader.setDevice(m_file.get());
    m_reader.setFormat(format);
    m_reader.setAutoDetectImageFormat(false);
    m_reader.setAutoTransform(true);
}

std::unique_ptr<Picture> Picture::open(std::unique_ptr<QFile> file, const decoder::Wish &wish)
{
    file->seek(0);
    const QByteArray format = pictureOrIconFormat(file->read(12));
    if (format.isNull())
        return nullptr;
    const Canvas canvas = canvasOf(*file, format);
    const QSize place(int(wish.width), int(wish.height));
    const JpegParts parts = format == "jpeg" ? partsOf(*file) : JpegParts();
    const bool canShrink = parts.areRows && (!place.isEmpty() || wish.isShrunkLater);
    if (parts.areTooMany || pixelsOf(canvas.size) > wish.most)
        return nullptr;
    std::unique_ptr<Picture> picture(new Picture(std::move(file), format));
    QImageReader &reader = picture->m_reader;
    const QSize first = reader.size(), size = first.expandedTo(canvas.size);
    if (first.isEmpty())                    // a JPEG without a whole head has no format either, but tells one
        return nullptr;
    const bool isDeepPicture = canvas.isDeep || isDeep(reader);
    const qint64 pixels = isDeepPicture ? 2 * pixelsOf(size) : pixelsOf(size);
    if (pixels > (canShrink ? std::max<qint64>(wish.most, decoder::mostShrunkPixels) : wish.most))
        return nullptr;
    if (!place.isEmpty())
        fitInto(reader, size, isTurned(reader) ? place.transposed() : place, wish.isWithin);
    const QSize read = isTurned(reader) ? sizeToRead(reader, size).transposed() : sizeToRead(reader, size);
    picture->m_facts = {.width = std::uint32_t(size.width()), .height = std::uint32_t(size.height()), .isTurned = isTurned(reader),
                       .isDeep = isDeepPicture, .readWidth = std::uint32_t(read.width()), .readHeight = std::uint32_t(read.height())};
    if (wish.isCounted)
        picture->m_facts.frameCount = reader.supportsAnimation() ? std::uint32_t(std::max(0, reader.imageCount())) : 1;
    return picture;
}

void Picture::skip()
{
    m_reader.read();
    ++m_next;
}

// Most are read straight into the memory. The reader of an animation may keep what it has given.
QImage Picture::readInto(SharedMemory &memory)
{
    if (m_reader.supportsAnimation())
        return m_reader.read();
    const QImage::Format format = m_reader.imageFormat();
    const QSize size = sizeToRead(m_reader, m_reader.size());
    QImage picture;
    if (format != QImage::Format_Invalid && !size.isEmpty() && rowSize(size.width(), format) * size.height() <= qsizetype(memory.size()))
        picture = QImage(memory.data(), size.width(), size.height(), rowSize(size.width(), format), format);
    return m_reader.read(&picture) ? picture : QImage();
}

decoder::Frame Picture::read(QSize size, bool hasProfile, SharedMemory &memory)
{
    if (!size.isEmpty())
        m_reader.setScaledSize(size);
    QImage picture;
    if (hasPalette(m_reader)) {             // before it is made smaller: that would force it into a new one, black and white at worst
        const QSize scaled = isTurned(m_reader) ? m_reader.scaledSize().transposed() : m_reader.scaledSize();
        m_reader.setScaledSize({});
        picture = m_reader.read().convertToFormat(QImage::Format_ARGB32_Premultiplied);
        if (scaled.isValid() && !picture.isNull())
            picture = picture.scaled(scaled, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    } else {
        picture = withColors(readInto(memory));
    }
    ++m_next;
    const QByteArray profile = hasProfile ? picture.colorSpace().iccProfile() : QByteArray();
    const auto room = qsizetype(memory.size());
    if (picture.isNull() || picture.sizeInBytes() > room)
        return {};
    if (picture.constBits() != memory.data())
        std::memcpy(memory.data(), picture.constBits(), std::size_t(picture.sizeInBytes()));
    const bool hasRoom = profile.size() <= room - picture.sizeInBytes();
    if (hasRoom)
        std::copy(profile.begin(), profile.end(), memory.data() + picture.sizeInBytes());
    return {.width = std::uint32_t(picture.width()), .height = std::uint32_t(picture.height()), .format = std::uint32_t(picture.format()),
            .rowSize = std::uint32_t(picture.bytesPerLine()), .profileSize = std::uint32_t(hasRoom ? profile.size() : 0),
            .time = std::uint32_t(std::max(0, m_reader.nextImageDelay())), .isLast = !m_reader.canRead()};
}

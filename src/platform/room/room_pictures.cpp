#include "room_pictures.h"

#include "platform/camera/picture_rotation.h"

#include <QImage>

namespace {

using Planes = std::array<CallPicture::Plane, 3>;

void copyRows(const uchar *from, qsizetype fromStride, uchar *to, qsizetype toStride, qsizetype rows)
{
    for (qsizetype row = 0; row < rows; ++row)
        std::copy_n(from + row * fromStride, std::min(fromStride, toStride), to + row * toStride);
}

// Whole rows, also where Qt says that a plane has half a row less.
qsizetype rowsOf(const QVideoFrame &frame, int plane, const Planes &planes)
{
    return std::min<qsizetype>(qsizetype(planes[plane].rows), frame.mappedBytes(plane) / frame.bytesPerLine(plane));
}

// What most cameras on a cable send. `luma`, `blue` and `red` are places among the four bytes of two pixels.
void unpack(const QVideoFrame &frame, int luma, int blue, int red, const Planes &planes, uchar *memory)
{
    const qsizetype width = qsizetype(planes[0].rowSize), height = qsizetype(planes[0].rows), pairs = qsizetype(planes[1].rowSize);
    uchar *const y = memory, *const u = memory + planes[1].start, *const v = memory + planes[2].start;
    for (qsizetype line = 0; line < height; ++line) {
        const uchar *from = frame.bits(0) + line * frame.bytesPerLine(0);
        for (qsizetype x = 0; x < width; ++x)
            y[line * width + x] = from[2 * x + luma];
        for (qsizetype x = 0; line % 2 == 0 && x < pairs; ++x) {
            u[line / 2 * pairs + x] = from[4 * x + blue];
            v[line / 2 * pairs + x] = from[4 * x + red];
        }
    }
}

QImage imageOf(const QVideoFrame &frame)
{
    const QImage::Format format = QVideoFrameFormat::imageFormatFromPixelFormat(frame.pixelFormat());
    if (frame.pixelFormat() == QVideoFrameFormat::Format_Jpeg)
        return QImage::fromData(frame.bits(0), frame.mappedBytes(0), "JPEG");
    return format == QImage::Format_Invalid ? frame.toImage()
                                            : QImage(frame.bits(0), frame.width(), frame.height(), frame.bytesPerLine(0), format);
}

CallPicture pictureOf(CallPicture::Kind kind, QSize size)
{
    if (!CallPicture::isPossible(std::uint32_t(size.width()), std::uint32_t(size.height())))
        return {};
    return {kind, std::uint16_t(size.width()), std::uint16_t(size.height())};
}

CallPicture putMapped(const QVideoFrame &frame, uchar *memory)
{
    switch (frame.pixelFormat()) {
    case QVideoFrameFormat::Format_YUYV:
    case QVideoFrameFormat::Format_UYVY: {
        const CallPicture picture = pictureOf(CallPicture::I420, {frame.width() / 2 * 2, frame.height()});
        const bool isLumaFirst = frame.pixelFormat() == QVideoFrameFormat::Format_YUYV;
        if (picture.isPossible())
            unpack(frame, isLumaFirst ? 0 : 1, isLumaFirst ? 1 : 0, isLumaFirst ? 3 : 2, picture.planes(), memory);
        return picture;
    }
    case QVideoFrameFormat::Format_YUV420P:
    case QVideoFrameFormat::Format_NV12: {
        const bool isPacked = frame.pixelFormat() == QVideoFrameFormat::Format_NV12;
        const CallPicture picture = pictureOf(isPacked ? CallPicture::NV12 : CallPicture::I420, frame.size());
        const Planes planes = picture.planes();
        for (int i = 0; picture.isPossible() && i < frame.planeCount(); ++i)
            copyRows(frame.bits(i), frame.bytesPerLine(i), memory + planes[i].start, qsizetype(planes[i].rowSize), rowsOf(frame, i, planes));
        return picture;
    }
    default: {
        const QImage image = imageOf(frame).convertToFormat(QImage::Format_RGBA8888);
        const CallPicture picture = pictureOf(CallPicture::RGBA, image.size());
        if (picture.isPossible())
            copyRows(image.constBits(), image.bytesPerLine(), memory, 4 * image.width(), image.height());
        return picture;
    }
    }
}

} // namespace

QVideoFrame takePicture(CallPicture picture, const uchar *memory)
{
    if (picture.kind != CallPicture::I420 || !picture.isPossible())
        return {};
    QVideoFrameFormat format(QSize(picture.width, picture.height), QVideoFrameFormat::Format_YUV420P);
    format.setColorSpace(QVideoFrameFormat::ColorSpace_BT601);
    format.setColorRange(QVideoFrameFormat::ColorRange_Video);
    QVideoFrame frame(format);
    if (!frame.map(QVideoFrame::WriteOnly))
        return {};
    const Planes planes = picture.planes();
    for (int i = 0; i < 3; ++i)
        copyRows(memory + planes[i].start, qsizetype(planes[i].rowSize), frame.bits(i), frame.bytesPerLine(i), rowsOf(frame, i, planes));
    frame.unmap();
    setRotation(frame, 90 * (picture.quarterTurns % 4));            // a telephone that is held upright
    return frame;
}

CallPicture putPicture(QVideoFrame frame, uchar *memory)
{
    if (!frame.map(QVideoFrame::ReadOnly))
        return {};
    const CallPicture picture = putMapped(frame, memory);
    frame.unmap();
    return picture;
}

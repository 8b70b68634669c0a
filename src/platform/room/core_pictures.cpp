#include "core_pictures.h"

#include "platform/camera/picture_rotation.h"

namespace lk = livekit::proto;

namespace {

int linesOf(int plane, int height)
{
    return plane == 0 ? height : (height + 1) / 2;
}

} // namespace

QVideoFrame copiedPicture(const lk::VideoFrameReceived &received)
{
    const lk::VideoBufferInfo &info = received.buffer().info();
    if (info.type() != lk::I420 || info.components_size() != 3)
        return {};
    QVideoFrameFormat format(QSize(int(info.width()), int(info.height())), QVideoFrameFormat::Format_YUV420P);
    format.setColorSpace(QVideoFrameFormat::ColorSpace_BT601);
    format.setColorRange(QVideoFrameFormat::ColorRange_Video);
    QVideoFrame picture(format);
    if (!picture.map(QVideoFrame::WriteOnly))
        return {};
    for (int plane = 0; plane < 3; ++plane) {
        const auto *from = reinterpret_cast<const uchar *>(info.components(plane).data_ptr());
        const qsizetype fromStride = info.components(plane).stride(), stride = picture.bytesPerLine(plane);
        const qsizetype lines = std::min<qsizetype>(linesOf(plane, picture.height()), picture.mappedBytes(plane) / stride);
        for (qsizetype line = 0; line < lines; ++line)
            std::copy_n(from + line * fromStride, std::min(fromStride, stride), picture.bits(plane) + line * stride);
    }
    picture.unmap();
    setRotation(picture, 90 * received.rotation());         // a telephone that is held upright
    return picture;
}

PictureForCore::PictureForCore(QVideoFrame picture) : m_picture(std::move(picture))
{
    if (!m_picture.map(QVideoFrame::ReadOnly))
        return;
    m_info.set_width(uint32_t(m_picture.width()));
    m_info.set_height(uint32_t(m_picture.height()));
    const QVideoFrameFormat::PixelFormat format = m_picture.pixelFormat();
    const QImage::Format imageFormat = QVideoFrameFormat::imageFormatFromPixelFormat(format);
    if (format == QVideoFrameFormat::Format_YUV420P)
        takePlanes(lk::I420);
    else if (format == QVideoFrameFormat::Format_NV12)
        takePlanes(lk::NV12);
    else if (format == QVideoFrameFormat::Format_YUYV)
        unpack(0, 1, 3);
    else if (format == QVideoFrameFormat::Format_UYVY)
        unpack(1, 0, 2);
    else if (format == QVideoFrameFormat::Format_Jpeg)
        takeImage(QImage::fromData(m_picture.bits(0), m_picture.mappedBytes(0), "JPEG"));
    else if (imageFormat != QImage::Format_Invalid)
        takeImage(QImage(m_picture.bits(0), m_picture.width(), m_picture.height(), m_picture.bytesPerLine(0), imageFormat));
    else
        takeImage(m_picture.toImage());
}

void PictureForCore::takePlanes(lk::VideoBufferType type)
{
    m_info.set_type(type);
    for (int plane = 0; plane < m_picture.planeCount(); ++plane)
        addPlane(m_picture.bits(plane), m_picture.bytesPerLine(plane), linesOf(plane, m_picture.height()));
}

void PictureForCore::takeImage(const QImage &image)
{
    m_image = image.convertToFormat(QImage::Format_RGBA8888);
    if (m_image.isNull())
        return;
    m_info.set_type(lk::RGBA);
    m_info.set_width(uint32_t(m_image.width()));
    m_info.set_height(uint32_t(m_image.height()));
    m_info.set_data_ptr(reinterpret_cast<uint64_t>(m_image.constBits()));
    m_info.set_stride(uint32_t(m_image.bytesPerLine()));
}

// What most cameras on a cable send.
void PictureForCore::unpack(int luma, int blue, int red)
{
    const int pairs = m_picture.width() / 2, width = 2 * pairs, height = m_picture.height(), halfHeight = linesOf(1, height);
    m_planes.resize(size_t(width * height + 2 * pairs * halfHeight));
    uchar *const y = m_planes.data(), *const u = y + width * height, *const v = u + pairs * halfHeight;
    for (int line = 0; line < height; ++line) {
        const uchar *from = m_picture.bits(0) + line * m_picture.bytesPerLine(0);
        for (int x = 0; x < width; ++x)
            y[line * width + x] = from[2 * x + luma];
        for (int x = 0; line % 2 == 0 && x < pairs; ++x) {
            u[line / 2 * pairs + x] = from[4 * x + blue];
            v[line / 2 * pairs + x] = from[4 * x + red];
        }
    }
    m_info.set_type(lk::I420);
    m_info.set_width(uint32_t(width));
    addPlane(y, width, height);
    addPlane(u, pairs, halfHeight);
    addPlane(v, pairs, halfHeight);
}

void PictureForCore::addPlane(const uchar *data, int stride, int lines)
{
    auto &plane = *m_info.add_components();
    plane.set_data_ptr(reinterpret_cast<uint64_t>(data));
    plane.set_stride(uint32_t(stride));
    plane.set_size(uint32_t(stride * lines));               // exactly: the core gives up otherwise
}

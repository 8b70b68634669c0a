#pragma once

#include "media_core.pb.h"

#include <QImage>
#include <QVideoFrame>

// Pictures between Qt and the media core. Neither way belongs on the program's thread.

QVideoFrame copiedPicture(const livekit::proto::VideoFrameReceived &received);      // invalid unless it has three planes

// A camera's picture in a form that the core reads, for as long as this object lives.
class PictureForCore
{
public:
    explicit PictureForCore(QVideoFrame picture);
    ~PictureForCore() { m_picture.unmap(); }
    PictureForCore(const PictureForCore &) = delete;

    bool isValid() const { return m_info.has_type(); }
    const livekit::proto::VideoBufferInfo &info() const { return m_info; }

private:
    void takePlanes(livekit::proto::VideoBufferType type);
    void takeImage(const QImage &image);
    void unpack(int luma, int blue, int red);               // their places among the four bytes of two pixels
    void addPlane(const uchar *data, int stride, int lines);

    QVideoFrame m_picture;
    QImage m_image;
    std::vector<uchar> m_planes;
    livekit::proto::VideoBufferInfo m_info;
};

#pragma once

#include <QVideoFrame>

// By how many degrees a picture is to be turned clockwise when it is shown.
#if QT_VERSION < QT_VERSION_CHECK(6, 7, 0)
inline int rotationOf(const QVideoFrame &picture) { return picture.rotationAngle(); }
inline void setRotation(QVideoFrame &picture, int degrees) { picture.setRotationAngle(QVideoFrame::RotationAngle(degrees)); }
#else
inline int rotationOf(const QVideoFrame &picture) { return int(picture.rotation()); }
inline void setRotation(QVideoFrame &picture, int degrees) { picture.setRotation(QtVideo::Rotation(degrees)); }
#endif

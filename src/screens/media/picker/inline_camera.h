#pragma once

#include "platform/camera/camera_device.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QtQml/qqmlregistration.h>

// What the camera sees, in small, before it is used.
class InlineCamera : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to a picker")
    Q_PROPERTY(CameraDevice *camera READ camera NOTIFY changed)             // null until it is ready
    Q_PROPERTY(bool hasFailed MEMBER m_hasFailed NOTIFY changed)
    Q_PROPERTY(bool isUnseen MEMBER m_isUnseen)         // then it doesn't start

public:
    explicit InlineCamera(Cameras &cameras) : m_cameras(cameras) {}

    Q_INVOKABLE void start() { startNow(); }
    void startIn(milliseconds delay);               // unless it is released before
    Q_INVOKABLE void release();

    CameraDevice *camera() const { return m_isReady ? m_camera.get() : nullptr; }

signals:
    void changed();

private:
    QCoro::Task<> startNow();

    Cameras &m_cameras;
    std::unique_ptr<CameraDevice> m_camera;
    bool m_isReady = false;
    bool m_hasFailed = false;
    bool m_isUnseen = false;
    Timer m_start;
    Turns m_life;
};

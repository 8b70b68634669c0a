#pragma once

#include "platform/camera/camera_device.h"
#include "utils/turns.h"

// The user's camera in a call. While it is off the device is free, and its light is out.
class CallCamera : public QObject
{
    Q_OBJECT

public:
    explicit CallCamera(Cameras &cameras) : m_cameras(cameras) {}
    ~CallCamera() override { m_wishes.next(); }

    void setOn(bool isOn);
    bool hasPicture() const { return m_hasPicture; }

signals:
    void changed();
    void pictureTaken(const QVideoFrame &picture);
    void failed();                                          // it is off again

private:
    QCoro::Task<> open();
    void giveUp(const QString &why);

    Cameras &m_cameras;
    bool m_isOn = false;
    bool m_hasPicture = false;
    std::unique_ptr<CameraDevice> m_device;
    Turns m_wishes;
};

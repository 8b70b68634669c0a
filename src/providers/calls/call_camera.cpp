#include "call_camera.h"

#include "services/calls/call_log.h"
#include "utils/background.h"

void CallCamera::setOn(bool isOn)
{
    if (std::exchange(m_isOn, isOn) == isOn)
        return;
    m_wishes.next();
    m_device.reset();
    if (std::exchange(m_hasPicture, false))
        emit changed();
    if (isOn)
        inBackground(open());
}

QCoro::Task<> CallCamera::open()
{
    const Turn wish = m_wishes.current();
    try {
        const QList<CameraInfo> cameras = co_await m_cameras.list();
        if (!wish.isCurrent())
            co_return;
        if (cameras.isEmpty())
            throw CameraError(QStringLiteral("there is none"));
        // The system's first one looks at the user; those after it may be infrared.
        m_device = m_cameras.create(cameras.first(), {.preset = CameraSettings::High, .hasSound = false});
        auto *pictures = new QVideoSink(m_device.get());
        connect(pictures, &QVideoSink::videoFrameChanged, this, &CallCamera::pictureTaken);
        connect(m_device.get(), &CameraDevice::lost, this, [this] { giveUp(QStringLiteral("it was pulled out")); });
        m_device->showIn(pictures);
        co_await m_device->open();
        if (!wish.isCurrent())
            co_return;
        m_device->adjustByItself();
        m_hasPicture = true;
        emit changed();
    } catch (const CameraError &error) {
        if (wish.isCurrent())
            giveUp(QString::fromUtf8(error.what()));
    }
}

void CallCamera::giveUp(const QString &why)
{
    logCallStep(QStringLiteral("camera ERROR: ") + why);
    m_wishes.next();
    m_isOn = false;
    m_hasPicture = false;
    if (m_device) {
        disconnect(m_device.get(), nullptr, this, nullptr);
        m_device.release()->deleteLater();                  // it may be the one that is telling us
    }
    emit failed();
}

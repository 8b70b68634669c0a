#pragma once

#include "camera_look.h"
#include "camera_result.h"
#include "utils/timer.h"
#include "utils/turns.h"

// A camera that takes a photo or records a video.
class CameraShooting : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(CameraDevice *camera READ camera NOTIFY changed)
    Q_PROPERTY(bool isReady MEMBER m_isReady NOTIFY changed)
    Q_PROPERTY(qreal aspect READ aspect NOTIFY changed)                     // width / height of what is framed
    Q_PROPERTY(bool hasFlash READ hasFlash NOTIFY changed)
    Q_PROPERTY(QString flashIcon READ flashIcon NOTIFY changed)
    Q_PROPERTY(bool isFlashOff READ isFlashOff NOTIFY changed)
    Q_PROPERTY(QVariantList zoomLevels READ zoomLevels NOTIFY changed)
    Q_PROPERTY(qreal zoom MEMBER m_zoom NOTIFY changed)
    Q_PROPERTY(bool isVideoMode MEMBER m_isVideoMode WRITE setVideoMode NOTIFY changed)
    Q_PROPERTY(bool isRecording MEMBER m_isRecording NOTIFY changed)
    Q_PROPERTY(QString time READ time NOTIFY changed)                       // of the recording
    Q_PROPERTY(bool canTurn READ canTurn NOTIFY changed)                    // there is a camera that looks the other way
    Q_PROPERTY(bool isUnseen MEMBER m_isUnseen WRITE setUnseen)             // the camera is free, as for a call that covers it

public:
    using QObject::QObject;

    Q_INVOKABLE void start();
    Q_INVOKABLE void shoot() { shootNow(); }            // once, however often it is pressed meanwhile
    Q_INVOKABLE void cycleFlash();
    Q_INVOKABLE void zoomTo(qreal level);
    Q_INVOKABLE void turn() { turnNow(); }
    Q_INVOKABLE void leave();                           // the camera is free for others

    CameraDevice *camera() const { return m_isReady ? m_camera.get() : nullptr; }
    qreal aspect() const;
    bool hasFlash() const { return camera() && camera()->hasFlash(); }
    QString flashIcon() const { return camera_look::flashIcon(m_flash); }
    bool isFlashOff() const { return m_flash == CameraDevice::Off; }
    QVariantList zoomLevels() const;
    void setVideoMode(bool isVideoMode);
    QString time() const;
    bool canTurn() const { return camera_look::otherCamera(m_cameras, m_index) >= 0; }
    void setUnseen(bool isUnseen);

signals:
    void changed();
    void unavailable();                                 // there is nothing to shoot with
    void shot(const CameraShot &shot);

private:
    QCoro::Task<> begin();
    QCoro::Task<> setUp();
    QCoro::Task<bool> open(CameraSettings::Preset preset);
    QCoro::Task<> shootNow();
    QCoro::Task<> takePhoto();
    QCoro::Task<> startRecording();
    QCoro::Task<> stopRecording();
    QCoro::Task<> turnNow();
    void followSight();
    void release();
    void show(const CameraShot &shot);

    std::unique_ptr<CameraDevice> m_camera;
    QList<CameraInfo> m_cameras;
    int m_index = 0;
    bool m_isReady = false;
    CameraDevice::Flash m_flash = CameraDevice::Off;
    qreal m_zoom = 1, m_minZoom = 1, m_maxZoom = 1;
    bool m_isVideoMode = false;
    bool m_isShooting = false;
    bool m_isRecording = false;
    bool m_isStarted = false;
    bool m_isUnseen = false;
    std::optional<CameraShot> m_unseenShot;
    int m_seconds = 0;
    Timer m_recording;
    Turns m_life;
    Turns m_setups;
};

#pragma once

#include "platform/camera/camera_device.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

class SessionProviders;

// The camera with which a story is made, and the way to the pictures and films that are there already. It is free for
// others whenever its picture can't be seen.
class StoryCapture : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(bool isShown MEMBER m_isShown WRITE setShown NOTIFY changed)
    Q_PROPERTY(bool isLocked READ isLocked NOTIFY lockChanged)              // the program, by its PIN
    Q_PROPERTY(CameraDevice *camera READ camera NOTIFY cameraChanged)       // null until it has a picture
    Q_PROPERTY(qreal shape READ shape NOTIFY changed)                       // of that picture: width / height
    Q_PROPERTY(QString error MEMBER m_error NOTIFY changed)
    Q_PROPERTY(bool isVideoMode MEMBER m_isVideoMode NOTIFY changed)
    Q_PROPERTY(bool isRecording MEMBER m_isRecording NOTIFY changed)
    Q_PROPERTY(QString time READ time NOTIFY ticked)
    Q_PROPERTY(qreal progress READ progress NOTIFY ticked)                  // towards the longest story
    Q_PROPERTY(bool canFlip READ canFlip NOTIFY changed)
    Q_PROPERTY(bool isBackCamera READ isBackCamera NOTIFY changed)
    Q_PROPERTY(QString flashIcon READ flashIcon NOTIFY changed)
    Q_PROPERTY(qreal zoom MEMBER m_zoom NOTIFY changed)
    Q_PROPERTY(QString zoomLabel READ zoomLabel NOTIFY changed)             // empty while it is hardly zoomed
    Q_PROPERTY(QString galleryThumb MEMBER m_galleryThumb NOTIFY changed)   // a picture file

public:
    using QObject::QObject;

    void classBegin() override;
    void componentComplete() override {}

    Q_INVOKABLE void shoot();
    Q_INVOKABLE void pick();
    Q_INVOKABLE void flip();
    Q_INVOKABLE void cycleFlash();
    Q_INVOKABLE void zoomTo(qreal level);
    Q_INVOKABLE void comeBack();            // the editor was left without a story
    Q_INVOKABLE void leave();

    void setShown(bool isShown);
    bool isLocked() const;
    CameraDevice *camera() const { return m_isBound ? m_camera.get() : nullptr; }
    qreal shape() const;
    QString time() const;
    qreal progress() const;
    bool canFlip() const { return m_cameras.size() > 1; }
    bool isBackCamera() const { return m_cameras.value(m_cameraIndex).facing == CameraInfo::Back; }
    QString flashIcon() const;
    QString zoomLabel() const;

    static bool isVideoPath(const QString &path);

signals:
    void changed();
    void lockChanged();
    void cameraChanged();
    void ticked();
    void editorWanted(const QString &path, bool isVideo);

private:
    struct Shot
    {
        QString path;
        bool isVideo;
    };

    QCoro::Task<> bootCamera();
    QCoro::Task<> bindCamera();
    void followSight();
    void loseCamera();
    void releaseCamera();
    void readZoomRange();
    QCoro::Task<> moveRecording(int cameraIndex);
    QCoro::Task<> loadGalleryThumb();
    QCoro::Task<> openGalleryPicker();

    QCoro::Task<> shootOnce(QCoro::Task<> (StoryCapture::*step)(), QString failure);
    QCoro::Task<> capturePhoto();
    QCoro::Task<> startVideo();
    void tick();
    void endVideo();
    QCoro::Task<> stopVideo();
    void edit(const QString &path, bool isVideo);
    void showEditor();

    void fail(const QString &text);
    void tell(const QString &text, bool isError);

    SessionProviders *m_providers = nullptr;
    QList<CameraInfo> m_cameras;
    int m_cameraIndex = 0;
    std::unique_ptr<CameraDevice> m_camera;
    bool m_isBound = false;
    bool m_isShown = false;
    bool m_isLeft = false;
    bool m_isBusy = false;                  // the picker or an editor lies over it
    bool m_isShooting = false;              // the camera has yet to answer the shutter
    std::optional<Shot> m_unedited;
    QString m_error;
    bool m_isVideoMode = true;
    bool m_isRecording = false;
    milliseconds m_recordStartedAt{0};
    milliseconds m_elapsed{0};              // at the last tick
    CameraDevice::Flash m_flash = CameraDevice::Off;
    qreal m_zoom = 1, m_minZoom = 1, m_maxZoom = 1;
    QString m_galleryThumb;
    Timer m_ticker;
    Turns m_bindings;
    Turns m_life;
};

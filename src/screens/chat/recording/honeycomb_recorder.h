#pragma once

#include "platform/camera/camera_device.h"
#include "utils/timer.h"
#include "utils/turns.h"

#include <QPointF>
#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

// Records a round video: while a press is held, or hands-free. The press locks it by going up, and drops it by going left.
class HoneycombRecorder : public QObject, public QQmlParserStatus
{
    Q_OBJECT
    Q_INTERFACES(QQmlParserStatus)
    QML_ELEMENT
    Q_PROPERTY(qint64 chatId MEMBER m_chatId)                               // where it is sent should the chat be left before it ends
    Q_PROPERTY(bool startsAtOnce MEMBER m_startsAtOnce NOTIFY changed)
    Q_PROPERTY(CameraDevice *camera READ camera NOTIFY changed)
    Q_PROPERTY(bool isReady MEMBER m_isReady NOTIFY changed)                // its picture can be seen
    Q_PROPERTY(bool isRecording MEMBER m_isRecording NOTIFY changed)        // also while it pauses
    Q_PROPERTY(bool isHeld READ isHeld NOTIFY changed)
    Q_PROPERTY(bool isLocked MEMBER m_isLocked NOTIFY changed)              // hands-free
    Q_PROPERTY(bool isPaused MEMBER m_isPaused NOTIFY changed)
    Q_PROPERTY(bool isFinishing MEMBER m_isFinishing NOTIFY changed)
    Q_PROPERTY(QString time READ time NOTIFY ticked)
    Q_PROPERTY(qreal progress READ progress NOTIFY ticked)                  // of the longest that it may be
    Q_PROPERTY(QPointF slide MEMBER m_slide NOTIFY slid)
    Q_PROPERTY(bool hintsCancel READ hintsCancel NOTIFY slid)
    Q_PROPERTY(bool hintsLock READ hintsLock NOTIFY slid)
    Q_PROPERTY(bool hasTorch READ hasTorch NOTIFY changed)
    Q_PROPERTY(bool isTorchOn MEMBER m_isTorchOn NOTIFY changed)
    Q_PROPERTY(bool canTurn READ canTurn NOTIFY changed)
    Q_PROPERTY(qreal zoom MEMBER m_zoom NOTIFY changed)
    Q_PROPERTY(bool isUnseen MEMBER m_isUnseen WRITE setUnseen)             // the camera is free then; a recording pauses instead

public:
    using QObject::QObject;
    ~HoneycombRecorder() override;

    CameraDevice *camera() const { return m_isReady ? m_camera.get() : nullptr; }
    bool isHeld() const { return m_isRecording && !m_isLocked; }
    QString time() const;
    qreal progress() const;
    bool hintsCancel() const { return m_slide.x() < -30; }
    bool hintsLock() const { return m_slide.y() < -30; }
    bool hasTorch() const { return camera() && m_cameras.value(m_index).facing != CameraInfo::Front && camera()->hasFlash(); }
    bool canTurn() const { return m_cameras.size() > 1; }
    void setUnseen(bool isUnseen);

    Q_INVOKABLE void press();                       // held long enough to begin
    Q_INVOKABLE void slideTo(qreal x, qreal y);     // from where the press began
    Q_INVOKABLE void release();
    Q_INVOKABLE void tap();                         // begins hands-free; then pauses and goes on
    Q_INVOKABLE void send();
    Q_INVOKABLE void cancel();                      // not once it is being sent
    Q_INVOKABLE void toggleTorch();
    Q_INVOKABLE void turn();
    Q_INVOKABLE void zoomTo(qreal zoom);

    void classBegin() override {}
    void componentComplete() override;

signals:
    void changed();
    void ticked();
    void slid();
    void sent(const QString &path, int seconds);
    void closed();                                  // without a recording

private:
    QCoro::Task<> begin();
    QCoro::Task<> setUp();
    void closeCamera();
    QCoro::Task<> start();
    QCoro::Task<> pause();
    QCoro::Task<> resume();
    QCoro::Task<> finish();
    QCoro::Task<> drop(bool isTooShort);
    QCoro::Task<> turnNow();
    void lock();                                    // it goes on hands-free
    void count();                                   // from now on
    void stopCounting();
    milliseconds recorded() const;
    void showError(const QString &text);

    qint64 m_chatId = 0;
    std::shared_ptr<CameraDevice> m_camera;
    QList<CameraInfo> m_cameras;
    int m_index = 0;
    bool m_startsAtOnce = false;
    bool m_isReady = false;
    bool m_isPressed = false;
    bool m_isStarting = false;
    bool m_isRecording = false;
    bool m_isLocked = false;
    bool m_isPaused = false;
    bool m_isFinishing = false;
    bool m_isTorchOn = false;
    bool m_isUnseen = false;
    qreal m_zoom = 1;
    QPointF m_slide;
    milliseconds m_recorded{0};                     // up to the last pause
    std::optional<milliseconds> m_since;            // it counts; absent before it has really begun
    bool m_hasBegun = false;
    Timer m_ticks;
    Timer m_end;
    Turns m_life;
    Turns m_setups;
};

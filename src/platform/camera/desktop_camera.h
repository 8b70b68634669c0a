#pragma once

#include "camera_device.h"
#include "film_parts.h"
#include "platform/microphone/audio_input.h"
#include "utils/turns.h"
#include "utils/turnstile.h"
#include "utils/worker.h"

#include <QCamera>
#include <QImageCapture>
#include <QMediaCaptureSession>
#include <QMediaDevices>
#include <QMediaRecorder>

// The cameras that are plugged in.
class DesktopCameras : public Cameras
{
public:
    DesktopCameras(const QString &folder, AudioInput &microphone);      // the folder is for pictures and recordings

    QCoro::Task<QList<CameraInfo>> list() override;
    std::unique_ptr<CameraDevice> create(const CameraInfo &camera, const CameraSettings &settings) override;

private:
    const QString m_folder;
    AudioInput &m_microphone;
    const std::shared_ptr<Deferred<>> m_free = std::make_shared<Deferred<>>();
};

// A recording that pauses, or goes on with another camera, consists of parts, with their sound beside them; all are joined
// at its end.
class DesktopCamera : public CameraDevice
{
    Q_OBJECT

public:
    // `free`: when the cameras that were in use before are free. It writes there when that is later than its own end.
    DesktopCamera(const CameraInfo &camera, const CameraSettings &settings, const QString &folder, AudioInput &microphone,
                  const std::shared_ptr<Deferred<>> &free);
    ~DesktopCamera() override;

    QCoro::Task<> open() override;
    QSize previewSize() const override { return m_size; }
    double minZoom() const override { return m_machinery->camera.minimumZoomFactor(); }
    double maxZoom() const override { return m_machinery->camera.maximumZoomFactor(); }
    void setZoom(double zoom) override { m_machinery->camera.setZoomFactor(float(zoom)); }
    bool hasFlash() const override;
    void setFlash(Flash flash) override;
    void adjustByItself() override;

    QCoro::Task<QString> takePicture() override;
    QCoro::Task<> startRecording() override;
    QCoro::Task<> pauseRecording() override;
    QCoro::Task<> resumeRecording() override;
    QCoro::Task<QString> stopRecording() override;
    bool isRecording() const override { return !m_recorded.isEmpty(); }
    QCoro::Task<> moveTo(CameraInfo camera) override;

private:
    struct Machinery                                        // goes as a whole, and not while it still writes
    {
        QCamera camera;
        QVideoSink sink;
        QImageCapture capture;
        QMediaRecorder recorder;
        QMediaCaptureSession session;
    };

    QCoro::Task<Turnstile::Pass> inOrder();                 // what is asked for while something is under way comes after it
    QCoro::Task<> use(CameraInfo camera, QSize size);       // an empty size: the best one
    QCoro::Task<QString> beginSound();                      // answers where it goes; null without a microphone
    QCoro::Task<> beginPart();
    QCoro::Task<> endPart();

    CameraInfo m_info;
    const CameraSettings m_settings;
    const QString m_folder;
    const std::shared_ptr<Deferred<>> m_free;
    QSize m_size;
    std::unique_ptr<Machinery> m_machinery;
    QMediaDevices m_devices;
    AudioInput &m_microphone;
    std::unique_ptr<AudioRecording> m_sound;
    QList<FilmPart> m_recorded;                             // of the recording that runs
    std::optional<Deferred<>> m_opening;
    std::optional<Deferred<QImage>> m_picture;
    std::optional<Deferred<>> m_turning;                    // the recorder begins or ends
    bool m_hasOpenPart = false;                             // also when its camera was pulled out
    Turnstile m_order{1};
    Turns m_life;
    Ffmpeg m_ffmpeg;
    Worker m_painter;
};

// What a camera offers, and which of it is asked for: the largest picture within the preset's height that still moves.
struct CameraFormat
{
    QSize size;
    double rate = 0;                                        // pictures a second
};
int bestFormat(const QList<CameraFormat> &formats, CameraSettings::Preset preset);      // its place; -1 without any

// The picture in memory of its own. A camera takes its memory along when it is closed, while other threads may still draw
// or send what it has shown.
QVideoFrame ownCopy(QVideoFrame picture);

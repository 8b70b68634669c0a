#pragma once

#include "camera_device.h"
#include "platform/ffmpeg.h"
#include "utils/timer.h"

#include <QStringList>
#include <QTemporaryDir>

// For tests: cameras that show a moving picture, and fail when the test says so.
class ScriptedCameras : public Cameras
{
public:
    QList<CameraInfo> cameras;
    QSize size{1920, 1080};
    double minZoom = 1;
    double maxZoom = 1;
    bool hasFlash = true;
    bool isSlow = false;                    // none opens or begins to record before the test resolves `opening`
    Deferred<> opening;
    QString refusal;                        // why the program may not use them
    QStringList failures;                   // of what is called next, by its name: "open", "zoom", "picture" ...
    QStringList done;                       // "open back ultraHigh", "flash auto", "close" ...
    QTemporaryDir folder;                   // of pictures and recordings
    QPointer<CameraDevice> latest;          // of those that were opened

    static CameraInfo back() { return {QStringLiteral("back"), QStringLiteral("Back"), CameraInfo::Back}; }
    static CameraInfo front() { return {QStringLiteral("front"), QStringLiteral("Front"), CameraInfo::Front}; }

    QCoro::Task<QList<CameraInfo>> list() override;
    std::unique_ptr<CameraDevice> create(const CameraInfo &camera, const CameraSettings &settings) override;
};

class ScriptedCamera : public CameraDevice
{
    Q_OBJECT

public:
    ScriptedCamera(ScriptedCameras &script, const CameraInfo &camera, const CameraSettings &settings)
        : m_script(script), m_camera(camera), m_settings(settings)
    {
    }
    ~ScriptedCamera() override { m_script.done.append(QStringLiteral("close ") + m_camera.id); }

    QCoro::Task<> open() override;
    QSize previewSize() const override { return m_script.size; }
    double minZoom() const override { return m_script.minZoom; }
    double maxZoom() const override { return m_script.maxZoom; }
    void setZoom(double zoom) override { note(QStringLiteral("zoom"), QString::number(zoom)); }
    bool hasFlash() const override { return m_script.hasFlash; }
    void setFlash(Flash flash) override;
    void adjustByItself() override { note(QStringLiteral("adjust")); }

    QCoro::Task<QString> takePicture() override;
    QCoro::Task<> startRecording() override;
    QCoro::Task<> pauseRecording() override;
    QCoro::Task<> resumeRecording() override;
    QCoro::Task<QString> stopRecording() override;      // two seconds, however long it took
    bool isRecording() const override { return m_isRecording; }
    QCoro::Task<> moveTo(CameraInfo camera) override;

private:
    void note(const QString &what, const QString &how = {});        // throws when it is to fail
    QImage picture(const QSize &size) const;

    ScriptedCameras &m_script;
    CameraInfo m_camera;
    const CameraSettings m_settings;
    bool m_isRecording = false;
    int m_step = 0;
    Timer m_moving;
    Ffmpeg m_ffmpeg;
};

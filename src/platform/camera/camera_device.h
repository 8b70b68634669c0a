#pragma once

#include <QCoroTask>
#include <QObject>
#include <QPointer>
#include <QSize>
#include <QVideoFrame>
#include <QVideoSink>

#include <memory>
#include <stdexcept>

// A camera doesn't do what it was asked for. The text tells the user why.
class CameraError : public std::runtime_error
{
public:
    explicit CameraError(const QString &why) : std::runtime_error(why.toStdString()) {}
};

// A camera of the machine.
struct CameraInfo
{
    enum Facing { Front, Back, External };

    QString id;
    QString name;
    Facing facing = External;

    bool operator==(const CameraInfo &) const = default;
};

struct CameraSettings
{
    enum Preset { Medium, High, VeryHigh, UltraHigh };      // at most 480, 540, 1080 and 2160 lines

    Preset preset = UltraHigh;
    bool hasSound = true;                                   // in recordings
    int videoBitRate = 0;                                   // of recordings, a second; 0 = as it comes
    int audioBitRate = 0;

    bool operator==(const CameraSettings &) const = default;
};

// One camera while it is in use. It is free for others when this object is gone; a recording that was never stopped goes
// with it, and whoever still waits hears a CameraError. They may come at any time: look whether you are wanted first.
class CameraDevice : public QObject
{
    Q_OBJECT

public:
    enum Flash { Off, Auto, Always, Torch };

    virtual QCoro::Task<> open() = 0;                       // until there is a picture
    virtual QSize previewSize() const = 0;                  // as the camera reports it
    virtual double minZoom() const { return 1; }
    virtual double maxZoom() const { return 1; }
    virtual void setZoom(double zoom) = 0;
    virtual bool hasFlash() const = 0;
    virtual void setFlash(Flash flash) = 0;
    virtual void adjustByItself() = 0;                      // its exposure and its focus

    virtual QCoro::Task<QString> takePicture() = 0;         // a new JPEG
    virtual QCoro::Task<> startRecording() = 0;
    virtual QCoro::Task<> pauseRecording() = 0;
    virtual QCoro::Task<> resumeRecording() = 0;
    virtual QCoro::Task<QString> stopRecording() = 0;       // a new MP4
    virtual bool isRecording() const = 0;                   // also while it pauses
    virtual QCoro::Task<> moveTo(CameraInfo camera) = 0;    // with its recording, which goes on

    Q_INVOKABLE void showIn(QVideoSink *view) { m_view = view; }

signals:
    void lost();                                            // it was pulled out: no more pictures come

protected:
    void show(const QVideoFrame &frame)
    {
        if (m_view)
            m_view->setVideoFrame(frame);
    }

private:
    QPointer<QVideoSink> m_view;
};

class Cameras
{
public:
    virtual ~Cameras() = default;
    virtual QCoro::Task<QList<CameraInfo>> list() = 0;      // throws CameraError when the program may not use them
    virtual std::unique_ptr<CameraDevice> create(const CameraInfo &camera, const CameraSettings &settings) = 0;
};

#include "scripted_camera.h"

#include "utils/new_file.h"

#include <QPainter>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

QCoro::Task<QList<CameraInfo>> ScriptedCameras::list()
{
    if (!refusal.isEmpty())
        throw CameraError(refusal);
    co_return QList<CameraInfo>(cameras);
}

std::unique_ptr<CameraDevice> ScriptedCameras::create(const CameraInfo &camera, const CameraSettings &settings)
{
    auto device = std::make_unique<ScriptedCamera>(*this, camera, settings);
    latest = device.get();
    return device;
}

void ScriptedCamera::note(const QString &what, const QString &how)
{
    if (m_script.failures.removeOne(what))
        throw CameraError(what + " doesn't work"_L1);
    m_script.done.append(how.isEmpty() ? what : what + u' ' + how);
}

QCoro::Task<> ScriptedCamera::open()
{
    static const QString presets[] = {u"medium"_s, u"high"_s, u"veryHigh"_s, u"ultraHigh"_s};
    const QPointer<ScriptedCamera> self(this);
    note(u"open"_s, m_camera.id + u' ' + presets[m_settings.preset]);
    if (m_script.isSlow)
        co_await m_script.opening;
    if (!self)
        co_return;
    m_moving.startRepeating(50ms, [this] {
        ++m_step;
        const QImage image = picture(m_script.size / 4);
        QVideoFrame frame(QVideoFrameFormat(image.size(), QVideoFrameFormat::pixelFormatFromImageFormat(image.format())));
        if (!frame.map(QVideoFrame::WriteOnly))
            return;
        for (int y = 0; y < image.height(); ++y)
            std::copy_n(image.constScanLine(y), image.bytesPerLine(), frame.bits(0) + qsizetype(y) * frame.bytesPerLine(0));
        frame.unmap();
        show(frame);
    });
}

// A ball that goes to the right over coloured stripes, which tell how much of the picture is seen.
QImage ScriptedCamera::picture(const QSize &size) const
{
    QImage image(size, QImage::Format_RGB32);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    constexpr int stripes = 16;
    for (int i = 0; i < stripes; ++i)
        painter.fillRect(QRectF(i * size.width() / double(stripes), 0, size.width() / double(stripes) + 1, size.height()),
                         QColor::fromHsv(360 * i / stripes, 120, m_camera.facing == CameraInfo::Front ? 210 : 130));
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::white);
    const int ball = size.height() / 5;
    painter.drawEllipse((m_step * ball / 6) % size.width(), (size.height() - ball) / 2, ball, ball);
    return image;
}

void ScriptedCamera::setFlash(Flash flash)
{
    static const QString names[] = {u"off"_s, u"auto"_s, u"always"_s, u"torch"_s};
    note(u"flash"_s, names[flash]);
}

QCoro::Task<QString> ScriptedCamera::takePicture()
{
    note(u"picture"_s);
    const QString path = newFile(m_script.folder.path(), u"photo_"_s, u".jpg"_s);
    picture(m_script.size).save(path, "JPEG", 95);
    co_return path;
}

QCoro::Task<> ScriptedCamera::startRecording()
{
    const QPointer<ScriptedCamera> self(this);
    note(u"record"_s);
    if (m_script.isSlow)
        co_await m_script.opening;
    if (self)
        m_isRecording = true;
}

QCoro::Task<> ScriptedCamera::pauseRecording()
{
    note(u"pause"_s);
    co_return;
}

QCoro::Task<> ScriptedCamera::resumeRecording()
{
    note(u"resume"_s);
    co_return;
}

QCoro::Task<QString> ScriptedCamera::stopRecording()
{
    m_isRecording = false;
    note(u"stop"_s);
    const QString path = newFile(m_script.folder.path(), u"recording_"_s, u".mp4"_s);
    const QStringList arguments = Ffmpeg::quietly()
        + QStringList{"-f", "lavfi", "-i", "testsrc=size=640x360:rate=25:duration=2", "-pix_fmt", "yuv420p", Ffmpeg::address(path)};
    const Ffmpeg::Run run = m_ffmpeg.start({.result = path}, u"ffmpeg"_s, arguments, 30s);
    co_await run.output;
    co_return path;
}

QCoro::Task<> ScriptedCamera::moveTo(CameraInfo camera)
{
    note(u"move"_s, camera.id);
    m_camera = camera;
    co_return;
}

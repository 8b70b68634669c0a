#include "desktop_camera.h"

#include "texts/interface_text.h"
#include "utils/new_file.h"

#include <QAudioDevice>
#include <QCameraDevice>
#include <QFileInfo>
#include <QImageWriter>
#include <QMediaDevices>
#include <QMediaFormat>
#include <QThread>
#include <QUrl>

using namespace std::chrono_literals;
using namespace Qt::Literals::StringLiterals;

namespace {

// Qt 6.4 deletes the thread that ends a recording a moment before that thread has ended, and then gives up the program.
class LateThreads : public QObject
{
public:
    static void await()
    {
        static QPointer<LateThreads> guard;
        if (!guard) {
            guard = new LateThreads;
            guard->setParent(qApp);
            qApp->installEventFilter(guard);
        }
    }

protected:
    bool eventFilter(QObject *object, QEvent *event) override
    {
        if (event->type() == QEvent::DeferredDelete) {
            if (auto *thread = qobject_cast<QThread *>(object))
                thread->wait();
        }
        return false;
    }
};

int mostLines(CameraSettings::Preset preset)
{
    return preset == CameraSettings::Medium ? 480 : preset == CameraSettings::VeryHigh ? 1080 : 2160;
}

QCameraDevice deviceOf(const CameraInfo &camera)
{
    for (const QCameraDevice &device : QMediaDevices::videoInputs()) {
        if (device.id() == camera.id.toUtf8())
            return device;
    }
    throw CameraError(fixedText<"cameraIsGone">());
}

// A computer doesn't say where its cameras look: the first is taken for the one above the screen.
CameraInfo::Facing facingOf(const QCameraDevice &device, bool isFirst)
{
    if (device.position() == QCameraDevice::UnspecifiedPosition)
        return isFirst ? CameraInfo::Front : CameraInfo::Back;
    return device.position() == QCameraDevice::FrontFace ? CameraInfo::Front : CameraInfo::Back;
}

bool isClosedToUs()
{
    const QFileInfoList devices = QDir(u"/dev"_s).entryInfoList({u"video*"_s}, QDir::System);
    return std::any_of(devices.begin(), devices.end(), [](const QFileInfo &device) { return device.exists() && !device.isReadable(); });
}

} // namespace

int bestFormat(const QList<CameraFormat> &formats, CameraSettings::Preset preset)
{
    constexpr double moving = 24;
    const auto rank = [&](const CameraFormat &format) {
        const bool isWithin = format.size.height() <= mostLines(preset);
        const int area = format.size.width() * format.size.height();
        return std::tuple(isWithin, format.rate >= moving, isWithin ? area : -area, format.rate);
    };
    const auto best = std::max_element(formats.begin(), formats.end(), [&](const auto &one, const auto &other) { return rank(one) < rank(other); });
    return best == formats.end() ? -1 : int(best - formats.begin());
}

QCoro::Task<QList<CameraInfo>> DesktopCameras::list()
{
    QList<CameraInfo> cameras;
    for (const QCameraDevice &device : QMediaDevices::videoInputs())
        cameras.append({QString::fromUtf8(device.id()), device.description(), facingOf(device, cameras.isEmpty())});
    if (cameras.isEmpty() && isClosedToUs())
        throw CameraError(fixedText<"camerasRefused">());
    co_return cameras;
}

DesktopCameras::DesktopCameras(const QString &folder) : m_folder(folder)
{
    m_free->resolve();
}

std::unique_ptr<CameraDevice> DesktopCameras::create(const CameraInfo &camera, const CameraSettings &settings)
{
    return std::make_unique<DesktopCamera>(camera, settings, m_folder, m_free);
}

DesktopCamera::DesktopCamera(const CameraInfo &camera, const CameraSettings &settings, const QString &folder,
                             const std::shared_ptr<Deferred<>> &free)
    : m_info(camera), m_settings(settings), m_folder(folder), m_free(free), m_parts(std::make_unique<Parts>())
{
    m_parts->session.setCamera(&m_parts->camera);
    m_parts->session.setVideoSink(&m_parts->sink);
    m_parts->session.setImageCapture(&m_parts->capture);
    m_parts->session.setRecorder(&m_parts->recorder);
    QMediaFormat format(QMediaFormat::MPEG4);
    format.setVideoCodec(QMediaFormat::VideoCodec::H264);
    format.setAudioCodec(QMediaFormat::AudioCodec::AAC);
    m_parts->recorder.setMediaFormat(format);
    if (settings.videoBitRate > 0) {
        m_parts->recorder.setEncodingMode(QMediaRecorder::AverageBitRateEncoding);
        m_parts->recorder.setVideoBitRate(settings.videoBitRate);
    }
    if (settings.audioBitRate > 0)
        m_parts->recorder.setAudioBitRate(settings.audioBitRate);

    connect(&m_parts->sink, &QVideoSink::videoFrameChanged, this, [this](const QVideoFrame &frame) {
        show(frame);
        if (m_opening && frame.isValid())
            Deferred<>(*m_opening).resolve();
    });
    connect(&m_parts->camera, &QCamera::errorOccurred, this, [this](QCamera::Error, const QString &error) {
        qWarning("[Camera] %s", qUtf8Printable(error));
        if (m_opening)
            Deferred<>(*m_opening).fail(std::make_exception_ptr(CameraError(error)));
    });
    connect(&m_parts->capture, &QImageCapture::imageCaptured, this, [this](int, const QImage &image) {
        if (m_picture)
            Deferred<QImage>(*m_picture).resolve(image);
    });
    connect(&m_parts->capture, &QImageCapture::errorOccurred, this, [this](int, QImageCapture::Error, const QString &error) {
        if (m_picture)
            Deferred<QImage>(*m_picture).fail(std::make_exception_ptr(CameraError(error)));
    });
    connect(&m_parts->recorder, &QMediaRecorder::recorderStateChanged, this, [this] {
        if (m_turning)
            Deferred<>(*m_turning).resolve();
    });
    connect(&m_parts->recorder, &QMediaRecorder::errorOccurred, this, [this](QMediaRecorder::Error, const QString &error) {
        qWarning("[Camera] recording: %s", qUtf8Printable(error));
        if (m_turning)
            Deferred<>(*m_turning).fail(std::make_exception_ptr(CameraError(error)));
    });
}

DesktopCamera::~DesktopCamera()
{
    for (QObject *part : std::initializer_list<QObject *>{&m_parts->camera, &m_parts->sink, &m_parts->capture, &m_parts->recorder})
        disconnect(part, nullptr, this, nullptr);
    for (const QString &file : std::as_const(m_files))
        QFile::remove(file);
    if (m_parts->recorder.recorderState() != QMediaRecorder::StoppedState) {        // it ends on a thread of its own
        const Deferred<> free;
        *m_free = free;
        Parts *parts = m_parts.release();
        QObject::connect(&parts->recorder, &QMediaRecorder::recorderStateChanged, qApp, [parts, free] {
            delete parts;
            Deferred<>(free).resolve();
        }, Qt::QueuedConnection);
        parts->recorder.stop();
    }
    const auto closed = std::make_exception_ptr(CameraError(u"the camera was closed"_s));
    if (m_opening)
        Deferred<>(*m_opening).fail(closed);
    if (m_picture)
        Deferred<QImage>(*m_picture).fail(closed);
    if (m_turning)
        Deferred<>(*m_turning).fail(closed);
}

QCoro::Task<> DesktopCamera::open()
{
    const QPointer<DesktopCamera> self(this);
    const Deferred<> free = *m_free;
    co_await free;
    if (!self)
        throw CameraError(u"the camera was closed"_s);
    const QSize any;
    co_await use(m_info, any);
}

QCoro::Task<> DesktopCamera::use(CameraInfo camera, QSize size)
{
    const QPointer<DesktopCamera> self(this);
    const QCameraDevice device = deviceOf(camera);
    QList<QCameraFormat> formats = device.videoFormats();
    if (!size.isEmpty())
        formats.removeIf([&](const QCameraFormat &format) { return format.resolution() != size; });
    QList<CameraFormat> offered;
    for (const QCameraFormat &format : std::as_const(formats))
        offered.append({format.resolution(), format.maxFrameRate()});
    const int best = bestFormat(offered, m_settings.preset);
    if (best < 0)
        throw CameraError(fixedText<"cameraDiffers">());
    const Deferred<> opening;
    m_opening = opening;
    m_parts->camera.stop();
    m_parts->camera.setCameraDevice(device);
    m_parts->camera.setCameraFormat(formats[best]);
    m_parts->camera.start();
    co_await opening;
    if (!self)
        co_return;
    m_opening.reset();
    m_info = camera;
    m_size = formats[best].resolution();
}

// Light

bool DesktopCamera::hasFlash() const
{
    return m_parts->camera.isFlashModeSupported(QCamera::FlashOn) || m_parts->camera.isTorchModeSupported(QCamera::TorchOn);
}

void DesktopCamera::setFlash(Flash flash)
{
    m_parts->camera.setTorchMode(flash == Torch ? QCamera::TorchOn : QCamera::TorchOff);
    m_parts->camera.setFlashMode(flash == Auto ? QCamera::FlashAuto : flash == Always ? QCamera::FlashOn : QCamera::FlashOff);
}

void DesktopCamera::adjustByItself()
{
    m_parts->camera.setExposureMode(QCamera::ExposureAuto);
    m_parts->camera.setFocusMode(QCamera::FocusModeAuto);
}

// Pictures

QCoro::Task<QString> DesktopCamera::takePicture()
{
    const QPointer<DesktopCamera> self(this);
    const Deferred<QImage> taken;
    m_picture = taken;
    if (m_parts->capture.capture() < 0)
        throw CameraError(m_parts->capture.errorString());
    const QImage picture = co_await taken;
    if (!self)
        co_return QString();
    m_picture.reset();
    const auto work = [picture, folder = m_folder] {
        const QString path = newFile(folder, u"photo_"_s, u".jpg"_s);
        QImageWriter writer(path, "jpeg");
        writer.setQuality(95);
        if (!writer.write(picture)) {
            QFile::remove(path);
            throw CameraError(writer.errorString());
        }
        return path;
    };
    co_return co_await m_painter.run(work);
}

// Recordings

QCoro::Task<> DesktopCamera::beginPart()
{
    const QPointer<DesktopCamera> self(this);
    LateThreads::await();
    if (const QAudioDevice microphone = QMediaDevices::defaultAudioInput(); m_settings.hasSound && !microphone.isNull()) {
        m_parts->microphone = std::make_unique<QAudioInput>(microphone);
        m_parts->session.setAudioInput(m_parts->microphone.get());
    }
    const QString path = newFile(m_folder, u"recording_"_s, u".mp4"_s);
    m_files.append(path);
    const Deferred<> begun;
    m_turning = begun;
    m_parts->recorder.setOutputLocation(QUrl::fromLocalFile(path));
    m_parts->recorder.record();
    std::exception_ptr failure;
    try {
        co_await begun;
    } catch (const CameraError &) {
        failure = std::current_exception();
    }
    if (!self)
        co_return;
    m_turning.reset();
    if (!failure)
        co_return;
    QFile::remove(m_files.takeLast());
    std::rethrow_exception(failure);
}

QCoro::Task<> DesktopCamera::endPart()
{
    const QPointer<DesktopCamera> self(this);
    if (m_parts->recorder.recorderState() == QMediaRecorder::StoppedState)
        co_return;
    const Deferred<> ended;
    m_turning = ended;
    m_parts->recorder.stop();
    co_await ended;
    if (!self)
        co_return;
    m_turning.reset();
    m_parts->session.setAudioInput(nullptr);
    m_parts->microphone.reset();
}

QCoro::Task<> DesktopCamera::startRecording()
{
    if (isRecording())
        throw CameraError(u"a recording runs already"_s);
    return beginPart();
}

QCoro::Task<> DesktopCamera::pauseRecording() { return endPart(); }
QCoro::Task<> DesktopCamera::resumeRecording() { return beginPart(); }

QCoro::Task<QString> DesktopCamera::stopRecording()
{
    const QPointer<DesktopCamera> self(this);
    co_await endPart();
    if (!self)
        co_return QString();
    const QStringList parts = std::exchange(m_files, {});
    if (parts.isEmpty())
        throw CameraError(u"no recording runs"_s);
    if (parts.size() == 1)
        co_return parts.first();
    co_return co_await joined(parts);
}

QCoro::Task<QString> DesktopCamera::joined(QStringList parts)
{
    QByteArray list;
    for (const QString &part : std::as_const(parts))
        list += "file '" + part.toUtf8().replace("'", "'\\''") + "'\n";
    const QString listPath = newFile(m_folder, u"recording_"_s, u".txt"_s, list), whole = newFile(m_folder, u"recording_"_s, u".mp4"_s);
    const QStringList arguments = Ffmpeg::quietly() + QStringList{"-f", "concat", "-safe", "0", "-i", listPath, "-c", "copy", Ffmpeg::address(whole)};
    const Ffmpeg::Run run = m_ffmpeg.start(u"ffmpeg"_s, arguments, 60s);
    const std::optional<QByteArray> output = co_await run.output;
    for (const QString &file : parts + QStringList{listPath})
        QFile::remove(file);
    if (output)
        co_return whole;
    QFile::remove(whole);
    throw CameraError(fixedText<"recordingLost">());
}

QCoro::Task<> DesktopCamera::moveTo(CameraInfo camera)
{
    const QPointer<DesktopCamera> self(this);
    const bool wasRunning = m_parts->recorder.recorderState() == QMediaRecorder::RecordingState;
    const CameraInfo before = m_info;
    const QSize size = isRecording() ? m_size : QSize();       // its parts have to fit together
    co_await endPart();
    if (!self)
        co_return;
    std::exception_ptr failure;
    try {
        co_await use(camera, size);
    } catch (const CameraError &) {
        failure = std::current_exception();
    }
    if (self && failure)
        co_await use(before, size);
    if (self && wasRunning)
        co_await beginPart();
    if (failure)
        std::rethrow_exception(failure);
}

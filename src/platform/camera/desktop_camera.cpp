#include "desktop_camera.h"

#include "picture_rotation.h"
#include "platform/picture_file.h"
#include "texts/interface_text.h"
#include "utils/new_file.h"
#include "utils/waiting.h"

#include <QCameraDevice>
#include <QFileInfo>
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
    constexpr int lines[] = {480, 540, 1080, 2160};
    return lines[preset];
}

QCameraDevice deviceOf(const CameraInfo &camera)
{
    for (const QCameraDevice &device : QMediaDevices::videoInputs()) {
        if (device.id() == camera.id.toUtf8())
            return device;
    }
    throw CameraError(fixedText<"cameraIsGone">());
}

// A computer doesn't say where its cameras look. Photos begin with the one behind: that has to be the system's first, as
// the others may be infrared or made up by a program.
CameraInfo::Facing facingOf(const QCameraDevice &device, bool isFirst)
{
    if (device.position() == QCameraDevice::UnspecifiedPosition)
        return isFirst ? CameraInfo::Back : CameraInfo::Front;
    return device.position() == QCameraDevice::FrontFace ? CameraInfo::Front : CameraInfo::Back;
}

// One that another program uses, or that was pulled out, may say nothing at all.
template<typename T>
QCoro::Task<T> answerOfCamera(Deferred<T> answer, milliseconds limit = 10s)
{
    try {
        co_return co_await withLimit(answer.task(), limit);
    } catch (const TimeLimitExceeded &) {
        throw CameraError(fixedText<"camerasRefused">());
    }
}

bool isClosedToUs()
{
    const QFileInfoList devices = QDir(u"/dev"_s).entryInfoList({u"video*"_s}, QDir::System);
    return std::any_of(devices.begin(), devices.end(), [](const QFileInfo &device) { return device.exists() && !device.isReadable(); });
}

// A camera keeps far more memory for a JPEG than it fills, and doesn't say where it ends.
int lengthOfJpeg(const uchar *bytes, int size)
{
    constexpr uchar mark = 0xFF, pixels = 0xDA, end[] = {mark, 0xD9};
    int at = 2;
    while (at + 4 <= size && bytes[at] == mark && bytes[at + 1] != pixels)
        at += 2 + bytes[at + 2] * 256 + bytes[at + 3];      // a table or a thumbnail, which may hold any bytes
    const uchar *last = bytes + size;
    const uchar *found = std::search(bytes + std::min(at, size), last, std::begin(end), std::end(end));
    return found == last ? size : int(found - bytes) + 2;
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

QVideoFrame ownCopy(QVideoFrame picture)
{
    QVideoFrame copy(picture.surfaceFormat());
    if (!copy.map(QVideoFrame::WriteOnly) || !picture.map(QVideoFrame::ReadOnly))
        return picture;                                     // it can't be read, now or later
    const bool isJpeg = picture.pixelFormat() == QVideoFrameFormat::Format_Jpeg;
    for (int plane = 0; plane < picture.planeCount(); ++plane) {
        const int kept = picture.mappedBytes(plane), room = copy.mappedBytes(plane);
        const int size = isJpeg ? lengthOfJpeg(picture.bits(plane), kept) : kept;
        const int from = picture.bytesPerLine(plane), to = copy.bytesPerLine(plane);
        const bool hasLines = from > 0 && !isJpeg;
        const int lines = hasLines ? std::min(size / from, room / to) : 1;
        const int length = hasLines ? std::min(from, to) : std::min(size, room);
        for (int line = 0; line < lines; ++line)
            std::copy_n(picture.bits(plane) + qsizetype(line) * from, length, copy.bits(plane) + qsizetype(line) * to);
    }
    picture.unmap();
    copy.unmap();
    setRotation(copy, rotationOf(picture));
    copy.setMirrored(picture.mirrored());
    return copy;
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

DesktopCameras::DesktopCameras(const QString &folder, AudioInput &microphone) : m_folder(folder), m_microphone(microphone)
{
    m_free->resolve();
}

std::unique_ptr<CameraDevice> DesktopCameras::create(const CameraInfo &camera, const CameraSettings &settings)
{
    return std::make_unique<DesktopCamera>(camera, settings, m_folder, m_microphone, m_free);
}

DesktopCamera::DesktopCamera(const CameraInfo &camera, const CameraSettings &settings, const QString &folder,
                             AudioInput &microphone, const std::shared_ptr<Deferred<>> &free)
    : m_info(camera), m_settings(settings), m_folder(folder), m_free(free), m_machinery(std::make_unique<Machinery>()),
      m_microphone(microphone)
{
    m_machinery->session.setCamera(&m_machinery->camera);
    m_machinery->session.setVideoSink(&m_machinery->sink);
    m_machinery->session.setImageCapture(&m_machinery->capture);
    m_machinery->session.setRecorder(&m_machinery->recorder);
    QMediaFormat format(QMediaFormat::MPEG4);
    format.setVideoCodec(QMediaFormat::VideoCodec::H264);
    m_machinery->recorder.setMediaFormat(format);
    if (settings.videoBitRate > 0) {
        m_machinery->recorder.setEncodingMode(QMediaRecorder::AverageBitRateEncoding);
        m_machinery->recorder.setVideoBitRate(settings.videoBitRate);
    }

    connect(&m_machinery->sink, &QVideoSink::videoFrameChanged, this, [this](const QVideoFrame &frame) {
        show(frame.isValid() ? ownCopy(frame) : frame);
        if (m_opening && frame.isValid())
            Deferred<>(*m_opening).resolve();
    });
    connect(&m_machinery->camera, &QCamera::errorOccurred, this, [this](QCamera::Error, const QString &error) {
        qWarning("[Camera] %s", qUtf8Printable(error));
        if (m_opening)
            Deferred<>(*m_opening).fail(std::make_exception_ptr(CameraError(error)));
    });
    connect(&m_devices, &QMediaDevices::videoInputsChanged, this, [this] {     // the camera itself says nothing
        const QList<QCameraDevice> devices = QMediaDevices::videoInputs();
        const auto isThis = [id = m_info.id.toUtf8()](const QCameraDevice &device) { return device.id() == id; };
        if (std::none_of(devices.begin(), devices.end(), isThis))
            emit lost();
    }, Qt::QueuedConnection);
    connect(&m_machinery->capture, &QImageCapture::imageCaptured, this, [this](int, const QImage &image) {
        if (m_picture)
            Deferred<QImage>(*m_picture).resolve(image);
    });
    connect(&m_machinery->capture, &QImageCapture::errorOccurred, this, [this](int, QImageCapture::Error, const QString &error) {
        if (m_picture)
            Deferred<QImage>(*m_picture).fail(std::make_exception_ptr(CameraError(error)));
    });
    connect(&m_machinery->recorder, &QMediaRecorder::recorderStateChanged, this, [this] {
        if (m_turning)
            Deferred<>(*m_turning).resolve();
    });
    connect(&m_machinery->recorder, &QMediaRecorder::errorOccurred, this, [this](QMediaRecorder::Error, const QString &error) {
        qWarning("[Camera] recording: %s", qUtf8Printable(error));
        if (m_turning)
            Deferred<>(*m_turning).fail(std::make_exception_ptr(CameraError(error)));
    });
}

DesktopCamera::~DesktopCamera()
{
    m_life.next();                                          // whoever is woken below is too late
    for (QObject *part : std::initializer_list<QObject *>{&m_machinery->camera, &m_machinery->sink, &m_machinery->capture, &m_machinery->recorder})
        disconnect(part, nullptr, this, nullptr);
    m_sound.reset();
    for (const FilmPart &part : std::as_const(m_recorded))
        part.remove();
    if (m_machinery->recorder.recorderState() != QMediaRecorder::StoppedState) {        // it ends on a thread of its own
        const Deferred<> free;
        *m_free = free;
        Machinery *machinery = m_machinery.release();
        QObject::connect(&machinery->recorder, &QMediaRecorder::recorderStateChanged, qApp, [machinery, free] {
            delete machinery;
            Deferred<>(free).resolve();
        }, Qt::QueuedConnection);
        machinery->recorder.stop();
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
    const Turn life = m_life.current();
    const Deferred<> free = *m_free;
    try {
        co_await answerOfCamera(free);
    } catch (const CameraError &) {                         // the one before may never end, and this may be another
        qWarning("[Camera] a recording still ends");
        Deferred<>(free).resolve();                         // nobody waits for it again
    }
    if (!life.isCurrent())
        throw CameraError(u"the camera was closed"_s);
    const QSize any;
    co_await use(m_info, any);
}

QCoro::Task<> DesktopCamera::use(CameraInfo camera, QSize size)
{
    const Turn life = m_life.current();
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
    m_machinery->camera.stop();
    m_machinery->camera.setCameraDevice(device);
    m_machinery->camera.setCameraFormat(formats[best]);
    m_machinery->camera.start();
    co_await answerOfCamera(opening);
    if (!life.isCurrent())
        co_return;
    m_opening.reset();
    m_info = camera;
    m_size = formats[best].resolution();
}

QCoro::Task<Turnstile::Pass> DesktopCamera::inOrder()
{
    const Turn life = m_life.current();
    const Turnstile::Pass pass = co_await m_order.enter();
    if (!life.isCurrent())
        throw CameraError(u"the camera was closed"_s);
    co_return pass;
}

// Light

bool DesktopCamera::hasFlash() const
{
    return m_machinery->camera.isFlashModeSupported(QCamera::FlashOn) || m_machinery->camera.isTorchModeSupported(QCamera::TorchOn);
}

void DesktopCamera::setFlash(Flash flash)
{
    m_machinery->camera.setTorchMode(flash == Torch ? QCamera::TorchOn : QCamera::TorchOff);
    m_machinery->camera.setFlashMode(flash == Auto ? QCamera::FlashAuto : flash == Always ? QCamera::FlashOn : QCamera::FlashOff);
}

void DesktopCamera::adjustByItself()
{
    m_machinery->camera.setExposureMode(QCamera::ExposureAuto);
    m_machinery->camera.setFocusMode(QCamera::FocusModeAuto);
}

// Pictures

QCoro::Task<QString> DesktopCamera::takePicture()
{
    const Turn life = m_life.current();
    const Turnstile::Pass pass = co_await inOrder();
    const Deferred<QImage> taken;
    m_picture = taken;
    if (m_machinery->capture.capture() < 0)
        throw CameraError(m_machinery->capture.errorString());
    const QImage picture = co_await answerOfCamera(taken);
    if (!life.isCurrent())
        co_return QString();
    m_picture.reset();
    const auto work = [picture, folder = m_folder] {
        const QString path = newFile(folder, u"photo_"_s, u".jpg"_s);
        savePicture(picture, path, 95);
        return path;
    };
    co_return co_await m_painter.run(work);
}

// Recordings

// The sound has a way of its own: the recorder's would hear the microphone once more in each further part.
QCoro::Task<QString> DesktopCamera::beginSound()
{
    const Turn life = m_life.current();
    const QString path = newFile(m_folder, u"recording_"_s, u".wav"_s);
    try {
        m_sound = m_microphone.record(path);
        co_await withLimit(m_sound->start(), 3s);
        co_return path;
    } catch (const std::exception &error) {
        qWarning("[Camera] no sound: %s", error.what());
    }
    if (life.isCurrent())
        m_sound.reset();
    QFile::remove(path);
    co_return QString();
}

QCoro::Task<> DesktopCamera::beginPart()
{
    const Turn life = m_life.current();
    LateThreads::await();
    FilmPart part;
    if (m_settings.hasSound)
        part.sound = co_await beginSound();
    if (!life.isCurrent())
        co_return;
    part.film = newFile(m_folder, u"recording_"_s, u".mp4"_s);
    m_recorded.append(part);
    const Deferred<> begun;
    m_turning = begun;
    m_machinery->recorder.setOutputLocation(QUrl::fromLocalFile(part.film));
    m_machinery->recorder.record();
    std::exception_ptr failure;
    try {
        co_await answerOfCamera(begun);
    } catch (const CameraError &) {
        failure = std::current_exception();
    }
    if (!life.isCurrent())
        co_return;
    m_turning.reset();
    m_hasOpenPart = !failure;
    if (!failure)
        co_return;
    m_machinery->recorder.stop();                           // it may still begin
    m_sound.reset();
    m_recorded.takeLast().remove();
    std::rethrow_exception(failure);
}

QCoro::Task<> DesktopCamera::endPart()
{
    const Turn life = m_life.current();
    QMediaRecorder &recorder = m_machinery->recorder;
    const bool isRunning = recorder.recorderState() != QMediaRecorder::StoppedState;       // it ends by itself when the camera is pulled out
    if (std::exchange(m_hasOpenPart, false))
        m_recorded.last().length = std::chrono::milliseconds(recorder.duration());
    if (isRunning) {
        const Deferred<> ended;
        m_turning = ended;
        recorder.stop();
        try {
            co_await answerOfCamera(ended, 60s);            // a slow machine has much to write yet
        } catch (const CameraError &error) {                // what there is of the film may be whole
            if (!life.isCurrent())
                throw;
            qWarning("[Camera] the recording broke: %s", error.what());
        }
        if (!life.isCurrent())
            co_return;
        m_turning.reset();
    }
    if (!m_sound)
        co_return;
    try {
        co_await withLimit(m_sound->stop(), 10s);
    } catch (const std::exception &error) {
        qWarning("[Camera] the sound broke: %s", error.what());
    }
    if (life.isCurrent())
        m_sound.reset();
}

QCoro::Task<> DesktopCamera::startRecording()
{
    const Turnstile::Pass pass = co_await inOrder();
    if (isRecording())
        throw CameraError(u"a recording runs already"_s);
    co_await beginPart();
}

QCoro::Task<> DesktopCamera::pauseRecording()
{
    const Turnstile::Pass pass = co_await inOrder();
    co_await endPart();
}

QCoro::Task<> DesktopCamera::resumeRecording()
{
    const Turnstile::Pass pass = co_await inOrder();
    if (!isRecording())
        throw CameraError(u"no recording runs"_s);
    co_await beginPart();
}

QCoro::Task<QString> DesktopCamera::stopRecording()
{
    const Turn life = m_life.current();
    const Turnstile::Pass pass = co_await inOrder();
    co_await endPart();
    if (!life.isCurrent())
        throw CameraError(u"the camera was closed"_s);
    const QList<FilmPart> parts = std::exchange(m_recorded, {});
    if (parts.isEmpty())
        throw CameraError(u"no recording runs"_s);
    if (parts.size() == 1 && parts.first().sound.isNull())
        co_return parts.first().film;
    co_return co_await joinedFilm(parts, m_folder, m_settings.audioBitRate > 0 ? m_settings.audioBitRate : 128'000, m_ffmpeg);
}

QCoro::Task<> DesktopCamera::moveTo(CameraInfo camera)
{
    const Turn life = m_life.current();
    const Turnstile::Pass pass = co_await inOrder();
    const bool wasRunning = m_hasOpenPart;
    const CameraInfo before = m_info;
    const QSize size = isRecording() ? m_size : QSize();       // its parts have to fit together
    co_await endPart();
    if (!life.isCurrent())
        co_return;
    std::exception_ptr failure;
    try {
        co_await use(camera, size);
    } catch (const CameraError &) {
        failure = std::current_exception();
    }
    if (life.isCurrent() && failure)
        co_await use(before, size);
    if (life.isCurrent() && wasRunning)
        co_await beginPart();
    if (failure)
        std::rethrow_exception(failure);
}

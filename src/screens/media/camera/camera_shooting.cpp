/*
 * Drives a camera from finding and opening it to handing over the photo or video it made. start()
 * leads through begin() and setUp() to open(), and shoot() leads through shootNow() to one of
 * three steps, whose outcome goes to show(). Since these are coroutines, they take a turn from
 * m_life or m_setups before waiting and check it afterwards. release() advances both, so whatever
 * finishes later leaves the state alone. While the screen is unseen, a finished shot is held back
 * until followSight() can emit it.
 */
#include "camera_shooting.h"

#include "providers/media/audio_focus.h"
#include "providers/session_providers.h"
#include "services/media/photo_frame_crop.h"
#include "texts/interface_text.h"
#include "utils/time_text.h"
#include "widgets/engine/engine_object.h"
#include "widgets/toast/app_toast.h"

#include <QFile>

using namespace std::chrono_literals;

qreal CameraShooting::aspect() const
{
    // Height over width turns the preview's lying size upright: 1920 x 1080 gives 0.5625. The
    // empty check also prevents a division by zero.
    const QSize size = m_camera ? m_camera->previewSize() : QSize();
    return size.isEmpty() ? 0.75 : qreal(size.height()) / size.width();
}

QVariantList CameraShooting::zoomLevels() const
{
    QVariantList levels;
    for (const ZoomLevel &level : camera_look::zoomLevels(m_minZoom, m_maxZoom))
        levels.append(QVariant::fromValue(level));
    return levels;
}

QString CameraShooting::time() const
{
    return time_text::minutesAndSeconds(m_seconds);
}

// The camera

QCoro::Task<> CameraShooting::begin()
{
    const Turn life = m_life.current();
    try {
        const QList<CameraInfo> cameras = co_await engineObject<SessionProviders>(qmlEngine(this))->cameras.list();
        if (!life.isCurrent())
            co_return;
        // Looks up the old camera before m_cameras is replaced. value() copes with an empty list
        // or an index of -1, where operator[] would not.
        const int before = int(cameras.indexOf(m_cameras.value(m_index)));          // back in sight, with the same one
        m_cameras = cameras;
        m_index = before >= 0 ? before : camera_look::firstCamera(cameras);
        if (m_index >= 0) {
            co_await setUp();
            co_return;
        }
    } catch (const std::exception &error) {
        qWarning("[CameraScreen] Init error: %s", error.what());
    }
    if (life.isCurrent())
        emit unavailable();
}

QCoro::Task<bool> CameraShooting::open(CameraSettings::Preset preset)
{
    // setUp() has just advanced m_setups, so this is its own turn, and false means that a newer
    // setup has overtaken it.
    const Turn setup = m_setups.current();
    m_camera = engineObject<SessionProviders>(qmlEngine(this))->cameras.create(m_cameras[m_index], {.preset = preset});
    connect(m_camera.get(), &CameraDevice::lost, this, [this] {
        // shoot() toggles, so without this check a lost camera could start a recording instead of
        // ending one.
        if (m_isRecording)
            shoot();                                // ends it
    });
    co_await m_camera->open();
    co_return setup.isCurrent();
}

QCoro::Task<> CameraShooting::setUp()
{
    const Turn setup = m_setups.next();
    m_isReady = false;
    // With m_isReady false, camera() answers null, so bindings let go of the device before open()
    // replaces and thereby destroys it.
    emit changed();                                 // nobody shows the old one any more
    bool isOpen = false;
    try {
        isOpen = co_await open(CameraSettings::UltraHigh);
    } catch (const std::exception &error) {
        if (setup.isCurrent())
            qWarning("[CameraScreen] ultraHigh failed (%s) → veryHigh", error.what());
    }
    // A setup that was overtaken must not go on to the second preset, as open() would replace the
    // newer setup's camera.
    if (!setup.isCurrent())
        co_return;
    try {
        if (!isOpen)
            isOpen = co_await open(CameraSettings::VeryHigh);
    } catch (const std::exception &error) {
        if (setup.isCurrent())
            qWarning("[CameraScreen] Setup error: %s", error.what());
    }
    if (!setup.isCurrent() || !isOpen)
        co_return;
    try {
        m_camera->adjustByItself();
    } catch (const std::exception &) {              // it may have nothing to adjust
    }
    m_minZoom = m_camera->minZoom();
    // Keeps the range valid for the clamps here and in zoomTo(). The zoom starts at 1 where
    // possible, or at the nearest end: a range of 2 to 8 starts at 2.
    m_maxZoom = std::max(m_minZoom, m_camera->maxZoom());
    m_zoom = std::clamp(1.0, m_minZoom, m_maxZoom);
    m_isReady = true;
    emit changed();
}

void CameraShooting::start()
{
    // Until this is set, setUnseen() only stores its flag and opens nothing.
    m_isStarted = true;
    begin();
}

void CameraShooting::leave()
{
    m_isStarted = false;
    m_unseenShot.reset();
    release();
}

void CameraShooting::release()
{
    // Turns go first, so that coroutines still waiting on the device find themselves outdated.
    // m_isShooting is cleared here because an outdated shootNow() returns without doing so. The
    // device goes last, after changed() has made bindings drop it.
    m_life.next();
    m_setups.next();
    m_isShooting = false;
    m_recording.stop();
    m_isReady = false;
    emit changed();
    m_camera.reset();
}

void CameraShooting::setUnseen(bool isUnseen)
{
    // During a shot the change is only noted; shootNow() follows it up once the shot is done.
    if (std::exchange(m_isUnseen, isUnseen) != isUnseen && m_isStarted && !m_isShooting)
        followSight();
}

// What was recorded until then is kept, and shown when the screen is seen again.
void CameraShooting::followSight()
{
    // Ending the recording comes back here: shootNow() calls followSight() again when it is done,
    // and with m_isRecording false by then, the second pass releases the camera.
    if (m_isUnseen && m_isRecording)
        shoot();
    else if (m_isUnseen)
        release();
    else
        begin();
    // The exchange empties the store before the signal goes out, so a handler that leads back here
    // can't get the same shot twice.
    if (!m_isUnseen && m_unseenShot)
        emit shot(*std::exchange(m_unseenShot, std::nullopt));
}

void CameraShooting::show(const CameraShot &made)
{
    if (m_isUnseen)
        m_unseenShot = made;
    else
        emit shot(made);
}

QCoro::Task<> CameraShooting::turnNow()
{
    const Turn life = m_life.current();
    const int other = camera_look::otherCamera(m_cameras, m_index);
    if (other < 0 || m_isShooting)                  // what is being made would be lost
        co_return;
    // Without a running recording the other camera is set up afresh. During one, the same device
    // has to move over, since replacing it would lose the recording.
    if (!m_isRecording || !m_camera->isRecording()) {
        m_index = other;
        m_zoom = 1;
        co_await setUp();
        co_return;
    }
    try {
        // A copy, since begin() may replace m_cameras during the wait.
        const CameraInfo next = m_cameras[other];
        co_await m_camera->moveTo(next);
        if (!life.isCurrent())
            co_return;
        // Set only after the move has succeeded, so after a failure m_index still names the camera
        // in use.
        m_index = other;
        m_zoom = 1;
        emit changed();
    } catch (const std::exception &error) {
        if (life.isCurrent())
            qWarning("[CameraScreen] flip while recording failed: %s", error.what());
    }
}

// What it does with light and distance

void CameraShooting::setVideoMode(bool isVideoMode)
{
    m_isVideoMode = isVideoMode;
    // The modes have different flash settings: Auto and Always belong to photos, Torch to videos.
    m_flash = CameraDevice::Off;
    emit changed();
}

void CameraShooting::cycleFlash()
{
    if (!m_isReady)
        return;
    // The choice stands even if the device refuses it now, and takePhoto() applies it again.
    // zoomTo() differs: it stores the zoom only after the device has taken it.
    m_flash = camera_look::nextFlash(m_flash, m_isVideoMode);
    emit changed();
    try {
        m_camera->setFlash(m_flash);
    } catch (const std::exception &error) {
        qWarning("[CameraScreen] Flash error: %s", error.what());
    }
}

void CameraShooting::zoomTo(qreal level)
{
    if (!m_isReady)
        return;
    const qreal zoom = std::clamp(level, m_minZoom, m_maxZoom);
    try {
        m_camera->setZoom(zoom);
        m_zoom = zoom;
        emit changed();
    } catch (const std::exception &error) {
        qWarning("[CameraScreen] Zoom error: %s", error.what());
    }
}

// Photos and videos

QCoro::Task<> CameraShooting::shootNow()
{
    const Turn life = m_life.current();
    // A press during a shot returns here and leaves the flag to the call that set it. The three
    // steps below catch their exceptions, so that call gets to clear it.
    if (std::exchange(m_isShooting, true))
        co_return;
    if (!m_isVideoMode)
        co_await takePhoto();
    else if (m_isRecording)
        co_await stopRecording();
    else
        co_await startRecording();
    // After a release the flag may already belong to a newer shot, so it is left alone.
    if (!life.isCurrent())
        co_return;
    m_isShooting = false;
    if (m_isUnseen)
        followSight();
}

// The parameters are taken by value because the coroutine outlives the statement in takePhoto()
// that starts it.
static QCoro::Task<> cropInto(Deferred<QString> result, QString path, qreal aspect)
{
    result.resolve(co_await cropPhotoToAspect(path, aspect));
}

QCoro::Task<> CameraShooting::takePhoto()
{
    const Turn life = m_life.current();
    if (!m_isReady)
        co_return;
    try {
        m_camera->setFlash(m_flash);
        const QString path = co_await m_camera->takePicture();
        if (!life.isCurrent())
            co_return;
        const Deferred<QString> cropped;
        // Not awaited: the shot is shown at once, and ShotPreview waits for the cropped file only
        // when sending. Copies of a Deferred share one result, so resolving this one reaches the
        // shot's.
        cropInto(cropped, path, aspect());
        show({.path = path, .aspect = aspect(), .cropped = cropped});
    } catch (const std::exception &error) {
        if (life.isCurrent())
            qWarning("[CameraScreen] Take photo error: %s", error.what());
    }
}

QCoro::Task<> CameraShooting::startRecording()
{
    const Turn life = m_life.current();
    if (!m_isReady)
        co_return;
    try {
        if (m_flash == CameraDevice::Torch || m_flash == CameraDevice::Always)
            m_camera->setFlash(CameraDevice::Torch);
        engineObject<SessionProviders>(qmlEngine(this))->audioFocus.take(*this, [this] {
            if (m_isRecording)
                shoot();                            // ends it
        });
        co_await m_camera->startRecording();
        if (!life.isCurrent())
            co_return;
        m_isVideoMode = m_isRecording = true;       // the other one may have been chosen meanwhile, and could not end it
        m_seconds = 0;
        m_recording.startRepeating(1000ms, [this] {
            ++m_seconds;
            emit changed();
        });
        emit changed();
    } catch (const std::exception &error) {
        if (life.isCurrent())
            qWarning("[CameraScreen] Start recording error: %s", error.what());
    }
}

QCoro::Task<> CameraShooting::stopRecording()
{
    const Turn life = m_life.current();
    m_recording.stop();
    // Cleared before the wait, so that a lost camera or lost audio focus doesn't call shoot()
    // again meanwhile.
    m_isRecording = false;
    // The first tick comes after 1000 ms, so a count of 0 means less than a second. Such a
    // recording is deleted, and its failure brings no toast.
    const bool isTooShort = m_seconds < 1;
    emit changed();
    try {
        const QString path = co_await m_camera->stopRecording();
        if (isTooShort || !life.isCurrent())
            QFile::remove(path);
        else
            show({.path = path, .isVideo = true});
    } catch (const std::exception &error) {
        if (!life.isCurrent())
            co_return;
        qWarning("[CameraScreen] Stop recording error: %s", error.what());
        if (!isTooShort)
            engineObject<AppToast>(qmlEngine(this))->reveal(fixedText<"recordingLost">(), true);        // the other one may be telling why
    }
}

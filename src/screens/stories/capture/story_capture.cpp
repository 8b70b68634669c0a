/*
 * Runs the camera for story photos and films and passes each shot on to an editor. followSight
 * binds or releases the camera according to whether it is seen, busy or shooting. The shutter's
 * steps run through shootOnce, and a finished file goes through edit and showEditor to
 * editorWanted. After their waits the coroutines check a turn: one of m_bindings ends with
 * releaseCamera, one of m_life with leave. m_isBusy holds from edit or the picker until comeBack,
 * and keeps the camera free meanwhile.
 */
#include "story_capture.h"

#include "platform/photos/photo_library.h"
#include "providers/account/security_provider.h"
#include "providers/media/audio_focus.h"
#include "providers/session_providers.h"
#include "screens/chat/conversation/open_screens.h"
#include "screens/media/camera/camera_look.h"
#include "screens/media/picker/media_picker.h"
#include "story_length.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/time_text.h"
#include "utils/waiting.h"
#include "widgets/toast/app_toast.h"

#include <QFileInfo>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

namespace {

// In bytes; a film's file below this counts as empty and is deleted.
constexpr qint64 smallestRecording = 1024;
constexpr milliseconds cameraDelay = 300ms;     // by which a film may be shorter than its recording

// What a camera can't do beside its pictures is left undone.
bool attempt(const std::function<void()> &setting)
{
    // The answer matters to cycleFlash, which keeps its old mode after a failure.
    try {
        setting();
        return true;
    } catch (const std::exception &error) {
        DebugLogService::general(u"[StoryCapture] "_s + QString::fromUtf8(error.what()));
        return false;
    }
}

} // namespace

void StoryCapture::classBegin()
{
    m_providers = engineObject<SessionProviders>(qmlEngine(this));
    connect(&m_providers->security, &SecurityProvider::changed, this, &StoryCapture::lockChanged);
    engineObject<OpenScreens>(qmlEngine(this))->holdWorkOf(*this);         // a clicked notification doesn't close it
}

bool StoryCapture::isLocked() const
{
    return m_providers->security.isLocked();
}

qreal StoryCapture::shape() const
{
    const QSize size = camera() ? camera()->previewSize() : QSize();
    // 1 stands in while there is no picture, which also avoids dividing by a height of 0. A
    // preview of 1920 × 1080 gives about 1.78.
    return size.isEmpty() ? 1 : qreal(size.width()) / size.height();
}

QString StoryCapture::time() const
{
    return time_text::withinHour(m_elapsed / 1s);
}

qreal StoryCapture::progress() const
{
    // Measured against 59 seconds: 29500 ms give 0.5.
    return qreal(m_elapsed.count()) / qreal(longestStory.count());
}

QString StoryCapture::flashIcon() const
{
    return camera_look::flashIcon(m_flash);
}

QString StoryCapture::zoomLabel() const
{
    // The margin avoids a label that would read like no zoom: from a minimum of 1, 1.04 shows
    // nothing and 1.06 shows "1.1×".
    return m_zoom > m_minZoom + 0.05 ? QString::number(m_zoom, 'f', 1) + u'×' : QString();
}

bool StoryCapture::isVideoPath(const QString &path)
{
    return QStringList{u"mp4"_s, u"mov"_s, u"m4v"_s, u"webm"_s}.contains(QFileInfo(path).suffix().toLower());
}

// The camera

void StoryCapture::setShown(bool isShown)
{
    if (std::exchange(m_isShown, isShown) == isShown)
        return;
    emit changed();
    followSight();
    showEditor();
    if (isShown)
        inBackground(loadGalleryThumb());
}

// Nobody is filmed who doesn't see it, nor by a camera that was pulled out; what was recorded until then is kept.
void StoryCapture::followSight()
{
    // While the camera still owes an answer it must not be released. shootOnce calls this again
    // after a step that succeeded, so a change of sight in between isn't lost.
    if (m_isShooting || m_isLeft)
        return;
    const bool isWanted = m_isShown && !m_isBusy;
    const bool isLost = m_camera && m_cameras.isEmpty();
    if (m_isRecording && (!isWanted || isLost)) {
        // The camera is kept for now, since stopVideo needs it to finish the file; the call after
        // that step releases it.
        endVideo();
        return;
    }
    if (!isWanted || isLost)
        releaseCamera();
    // An empty list means that the cameras were never found or that one was lost, so they are
    // listed anew before binding.
    if (isWanted && !m_camera)
        inBackground(m_cameras.isEmpty() ? bootCamera() : bindCamera());
}

void StoryCapture::loseCamera()
{
    m_cameras.clear();                      // another may be left
    followSight();
}

QCoro::Task<> StoryCapture::bootCamera()
{
    // A new turn, so that of two searches under way only the later one goes on.
    const Turn binding = m_bindings.next();
    QList<CameraInfo> cameras;
    // Used when the list comes back empty without an error; an exception replaces it.
    QString failure = fixedText<"noStoryCamera">();
    try {
        cameras = co_await m_providers->cameras.list();
    } catch (const std::exception &error) {
        failure = fixedText<"storyCameraNotOpened">().arg(QString::fromUtf8(error.what()));
    }
    if (!binding.isCurrent())
        co_return;
    if (cameras.isEmpty()) {
        fail(failure);
        co_return;
    }
    m_cameras = cameras;
    m_cameraIndex = camera_look::firstCamera(cameras);
    co_await bindCamera();
}

QCoro::Task<> StoryCapture::bindCamera()
{
    releaseCamera();
    // Taken after releaseCamera, which opens a new turn; one taken before it would be outdated at
    // once.
    const Turn binding = m_bindings.current();
    try {
        m_camera = m_providers->cameras.create(m_cameras[m_cameraIndex], {});
        // The queued signal may arrive when another camera has been bound already; the turn keeps
        // it from dropping that one.
        const auto lose = [this, binding] {
            if (binding.isCurrent())
                loseCamera();
        };
        connect(m_camera.get(), &CameraDevice::lost, this, lose, Qt::QueuedConnection);     // which deletes it
        co_await m_camera->open();
    } catch (const std::exception &error) {
        if (binding.isCurrent())
            fail(fixedText<"storyCameraError">().arg(QString::fromUtf8(error.what())));
        co_return;
    }
    if (!binding.isCurrent())
        co_return;
    readZoomRange();
    m_flash = CameraDevice::Off;
    attempt([this] { m_camera->setFlash(CameraDevice::Off); });
    // Only from here on does camera() hand the device out, and shoot, zoomTo and cycleFlash work.
    m_isBound = true;
    m_error.clear();
    emit cameraChanged();
    emit changed();
}

void StoryCapture::releaseCamera()
{
    // The order counts: waiting bindings are outdated first, then camera() turns null and is
    // announced, and only then is the device deleted, so that nobody is left showing a deleted
    // one.
    m_bindings.next();
    m_isBound = false;
    emit cameraChanged();                   // nobody shows it any more
    emit changed();
    m_camera.reset();
}

void StoryCapture::readZoomRange()
{
    m_zoom = m_minZoom = m_camera->minZoom();
    // The upper end never falls below the lower one, as std::clamp in zoomTo requires.
    m_maxZoom = std::max(m_minZoom, m_camera->maxZoom());
}

void StoryCapture::flip()
{
    const int other = camera_look::otherCamera(m_cameras, m_cameraIndex);
    if (other < 0 || m_isShooting || m_isBusy)
        return;
    // A running film is moved to the other camera; bindCamera would release the device that is
    // recording.
    if (m_isRecording) {
        inBackground(moveRecording(other));
        return;
    }
    m_cameraIndex = other;
    inBackground(bindCamera());
}

QCoro::Task<> StoryCapture::moveRecording(int cameraIndex)
{
    const Turn binding = m_bindings.current();
    // A copy, as m_cameras may be cleared by loseCamera during the wait.
    const CameraInfo other = m_cameras[cameraIndex];
    try {
        co_await m_camera->moveTo(other);
    } catch (const std::exception &) {
        if (binding.isCurrent())
            tell(fixedText<"storyCameraNotFlipped">(), true);
        co_return;
    }
    if (!binding.isCurrent())
        co_return;
    // Changed only after success: if the move fails, the index still names the camera in use.
    m_cameraIndex = cameraIndex;
    readZoomRange();
    emit changed();
}

void StoryCapture::cycleFlash()
{
    const CameraDevice::Flash next = camera_look::nextFlash(m_flash, false);
    // The mode is stored only once the device has accepted it, so the icon doesn't show one that
    // was refused.
    if (!m_isBound || !isBackCamera() || !attempt([&] { m_camera->setFlash(next); }))
        return;
    m_flash = next;
    emit changed();
}

void StoryCapture::zoomTo(qreal level)
{
    const qreal zoom = std::clamp(level, m_minZoom, m_maxZoom);
    if (!m_isBound || std::abs(zoom - m_zoom) < 0.01)
        return;
    m_zoom = zoom;
    attempt([this] { m_camera->setZoom(m_zoom); });
    emit changed();
}

void StoryCapture::leave()
{
    // Steps still waiting stop at their next check of the turn, and m_isLeft keeps followSight
    // from binding a camera again.
    m_life.next();
    m_ticker.stop();
    m_isRecording = false;
    m_isLeft = true;
    releaseCamera();
}

// Photos and films

void StoryCapture::shoot()
{
    // In video mode the first press starts and a later one ends the film, but not before 5
    // seconds. At 2300 ms the hint names 5 and the 3 that remain, as whole seconds are subtracted.
    if (!m_isBound || m_isShooting)
        return;
    if (!m_isVideoMode)
        inBackground(shootOnce(&StoryCapture::capturePhoto, fixedText<"storyPhotoFailed">()));
    else if (!m_isRecording)
        inBackground(shootOnce(&StoryCapture::startVideo, fixedText<"storyRecordingNotStarted">()));
    else if (m_elapsed >= shortestStory)
        endVideo();
    else
        tell(fixedText<"storyRecordingTooShort">().arg(shortestStory / 1s).arg(shortestStory / 1s - m_elapsed / 1s), false);
}

// The common frame of photo, start and stop: m_isShooting shuts out a second press, and an
// exception of the step ends up in the failure text. Afterwards followSight catches up on what it
// passed over meanwhile.
QCoro::Task<> StoryCapture::shootOnce(QCoro::Task<> (StoryCapture::*step)(), QString failure)
{
    const Turn life = m_life.current();
    m_isShooting = true;
    std::optional<QString> why;
    try {
        co_await (this->*step)();
    } catch (const std::exception &error) {
        why = QString::fromUtf8(error.what());
    }
    if (!life.isCurrent())
        co_return;
    m_isShooting = false;
    if (why)
        fail(failure.arg(*why));
    else
        followSight();
}

QCoro::Task<> StoryCapture::capturePhoto()
{
    const Turn life = m_life.current();
    const QString path = co_await m_camera->takePicture();
    if (life.isCurrent())
        edit(path, false);
}

QCoro::Task<> StoryCapture::startVideo()
{
    const Turn life = m_life.current();
    m_providers->audioFocus.take(*this, [this] { endVideo(); });
    co_await m_camera->startRecording();
    if (!life.isCurrent())
        co_return;
    // Taken when the camera has answered, so its starting time doesn't count towards the film.
    m_recordStartedAt = Clock::current().elapsed();
    m_ticker.startRepeating(100ms, [this] { tick(); });
    m_isVideoMode = m_isRecording = true;
    emit changed();
}

void StoryCapture::tick()
{
    const milliseconds elapsed = Clock::current().elapsed() - m_recordStartedAt;
    // At 59 seconds the film ends by itself. Further ticks do no harm, since endVideo ignores them
    // while the stop is under way.
    if (elapsed >= longestStory) {
        endVideo();
        return;
    }
    m_elapsed = elapsed;
    emit ticked();
}

void StoryCapture::endVideo()
{
    if (m_isRecording && !m_isShooting)
        inBackground(shootOnce(&StoryCapture::stopVideo, fixedText<"storyRecordingNotStopped">()));
}

QCoro::Task<> StoryCapture::stopVideo()
{
    const Turn life = m_life.current();
    m_ticker.stop();
    // Measured anew, because m_elapsed is only as fresh as the last tick.
    const milliseconds recorded = Clock::current().elapsed() - m_recordStartedAt;
    const bool isTooShort = recorded < shortestStory;       // it was interrupted
    // A film stopped at 5100 ms waits another 200 ms, up to 5300, so that it still has 5 seconds
    // if it turns out 300 ms shorter. An interrupted one doesn't wait; it is thrown away below.
    if (!isTooShort && recorded < shortestStory + cameraDelay)
        co_await sleepFor(shortestStory + cameraDelay - recorded);
    if (!life.isCurrent())
        co_return;
    const QString path = co_await m_camera->stopRecording();
    if (!life.isCurrent())
        co_return;
    m_isRecording = false;
    m_elapsed = 0ms;
    emit changed();
    emit ticked();
    if (!isTooShort && QFileInfo(path).size() >= smallestRecording) {
        edit(path, true);
        co_return;
    }
    QFile::remove(path);
    tell(isTooShort ? fixedText<"storyTooShort">() : fixedText<"storyRecordingEmpty">(), true);
}

void StoryCapture::edit(const QString &path, bool isVideo)
{
    // Set before shootOnce reaches followSight, which therefore releases the camera instead of
    // keeping it for the next shot.
    m_isBusy = true;
    m_unedited = {path, isVideo};
    showEditor();
}

// Not over the call or the PIN that has ended the recording: it waits until these have gone.
void StoryCapture::showEditor()
{
    if (!m_isShown || !m_unedited)
        return;
    // Emptied as it is read, so that the next setShown doesn't open an editor for the same shot
    // again.
    const Shot shot = *std::exchange(m_unedited, std::nullopt);
    emit editorWanted(shot.path, shot.isVideo);
}

void StoryCapture::comeBack()
{
    m_isBusy = false;
    followSight();
}

// The library

QCoro::Task<> StoryCapture::loadGalleryThumb()
{
    const Turn life = m_life.current();
    PhotoLibrary &library = m_providers->photos;
    try {
        const PhotoLibrary::Access access = co_await library.requestAccess();
        if (!life.isCurrent() || access == PhotoLibrary::Refused)
            co_return;
        const QList<PhotoAlbum> albums = co_await library.albums();
        if (!life.isCurrent() || albums.isEmpty())
            co_return;
        // Just one asset from the start of the first album.
        const QList<PhotoAsset> newest = co_await library.assets(albums.first(), 0, 1);
        if (!life.isCurrent() || newest.isEmpty())
            co_return;
        const QString thumbnail = co_await library.thumbnail(newest.first());
        if (!life.isCurrent() || thumbnail.isNull())
            co_return;
        m_galleryThumb = thumbnail;
        emit changed();
    } catch (const std::exception &error) {
        DebugLogService::general(u"[StoryCapture] no picture of the library: "_s + QString::fromUtf8(error.what()));
    }
}

void StoryCapture::pick()
{
    if (!m_isRecording && !m_isShooting && !m_isBusy)
        inBackground(openGalleryPicker());
}

QCoro::Task<> StoryCapture::openGalleryPicker()
{
    const Turn life = m_life.current();
    // Set before the camera is released, so that no followSight binds it again under the picker.
    m_isBusy = true;
    releaseCamera();                        // the picker has a use for it, too
    const std::optional<MediaPickerResult> picked = co_await MediaPicker::show(*qmlEngine(this), 1, false);
    if (!life.isCurrent())
        co_return;
    // Without a choice the camera comes back; otherwise the file takes the same way as a fresh
    // shot. The suffix decides where the picker doesn't report a film.
    if (!picked || picked->files.isEmpty())
        comeBack();
    else
        edit(picked->files.first(), picked->isVideo || isVideoPath(picked->files.first()));
}

void StoryCapture::fail(const QString &text)
{
    m_ticker.stop();
    m_isRecording = false;
    m_elapsed = 0ms;
    // Set before releaseCamera, whose changed() also announces the error and the end of the
    // recording.
    m_error = text;
    releaseCamera();
    emit ticked();
}

void StoryCapture::tell(const QString &text, bool isError)
{
    engineObject<AppToast>(qmlEngine(this))->show(text, {.isError = isError, .bottomInset = 170});      // above the shutter
}

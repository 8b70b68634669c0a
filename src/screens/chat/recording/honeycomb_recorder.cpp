/*
 * Records a round video: opens a camera, follows the press, tap and slide gestures, counts the
 * time and hands over the finished file. begin() lists the cameras and setUp() opens one; start(),
 * pause(), resume() and finish() then drive the recording, and drop() throws it away. These are
 * coroutines, so the state may change at each wait: a turn of m_life tells whether the work still
 * matters, one of m_setups whether the camera is still the same. The flags for starting,
 * recording, paused and finishing keep the steps from overlapping.
 */
#include "honeycomb_recorder.h"

#include "providers/chat/chat_provider.h"
#include "providers/chat/uploads/media_uploads.h"
#include "providers/media/audio_focus.h"
#include "providers/session_providers.h"
#include "texts/interface_text.h"
#include "utils/background.h"
#include "utils/clock.h"
#include "utils/time_text.h"
#include "utils/waiting.h"
#include "widgets/toast/app_toast.h"

#include <QFile>

using namespace std::chrono_literals;

namespace {

constexpr milliseconds longest = 59s, shortest = 1s;
constexpr CameraSettings settings{.preset = CameraSettings::Medium, .videoBitRate = 1'200'000, .audioBitRate = 96'000};

int firstIndex(const QList<CameraInfo> &cameras, CameraInfo::Facing facing)
{
    const auto found = std::find_if(cameras.begin(), cameras.end(), [facing](const CameraInfo &camera) { return camera.facing == facing; });
    return found == cameras.end() ? -1 : int(found - cameras.begin());
}

// Its file is of no use to anybody.
QCoro::Task<> discard(std::shared_ptr<CameraDevice> camera)
{
    // The camera is held by the coroutine's own pointer, so it lives until the recording has
    // stopped, even if the recorder is gone.
    try {
        const QString path = co_await camera->stopRecording();
        QFile::remove(path);
    } catch (const std::exception &) {                      // then there is none
    }
}

} // namespace

HoneycombRecorder::~HoneycombRecorder()
{
    if (m_isRecording && m_camera)
        inBackground(discard(std::shared_ptr<CameraDevice>(std::move(m_camera))));
}

void HoneycombRecorder::showError(const QString &text)
{
    engineObject<AppToast>(qmlEngine(this))->show(text, {.isError = true});
}

// The camera

void HoneycombRecorder::componentComplete()
{
    inBackground(begin());
}

QCoro::Task<> HoneycombRecorder::begin()
{
    const Turn life = m_life.current();
    QList<CameraInfo> cameras;
    try {
        cameras = co_await engineObject<SessionProviders>(qmlEngine(this))->cameras.list();
    } catch (const std::exception &error) {
        qWarning("[HoneycombRecorder] Camera init error: %s", error.what());
    }
    if (!life.isCurrent())
        co_return;
    // A failed listing ends here too, since the list is still empty then.
    if (cameras.isEmpty()) {
        emit closed();
        co_return;
    }
    m_cameras = cameras;
    // Without a front camera firstIndex gives -1, which becomes 0, the first camera there is.
    m_index = std::max(0, firstIndex(cameras, CameraInfo::Front));
    co_await setUp();
}

void HoneycombRecorder::closeCamera()
{
    // Makes a setUp() that still waits for its camera to open give up instead of reporting it
    // ready.
    m_setups.next();
    m_isReady = false;
    m_isTorchOn = false;
    emit changed();                                         // nobody shows it any more
    m_camera.reset();
}

// Nobody is filmed who doesn't see it, and a call has a use for the camera.
void HoneycombRecorder::setUnseen(bool isUnseen)
{
    // The new value is stored even when nothing else is done. During a recording the camera is
    // only paused, not closed, so what was filmed is kept.
    if (std::exchange(m_isUnseen, isUnseen) == isUnseen || m_isFinishing)
        return;
    if (isUnseen && m_isRecording)
        inBackground(pause());
    else if (isUnseen)
        closeCamera();
    else if (!m_camera && !m_cameras.isEmpty())
        inBackground(setUp());
}

QCoro::Task<> HoneycombRecorder::setUp()
{
    closeCamera();
    if (m_isUnseen)                                         // it opens once it is seen
        co_return;
    // Taken after closeCamera(), which begins a new turn; one taken earlier would be out of date
    // at once.
    const Turn setup = m_setups.current();
    try {
        m_camera = engineObject<SessionProviders>(qmlEngine(this))->cameras.create(m_cameras[m_index], settings);
        connect(m_camera.get(), &CameraDevice::lost, this, [this] {             // what there is can still be sent
            if (m_isRecording && !m_isPaused)
                inBackground(pause());
        });
        co_await m_camera->open();
    } catch (const std::exception &error) {
        if (setup.isCurrent())
            qWarning("[HoneycombRecorder] Camera setup error: %s", error.what());
        co_return;
    }
    if (!setup.isCurrent())
        co_return;
    try {
        m_camera->adjustByItself();
    } catch (const std::exception &) {                      // it may have nothing to adjust
    }
    m_zoom = m_camera->minZoom();
    m_isReady = true;
    emit changed();
    if (m_startsAtOnce && !m_isRecording)
        co_await start();
}

void HoneycombRecorder::toggleTorch()
{
    // The flag changes only after setFlash has gone through, so a failure leaves it as it was.
    if (!hasTorch()) {
        engineObject<AppToast>(qmlEngine(this))->show(fixedText<"torchIsBehind">());
        return;
    }
    try {
        m_camera->setFlash(m_isTorchOn ? CameraDevice::Off : CameraDevice::Torch);
        m_isTorchOn = !m_isTorchOn;
        emit changed();
    } catch (const std::exception &error) {
        qWarning("[HoneycombRecorder] torch failed: %s", error.what());
        showError(fixedText<"noTorch">());
    }
}

void HoneycombRecorder::zoomTo(qreal zoom)
{
    if (!m_isReady)
        return;
    // std::clamp requires that the upper bound isn't below the lower one; the inner max holds to
    // that whatever the camera reports.
    const qreal wanted = std::clamp(zoom, m_camera->minZoom(), std::max(m_camera->minZoom(), m_camera->maxZoom()));
    if (std::exchange(m_zoom, wanted) != wanted)
        m_camera->setZoom(wanted);
}

void HoneycombRecorder::turn() { inBackground(turnNow()); }

QCoro::Task<> HoneycombRecorder::turnNow()
{
    const Turn life = m_life.current();
    const bool isBack = m_cameras.value(m_index).facing == CameraInfo::Back;
    // With an empty list this is -1 and nothing happens.
    const int other = firstIndex(m_cameras, isBack ? CameraInfo::Front : CameraInfo::Back);
    if (other < 0 || other == m_index || m_isFinishing)
        co_return;
    if (!m_isRecording) {
        m_index = other;
        co_await setUp();
        co_return;
    }
    try {
        const CameraInfo next = m_cameras[other];
        // A running recording moves to the other camera, whereas outside one the camera is simply
        // set up anew. The index changes only after success, so after a failure it still names the
        // camera in use.
        co_await m_camera->moveTo(next);
        if (!life.isCurrent())
            co_return;
        m_index = other;
        m_isTorchOn = false;
        emit changed();
    } catch (const std::exception &error) {
        if (!life.isCurrent())
            co_return;
        qWarning("[HoneycombRecorder] flip while recording failed: %s", error.what());
        showError(fixedText<"couldNotTurnCamera">());
    }
}

// Recording

void HoneycombRecorder::press()
{
    m_isPressed = true;
    inBackground(start());
}

void HoneycombRecorder::tap()
{
    if (!m_isRecording) {
        // Locked before the start, so that start() doesn't take the missing press for one that was
        // let go.
        m_isLocked = true;
        inBackground(start());
    } else if (m_isPaused) {
        inBackground(resume());
    } else {
        inBackground(pause());
    }
}

QCoro::Task<> HoneycombRecorder::start()
{
    const Turn life = m_life.current();
    // m_isStarting is set by the last condition, so a start refused for another reason doesn't
    // leave it true and block the next one.
    if (!m_isReady || m_isRecording || m_isFinishing || std::exchange(m_isStarting, true))
        co_return;
    // Remembered now, because the press may end during the waits below.
    const bool isHeldStart = m_isPressed;
    try {
        co_await sleepFor(250ms);
        if (!life.isCurrent())
            co_return;
        // A press let go after 100 ms is noticed here at 250 ms, before anything is recorded, and
        // the recorder just stays open.
        if (!m_isReady || (isHeldStart && !m_isPressed && !m_isLocked)) {        // let go before it began
            m_isStarting = false;
            co_return;
        }
        engineObject<SessionProviders>(qmlEngine(this))->audioFocus.take(*this, [this] {
            if (m_isRecording && !m_isPaused)
                inBackground(pause());
        });
        // The recording flag isn't set yet, so going unseen during this wait closes the camera
        // instead of pausing it.
        const Turn setup = m_setups.current();
        co_await m_camera->startRecording();
        if (!life.isCurrent())
            co_return;
        m_isStarting = false;
        if (!setup.isCurrent())                             // that camera was closed meanwhile
            co_return;
        m_isRecording = true;
        m_hasBegun = false;
        m_recorded = 0ms;
        emit changed();
        emit ticked();
        // Let go while the camera was starting: there is a recording by now, so it has to be
        // dropped.
        if (isHeldStart && !m_isPressed && !m_isLocked) {
            co_await drop(true);
            co_return;
        }
        // Until this is over time() shows the preparing text, and none of it counts towards the
        // length.
        co_await sleepFor(300ms);
        if (!life.isCurrent() || !m_isRecording || m_isFinishing)
            co_return;
        // If it was paused meanwhile, resume() starts the count, as it finds this flag set. If it
        // was resumed before this point, the count starts here.
        m_hasBegun = true;
        if (!m_isPaused)
            count();
    } catch (const std::exception &error) {
        if (!life.isCurrent())
            co_return;
        m_isStarting = false;
        qWarning("[HoneycombRecorder] Start recording error: %s", error.what());
    }
}

void HoneycombRecorder::count()
{
    // m_since marks the present stretch and m_recorded holds the earlier ones. After a pause at 20
    // s the end timer gets the remaining 39 s.
    m_since = Clock::current().elapsed();
    m_end.start(longest - m_recorded, [this] { inBackground(finish()); });
    m_ticks.startRepeating(100ms, [this] { emit ticked(); });
    emit ticked();
}

void HoneycombRecorder::stopCounting()
{
    // recorded() needs m_since, so it is read before the reset. A second call changes nothing in
    // the sum, which matters as finish() may go on to drop().
    m_recorded = recorded();
    m_since.reset();
    m_end.stop();
    m_ticks.stop();
    emit ticked();
}

milliseconds HoneycombRecorder::recorded() const
{
    // The end timer may fire a little late; the cap keeps the length at 59 s and the progress at
    // 1.
    return std::min(longest, m_recorded + (m_since ? Clock::current().elapsed() - *m_since : 0ms));
}

QString HoneycombRecorder::time() const
{
    if (m_isRecording && !m_hasBegun)
        return fixedText<"preparingToRecord">();
    return time_text::minutesAndSeconds(std::chrono::duration_cast<std::chrono::seconds>(recorded()).count());
}

qreal HoneycombRecorder::progress() const
{
    return m_isRecording ? qreal(recorded().count()) / qreal(longest.count()) : 0;
}

QCoro::Task<> HoneycombRecorder::pause()
{
    const Turn life = m_life.current();
    lock();                                                 // what was interrupted isn't sent when the press ends
    try {
        co_await m_camera->pauseRecording();
        // The recording may have been finished or dropped during the wait.
        if (!life.isCurrent() || !m_isRecording)
            co_return;
        m_isPaused = true;
        stopCounting();
        emit changed();
    } catch (const std::exception &error) {
        if (life.isCurrent())
            qWarning("[HoneycombRecorder] Pause error: %s", error.what());
    }
}

QCoro::Task<> HoneycombRecorder::resume()
{
    const Turn life = m_life.current();
    try {
        co_await m_camera->resumeRecording();
        if (!life.isCurrent() || !m_isRecording)
            co_return;
        m_isPaused = false;
        if (m_hasBegun)
            count();
        emit changed();
    } catch (const std::exception &error) {
        if (life.isCurrent())
            qWarning("[HoneycombRecorder] Resume error: %s", error.what());
    }
}

void HoneycombRecorder::lock()
{
    m_isLocked = true;
    m_slide = {};
    emit changed();
    emit slid();
}

void HoneycombRecorder::slideTo(qreal x, qreal y)
{
    if (!isHeld())
        return;
    // Upwards is negative. The lock is checked first, so a slide to x -120, y -90 locks and
    // doesn't cancel.
    if (y < -80) {
        lock();
        return;
    }
    if (x < -100) {
        m_slide = {};
        cancel();
    } else {
        m_slide = {x, y};
    }
    emit slid();
}

void HoneycombRecorder::release()
{
    // Cleared first, as a start() that is still waiting reads it to learn that the press has
    // ended.
    m_isPressed = false;
    m_slide = {};
    emit slid();
    if (isHeld())
        send();
}

void HoneycombRecorder::send() { inBackground(finish()); }

QCoro::Task<> HoneycombRecorder::finish()
{
    const Turn life = m_life.current();
    // The end timer and the user can both ask for the end; whoever comes second finds the
    // recording flag cleared.
    if (!m_isRecording || !m_camera || m_isFinishing)
        co_return;
    // Adds the present stretch to m_recorded, which the check below and the length rely on.
    stopCounting();
    if (m_recorded < shortest) {
        co_await drop(true);
        co_return;
    }
    // Whole seconds, rounded down: 12.7 s are sent as 12.
    const int seconds = int(std::chrono::duration_cast<std::chrono::seconds>(m_recorded).count());
    m_isRecording = false;
    m_isFinishing = true;
    emit changed();
    // What is needed after the wait is held in locals, because the recorder itself may be gone by
    // then.
    const std::shared_ptr<CameraDevice> camera = m_camera;
    const qint64 chatId = m_chatId;
    ChatProvider &chats = engineObject<SessionProviders>(qmlEngine(this))->chat;
    AppToast &toast = *engineObject<AppToast>(qmlEngine(this));
    const Turn account = chats.session().generation.current();
    try {
        const QString path = co_await camera->stopRecording();
        // If the recorder is still there, its listener gets the file. If it is gone but the
        // account is the same, the uploads send it to the remembered chat. After a change of
        // account the file is deleted, so that it doesn't go out under another one.
        if (life.isCurrent())
            emit sent(path, seconds);
        else if (account.isCurrent())
            chats.uploads().sendHoneycombInBubble(chatId, path, seconds);
        else
            QFile::remove(path);
        co_return;
    } catch (const std::exception &error) {
        qWarning("[HoneycombRecorder] Stop recording error: %s", error.what());
    }
    if (account.isCurrent())
        toast.reveal(fixedText<"recordingLost">(), true);   // the other one may be telling why
    if (life.isCurrent())
        emit closed();
}

void HoneycombRecorder::cancel()
{
    // Once finishing has begun the video is on its way and can't be cancelled.
    if (!m_isFinishing)
        inBackground(drop(false));
}

QCoro::Task<> HoneycombRecorder::drop(bool isTooShort)
{
    // next() rather than current(): this call gets the newest turn, and the waiting coroutines
    // find theirs out of date.
    const Turn life = m_life.next();                        // whatever is on its way ends here
    m_setups.next();
    stopCounting();
    const bool wasRecording = std::exchange(m_isRecording, false);
    m_cameras.clear();                                      // none opens again
    m_isReady = false;
    emit changed();
    // Moved out of the member, so that the destructor finds no camera there and doesn't discard it
    // a second time.
    const std::shared_ptr<CameraDevice> camera(std::move(m_camera));
    if (wasRecording && camera)
        co_await discard(camera);
    // The recorder may have gone while the file was being discarded; then there is nobody to tell.
    if (!life.isCurrent())
        co_return;
    if (isTooShort)
        engineObject<AppToast>(qmlEngine(this))->show(fixedText<"roundVideoTooShort">());
    emit closed();
}

/*
 * Opens a camera for the small preview and gives it up again. startNow() runs directly or after
 * the delay of startIn(); release() stops the timer, ends the current life and destroys the
 * device. A start that finds its life over after a wait leaves the members alone, as they may
 * belong to a newer start.
 */
#include "inline_camera.h"

#include "screens/media/camera/camera_look.h"
#include "utils/waiting.h"

using namespace std::chrono_literals;

QCoro::Task<> InlineCamera::startNow()
{
    const Turn life = m_life.next();
    if (m_isUnseen)
        co_return;
    try {
        const QList<CameraInfo> cameras = co_await m_cameras.list();
        const int first = camera_look::firstCamera(cameras);
        if (first < 0 || !life.isCurrent())
            co_return;
        // Stored before it is open, but camera() gives null until m_isReady is set.
        m_camera = m_cameras.create(cameras[first], {.preset = CameraSettings::Medium, .hasSound = false});
        co_await withLimit(m_camera->open(), 3s);
        if (!life.isCurrent())
            co_return;
        m_isReady = true;
        emit changed();
        co_return;
    } catch (const TimeLimitExceeded &) {
        qWarning("[CustomMediaPicker] Camera init timed out");
    } catch (const std::exception &error) {
        if (life.isCurrent())
            qWarning("[CustomMediaPicker] Camera init error: %s", error.what());
    }
    // This check must come before release(), which itself begins a new life and would otherwise
    // end a newer start.
    if (!life.isCurrent())
        co_return;
    release();
    m_hasFailed = true;
    emit changed();
}

void InlineCamera::startIn(milliseconds delay)
{
    m_start.start(delay, [this] { startNow(); });
}

void InlineCamera::release()
{
    m_start.stop();
    m_life.next();
    m_isReady = false;
    emit changed();                         // nobody shows it any more
    m_camera.reset();
}

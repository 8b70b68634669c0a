/*
 * Turns the shot and its caption into a CameraResult, waiting for the cropped photo if there is
 * one.
 */
#include "shot_preview.h"

void ShotPreview::setShot(const CameraShot &shot)
{
    m_shot = shot;
    emit changed();
}

QCoro::Task<> ShotPreview::sendNow()
{
    // Nothing here resets the flag, so a second send() does nothing.
    if (std::exchange(m_isSending, true))
        co_return;
    emit changed();
    const Turn life = m_life.current();
    const QString caption = m_caption.trimmed();
    CameraResult result{m_shot.path, caption.isEmpty() ? QString() : caption, m_shot.isVideo};
    if (m_shot.cropped) {
        const Deferred<QString> cropped = *m_shot.cropped;
        result.file = co_await cropped;
    }
    if (life.isCurrent())
        emit sent(result);
}

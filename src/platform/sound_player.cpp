#include "sound_player.h"

#include <QAudioDevice>
#include <QMediaDevices>
#include <QSoundEffect>
#include <QUrl>

DesktopSounds::DesktopSounds() = default;
DesktopSounds::~DesktopSounds() = default;

bool DesktopSounds::repeat(const QString &sound, qreal volume)
{
    start(sound, QSoundEffect::Infinite, volume);
    return m_effects[sound]->status() != QSoundEffect::Error;
}

void DesktopSounds::stop(const QString &sound)
{
    if (const auto effect = m_effects.value(sound))
        effect->stop();
}

// An effect stays with the device on which it was first heard, also when that is unplugged or was none at all.
void DesktopSounds::start(const QString &sound, int times, qreal volume)
{
    const QAudioDevice output = QMediaDevices::defaultAudioOutput();
    auto &effect = m_effects[sound];
    if (!effect || effect->audioDevice() != output) {
        effect = std::make_shared<QSoundEffect>(output);
        effect->setSource(QUrl("qrc:/sounds/" + sound + ".wav"));
    }
    effect->setLoopCount(times);
    effect->setVolume(volume);
    effect->play();
}

#include "sound_player.h"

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

void DesktopSounds::start(const QString &sound, int times, qreal volume)
{
    auto &effect = m_effects[sound];
    if (!effect) {
        effect = std::make_shared<QSoundEffect>();
        effect->setSource(QUrl("qrc:/sounds/" + sound + ".wav"));
    }
    effect->setLoopCount(times);
    effect->setVolume(volume);
    effect->play();
}

#include "sound_player.h"

#include <QAudioDevice>
#include <QMediaDevices>
#include <QSoundEffect>
#include <QUrl>

DesktopSounds::DesktopSounds() = default;
DesktopSounds::~DesktopSounds() = default;

bool DesktopSounds::repeat(const QString &sound, qreal volume)
{
    return start(sound, QSoundEffect::Infinite, volume).status() != QSoundEffect::Error;
}

void DesktopSounds::stop(const QString &sound)
{
    m_effects.remove(sound);
}

// A new effect each time: one that is played again while it still sounds may fall silent for good, and it stays with the
// device on which it was first heard, also when that is unplugged or was none at all.
QSoundEffect &DesktopSounds::start(const QString &sound, int times, qreal volume)
{
    const auto effect = std::make_shared<QSoundEffect>(QMediaDevices::defaultAudioOutput());
    m_effects.insert(sound, effect);
    effect->setSource(QUrl("qrc:/sounds/" + sound + ".wav"));
    effect->setLoopCount(times);
    effect->setVolume(volume);
    effect->play();
    return *effect;
}

#include "own_sound_player.h"

#include <QAudioDevice>
#include <QMediaDevices>
#include <QSoundEffect>
#include <QUrl>

OwnSoundPlayer::OwnSoundPlayer() = default;
OwnSoundPlayer::~OwnSoundPlayer() = default;

// A new effect each time, as for DesktopSounds.
void OwnSoundPlayer::open(const QString &path)
{
    m_effect = std::make_unique<QSoundEffect>(QMediaDevices::defaultAudioOutput());
    m_effect->setSource(QUrl::fromLocalFile(path));
    m_effect->setVolume(float(m_volume));
}

void OwnSoundPlayer::play()
{
    if (m_effect)
        m_effect->play();
}

void OwnSoundPlayer::pause()
{
    m_effect.reset();
}

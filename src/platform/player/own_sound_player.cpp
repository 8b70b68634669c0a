#include "own_sound_player.h"

#include "platform/own_sound.h"

OwnSoundPlayer::OwnSoundPlayer() = default;
OwnSoundPlayer::~OwnSoundPlayer() = default;

void OwnSoundPlayer::open(const QString &path)
{
    m_path = path;
    m_sound.reset();
}

void OwnSoundPlayer::play()
{
    m_sound = std::make_unique<OwnSound>(m_path, m_volume);
}

void OwnSoundPlayer::pause()
{
    m_sound.reset();
}

#include "sound_player.h"

#include "own_sound.h"

#include <QFile>

static QString fileOf(const QString &sound)
{
    return ":/sounds/" + sound + ".wav";
}

DesktopSounds::DesktopSounds() = default;
DesktopSounds::~DesktopSounds() = default;

void DesktopSounds::play(const QString &sound)
{
    m_heard.insert(sound, std::make_shared<OwnSound>(fileOf(sound)));
}

bool DesktopSounds::repeat(const QString &sound, qreal volume)
{
    m_heard.insert(sound, std::make_shared<OwnSound>(fileOf(sound), volume, true));
    return QFile::exists(fileOf(sound));
}

void DesktopSounds::stop(const QString &sound)
{
    m_heard.remove(sound);
}

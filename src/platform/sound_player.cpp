#include "sound_player.h"

#include <QSoundEffect>
#include <QUrl>

DesktopSounds::DesktopSounds() = default;
DesktopSounds::~DesktopSounds() = default;

void DesktopSounds::play(const QString &sound)
{
    auto &effect = m_effects[sound];
    if (!effect) {
        effect = std::make_shared<QSoundEffect>();
        effect->setSource(QUrl("qrc:/sounds/" + sound + ".wav"));
    }
    effect->play();
}

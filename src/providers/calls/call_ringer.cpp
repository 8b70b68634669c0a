#include "call_ringer.h"

#include "platform/sound_player.h"
#include "services/calls/call_log.h"

using namespace Qt::Literals::StringLiterals;

void CallRinger::startIncomingRing()
{
    start(u"ringtone"_s, 1.0, u"incoming ring"_s);
}

void CallRinger::startRingback()
{
    start(u"ringback"_s, 0.7, u"ringback"_s);
}

void CallRinger::stop()
{
    if (!m_playing.isEmpty())
        m_sounds.stop(std::exchange(m_playing, {}));
}

void CallRinger::start(const QString &sound, qreal volume, const QString &nameInLog)
{
    stop();
    logCallStep(nameInLog + u": preparing"_s);
    if (!m_sounds.repeat(sound, volume))
        return logCallStep(nameInLog + u" ERROR: the sound can't be played"_s);
    m_playing = sound;
    logCallStep(nameInLog + u": playing"_s);
}

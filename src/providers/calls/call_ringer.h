#pragma once

#include <QString>

class SoundPlayer;

// The two sounds of a call, one at a time. Where they can't be played the call goes on without them.
class CallRinger
{
public:
    explicit CallRinger(SoundPlayer &sounds) : m_sounds(sounds) {}
    ~CallRinger() { stop(); }

    void startIncomingRing();
    void startRingback();
    void stop();
    bool isRingbackPlaying() const { return m_playing == u"ringback"; }

private:
    void start(const QString &sound, qreal volume, const QString &nameInLog);

    SoundPlayer &m_sounds;
    QString m_playing;
};

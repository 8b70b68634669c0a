#pragma once

#include <QByteArray>
#include <QJsonArray>

namespace standin {

// Something like a spoken sentence: a WAV file of 44,100 Hz, one channel.
QByteArray voice(int number, int seconds);

// What the service finds out about a WAV file of 16 bits; a duration of 0 for anything else
struct SoundFacts
{
    int seconds = 0;
    QJsonArray waveform;                // 0 to 1
};
SoundFacts soundFacts(const QByteArray &wav);

}

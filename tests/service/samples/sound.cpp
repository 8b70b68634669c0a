/*
 * Makes WAV files and measures them. voice() computes 16-bit samples and puts a 44-byte header
 * before them; soundFacts() reads such bytes back into a duration and 64 bars of loudness.
 */
#include "sound.h"

#include "bytes.h"


#include <cmath>

namespace standin {

namespace {

const int rate = 44100;
const int headSize = 44;

}

QByteArray voice(int number, int seconds)
{
    QByteArray samples;
    samples.reserve(rate * seconds * 2);
    for (int i = 0; i < rate * seconds; ++i) {
        const double time = double(i) / rate;
        const double syllable = std::pow(std::sin(time * (9 + number % 3)), 2) * (0.5 + 0.5 * std::sin(time * 1.7 + number));
        const double pitch = 150 + 20 * (number % 5) + 15 * std::sin(time * 3);
        const double tone = std::sin(2 * M_PI * pitch * time) + 0.5 * std::sin(4 * M_PI * pitch * time);
        // The two sines add up to less than 1.5, so a sample stays below 13,500 and fits 16 bits.
        samples += littleEndian(qint16(9000 * syllable * tone));
    }
    return "RIFF" + littleEndian(quint32(headSize - 8 + samples.size())) + "WAVEfmt " + littleEndian(quint32(16)) + littleEndian(quint16(1))
        + littleEndian(quint16(1)) + littleEndian(quint32(rate)) + littleEndian(quint32(rate * 2)) + littleEndian(quint16(2)) + littleEndian(quint16(16))
        + "data" + littleEndian(quint32(samples.size())) + samples;
}

SoundFacts soundFacts(const QByteArray &wav)
{
    // Without "data" the search gives -1, start becomes 7, and the check below refuses the file.
    const qsizetype start = wav.indexOf("data") + 8;
    if (!wav.startsWith("RIFF") || wav.size() < headSize || start < headSize)
        return {};
    const quint32 bytesPerSecond = qFromLittleEndian<quint32>(wav.constData() + 28);
    const qsizetype count = (wav.size() - start) / 2;
    SoundFacts facts;
    facts.seconds = bytesPerSecond == 0 ? 0 : int(std::lround(double(wav.size() - start) / bytesPerSecond));
    const int bars = 64;
    QList<double> peaks(bars, 0);
    // Starting at 1 keeps the division below valid for silence.
    double loudest = 1;
    for (qsizetype i = 0; i < count; ++i) {
        const double level = std::abs(qFromLittleEndian<qint16>(wav.constData() + start + i * 2));
        // Spreads the samples over the bars: of 32,000, sample 500 falls into bar 1. As i stays
        // below count, the index never reaches 64.
        double &peak = peaks[i * bars / count];
        peak = qMax(peak, level);
        loudest = qMax(loudest, level);
    }
    for (const double peak : peaks)
        facts.waveform << std::round(peak / loudest * 100) / 100;
    return facts;
}

}

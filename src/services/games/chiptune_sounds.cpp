/*
 * Computes sounds as 16-bit mono samples and wraps them in a WAV header. A jingle is first a list
 * of notes, from which keyOf makes a name and render makes the bytes. The rustle skips the notes
 * and is shaped noise.
 */
#include "chiptune_sounds.h"

#include <QDataStream>
#include <QIODevice>
#include <QRandomGenerator>

#include <cmath>
#include <numbers>

namespace chiptune {

namespace {

constexpr int sampleRate = 22050;
using Samples = std::vector<qint16>;

int samplesIn(int ms)
{
    // 90 ms are 1984.5 samples, rounded to 1985.
    return int(std::lround(double(sampleRate) * ms / 1000));
}

qint16 sampleOf(double level)
{
    // The level has to stay within -1 and 1, or the result doesn't fit into 16 bits.
    return qint16(std::lround(level * 32767));
}

void addSilence(Samples &samples, int ms)
{
    samples.resize(samples.size() + size_t(samplesIn(ms)));
}

void addNote(Samples &samples, Note note)
{
    const int count = samplesIn(note.duration);
    const double period = sampleRate / note.frequency;
    for (int i = 0; i < count; ++i) {
        // The first half of each period is up, the second down. At 523.25 Hz a period is about
        // 42.1 samples, and fmod keeps the fraction, so the pitch doesn't drift.
        const double sign = std::fmod(i, period) / period < 0.5 ? 1 : -1;
        const double left = 1 - double(i) / count;
        // The square makes the note fade quickly: halfway through, a quarter of the loudness is
        // left. It ends near zero, which avoids a click.
        samples.push_back(sampleOf(sign * left * left * 0.35));
    }
}

void addBurst(Samples &samples, QRandomGenerator &chance, int ms, double loudness)
{
    const int count = samplesIn(ms);
    double noise = 0;
    for (int i = 0; i < count; ++i) {
        // Mixing in the previous value dulls the hiss. The weights add up to 1, so the noise stays
        // within -1 and 1.
        noise = 0.6 * noise + 0.4 * (2 * chance.generateDouble() - 1);
        // Half a sine wave lets the burst swell from silence and sink back.
        samples.push_back(sampleOf(std::sin(std::numbers::pi * i / count) * noise * loudness));
    }
}

QByteArray wav(const Samples &samples)
{
    const auto size = quint32(2 * samples.size());
    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    // QDataStream writes big-endian by default, but RIFF numbers are little-endian.
    out.setByteOrder(QDataStream::LittleEndian);
    out.writeRawData("RIFF", 4);
    // The bytes after this field: 4 for "WAVE", 24 for the format chunk, 8 for the data header,
    // then the samples. 100 samples give 236.
    out << 36 + size;
    out.writeRawData("WAVEfmt ", 8);
    out << quint32(16) << quint16(1) << quint16(1);                                 // PCM, one channel
    out << quint32(sampleRate) << quint32(2 * sampleRate) << quint16(2) << quint16(16);
    out.writeRawData("data", 4);
    out << size;
    for (const qint16 sample : samples)
        out << sample;
    return bytes;
}

} // namespace

Notes wordJingle(int count, bool bonus)
{
    constexpr double scale[] = {523.25, 587.33, 659.25, 783.99, 880.0, 1046.5, 1174.66, 1318.51, 1567.98, 1760.0};
    Notes notes;
    // The scale has ten notes, so a count of 15 plays ten, and a count of 0 or 1 still plays two.
    // That also keeps last() valid below.
    for (int i = 0; i < std::clamp(count, 2, 10); ++i)
        notes.append({scale[i], 90});
    notes.last().duration = 220;
    if (bonus)
        notes += Notes{{2093.0, 90}, {1567.98, 90}, {2093.0, 300}};
    return notes;
}

Notes sadJingle()
{
    return {{392.0, 120}, {329.63, 120}, {261.63, 260}};
}

QString keyOf(const Notes &notes)
{
    QStringList parts;
    for (const Note &note : notes)
        parts.append(QStringLiteral("%1-%2").arg(std::lround(note.frequency)).arg(note.duration));
    return parts.join(u'_');
}

QByteArray render(const Notes &notes)
{
    Samples samples;
    for (const Note &note : notes) {
        addNote(samples, note);
        addSilence(samples, 12);
    }
    return wav(samples);
}

QByteArray renderRustle()
{
    QRandomGenerator chance(7);                 // the same rustle each time
    Samples samples;
    addBurst(samples, chance, 90, 0.3);
    addSilence(samples, 30);
    // The generator goes on from where the first burst left it, so the second has other noise.
    addBurst(samples, chance, 110, 0.26);
    return wav(samples);
}

} // namespace chiptune

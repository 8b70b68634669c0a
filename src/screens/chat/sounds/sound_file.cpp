#include "sound_file.h"

#include "utils/size_text.h"

#include <cmath>
#include <random>

using namespace Qt::StringLiterals;

namespace {

// For messages without one: always the same for the same message.
QList<qreal> imagined(qint64 id, int seconds)
{
    const qint64 seed = id * 7 + seconds * 13;
    std::minstd_rand generator(static_cast<std::minstd_rand::result_type>(seed));      // the same everywhere
    QList<qreal> wave;
    for (int i = 0; i < std::clamp(seconds * 10, 30, 200); ++i) {
        const double chance = double(generator() - 1) / (std::minstd_rand::modulus - 1);
        const double value = 0.25 + 0.25 * std::sin(0.15 * i + 0.1 * seed) + 0.15 * std::sin(0.4 * i + 0.3 * seed) + 0.35 * chance;
        wave.append(std::clamp(value, 0.08, 1.0));
    }
    return wave;
}

} // namespace

QString SoundFile::size() const
{
    return file.size.value_or(0) > 0 ? size_text::roundedFromKilobytes(*file.size) : QString();
}

QList<qreal> SoundFile::wave() const
{
    return resampled(file.waveform.isEmpty() ? imagined(file.id, file.duration.value_or(3)) : file.waveform);
}

QString SoundFile::nameOf(const QString &filename)
{
    if (filename.isEmpty())
        return u"Audio"_s;
    const qsizetype dot = filename.lastIndexOf(u'.');
    QString name = dot > 0 ? filename.left(dot) : filename;
    return name.replace(u'_', u' ').replace(u'-', u' ').trimmed();
}

QList<qreal> resampled(const QList<qreal> &wave)
{
    constexpr int wanted = 80;
    const int count = int(wave.size());
    if (count == wanted || count == 0)
        return wave;
    QList<qreal> result;
    for (int i = 0; i < wanted; ++i) {
        if (count == 1) {
            result.append(wave.first());
        } else if (count < wanted) {
            const double place = (count - 1) * double(i) / (wanted - 1);
            const int before = std::clamp(int(place), 0, count - 2);
            result.append(wave[before] * (1 - (place - before)) + wave[before + 1] * (place - before));
        } else {
            const int start = i * count / wanted, end = std::clamp(count * (i + 1) / wanted, start + 1, count);
            result.append(std::max(0.0, *std::max_element(wave.begin() + start, wave.begin() + end)));
        }
    }
    return result;
}

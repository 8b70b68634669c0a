#include "wav_file.h"

#include <QDataStream>

#include <cmath>
#include <stdexcept>

WavFile::WavFile(const QString &path) : m_file(path)
{
    m_isBroken = !m_file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly);
}

void WavFile::add(std::span<const qint16> samples)
{
    if (samples.empty())
        return;
    if (m_size == 0) {
        const QByteArray beginning = header(0);
        write(beginning.constData(), beginning.size());
    }
    const qint64 size = qint64(samples.size_bytes());
    write(reinterpret_cast<const char *>(samples.data()), size);
    m_size += size;
    int loudest = 0;
    for (const int sample : samples)
        loudest = std::max(loudest, std::abs(sample));
    m_loudest = loudest;
}

void WavFile::write(const char *data, qint64 size)
{
    m_isBroken = m_isBroken || m_file.write(data, size) != size;
}

void WavFile::finish()
{
    if (m_size > 0) {
        const QByteArray whole = header(quint32(m_size));
        m_isBroken = !m_file.seek(0) || m_isBroken;
        write(whole.constData(), whole.size());
    }
    m_isBroken = !m_file.flush() || m_isBroken;
    m_file.close();
    if (m_isBroken)
        throw std::runtime_error("the recording can't be written: " + m_file.errorString().toStdString());
}

double WavFile::level() const
{
    constexpr double silence = -160;
    return m_loudest > 0 ? 20 * std::log10(m_loudest / 32768.0) : silence;
}

QByteArray WavFile::header(quint32 size)
{
    constexpr quint16 pcm = 1, channels = 1, bytes = sizeof(qint16);
    QByteArray text;
    QDataStream stream(&text, QIODevice::WriteOnly);
    stream.setByteOrder(QDataStream::LittleEndian);
    stream.writeRawData("RIFF", 4);
    stream << quint32(36 + size);
    stream.writeRawData("WAVEfmt ", 8);
    stream << quint32(16) << pcm << channels << quint32(rate) << quint32(rate * bytes) << bytes << quint16(8 * bytes);
    stream.writeRawData("data", 4);
    stream << size;
    return text;
}

#include "wav_file.h"

#include <QDataStream>

#include <cmath>
#include <stdexcept>

static constexpr int sizeOfHeader = 44;

WavFile::WavFile(const QString &path) : m_file(path)
{
    m_isCutOff = !m_file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly | QIODevice::Unbuffered);
}

void WavFile::add(std::span<const qint16> samples)
{
    if (samples.empty())
        return;
    if (m_file.pos() == 0) {
        const QByteArray beginning = header(0);
        write(beginning.constData(), beginning.size());
    }
    write(reinterpret_cast<const char *>(samples.data()), qint64(samples.size_bytes()));
    int loudest = 0;
    for (const int sample : samples)
        loudest = std::max(loudest, std::abs(sample));
    m_loudest = loudest;
}

void WavFile::write(const char *data, qint64 size)
{
    m_isCutOff = m_isCutOff || m_file.write(data, size) != size;
}

void WavFile::finish()
{
    const std::string error = m_file.errorString().toStdString();
    if (m_file.size() >= sizeOfHeader) {                    // what there is can be heard, also without its end
        const QByteArray whole = header(quint32(m_file.size() - sizeOfHeader));
        m_isCutOff = !m_file.seek(0) || m_file.write(whole) != whole.size() || m_isCutOff;
    }
    m_file.close();
    if (m_isCutOff)
        throw std::runtime_error("the recording can't be written: " + error);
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

#pragma once

#include <QFile>

#include <atomic>
#include <span>

// Sound as it comes, in a WAV file: one channel of 44,100 samples a second. The file is empty until the first of them.
class WavFile
{
public:
    static constexpr int rate = 44100;

    explicit WavFile(const QString &path);                  // of a file that is there

    void add(std::span<const qint16> samples);
    void finish();                                          // the file is whole now; throws when it lacks its end
    bool isCutOff() const { return m_isCutOff; }            // it takes no more. Any thread may ask.
    double level() const;           // of what came last, in dBFS: 0 is as loud as can be. Any thread may ask.

private:
    void write(const char *data, qint64 size);              // as long as there is room
    static QByteArray header(quint32 size);                 // of all samples together

    QFile m_file;
    std::atomic<bool> m_isCutOff = false;
    std::atomic<int> m_loudest = 0;
};

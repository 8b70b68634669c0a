#pragma once

#include "audio_input.h"
#include "utils/timer.h"
#include "utils/waiting.h"
#include "wav_file.h"

#include <cmath>
#include <numbers>

// For tests: hears a tone, or silence, for as long as the program's clock says.
class ScriptedAudioInput : public AudioInput
{
public:
    double loudness = 0.5;                                  // 0 to 1; a half is -6 dBFS
    milliseconds delay{0};                                  // until it hears
    std::string refusal;                                    // there is no microphone, or it may not be used
    bool isLost = false;                                    // pulled out while it hears
    int open = 0;                                           // microphones, now

    std::unique_ptr<AudioRecording> record(const QString &path) override { return std::make_unique<Recording>(*this, path); }

private:
    class Recording : public AudioRecording
    {
    public:
        Recording(ScriptedAudioInput &input, const QString &path) : m_input(input), m_file(path) { ++m_input.open; }
        ~Recording() override { close(); }

        QCoro::Task<> start() override
        {
            if (!m_input.refusal.empty()) {
                m_hears.fail(std::make_exception_ptr(std::runtime_error(m_input.refusal)));
                return m_hears.task();
            }
            m_timer.start(m_input.delay, [this] {
                m_start = Clock::current().elapsed();
                m_timer.startRepeating(milliseconds(20), [this] { hear(); });
                m_hears.resolve();
            });
            return m_hears.task();
        }
        QCoro::Task<> stop() override
        {
            close();
            m_file.finish();
            co_return;
        }
        double level() const override { return m_file.level(); }
        bool isLost() const override { return m_input.isLost || m_file.isCutOff(); }

    private:
        void hear()
        {
            const qint64 end = (Clock::current().elapsed() - m_start).count() * WavFile::rate / 1000;
            std::vector<qint16> samples;
            for (; m_heard < end; ++m_heard)
                samples.push_back(qint16(32767 * m_input.loudness * std::sin(2 * std::numbers::pi * 441 * m_heard / WavFile::rate)));
            m_file.add(samples);
        }
        void close()
        {
            m_timer.stop();
            if (!std::exchange(m_isClosed, true))
                --m_input.open;
            m_hears.fail(std::make_exception_ptr(std::runtime_error("stopped")));       // unless it does already
        }

        ScriptedAudioInput &m_input;
        WavFile m_file;
        Deferred<> m_hears;
        Timer m_timer;
        milliseconds m_start{0};
        qint64 m_heard = 0;
        bool m_isClosed = false;
    };
};

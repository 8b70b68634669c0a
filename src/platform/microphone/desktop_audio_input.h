#pragma once

#include "audio_input.h"

#include <QThread>

// The microphone that the desktop has chosen.
class DesktopAudioInput : public AudioInput
{
public:
    ~DesktopAudioInput() override;
    std::unique_ptr<AudioRecording> record(const QString &path) override;

private:
    QThread m_thread;                       // the sound server may take its time, and sound must not wait for the window
};

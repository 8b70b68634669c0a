#pragma once

#include <QCoroTask>
#include <QString>

#include <memory>

// What the microphone hears, written into a file as it comes. The microphone is closed when this goes, also while it is
// only being opened.
class AudioRecording
{
public:
    virtual ~AudioRecording() = default;

    virtual QCoro::Task<> start() = 0;                      // until it hears; throws when there is nothing to hear with
    virtual QCoro::Task<> stop() = 0;                       // the file is whole then; throws when it lacks something
    virtual double level() const = 0;                       // now, in dBFS
    virtual bool isLost() const = 0;                        // it hears nothing more: the microphone has gone, or the disk is full
};

// The microphone. Its files are WAV, with one channel of 44,100 samples a second.
class AudioInput
{
public:
    virtual ~AudioInput() = default;
    virtual std::unique_ptr<AudioRecording> record(const QString &path) = 0;        // answers at once; the file is there
};

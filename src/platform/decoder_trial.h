#pragma once

#include "decoder_process.h"

#include <QString>

// Whether a file is read once more after the process that should read it has ended. The only judge of that: what a process has
// died of is unreadable from then on.
class DecoderTrial
{
public:
    explicit DecoderTrial(const QString &name) : m_name(name) {}        // which tells files apart

    bool isWorthOne() const;                        // an attempt
    bool isAlone() const;                           // the next one needs a process that has seen no other file
    void fail(const DecoderProcess &process, quint32 file);             // it has given no answer
    void succeed() { m_failures = m_blames = 0; }

private:
    const QString m_name;
    int m_failures = 0, m_blames = 0;               // in a row
};

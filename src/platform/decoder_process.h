#pragma once

#include "apart/decoder_messages.h"
#include "apart/small_program.h"

#include <QMutex>

#include <optional>


// A process that reads what strangers have sent. It may die of it, and nothing else does.
class DecoderProcess
{
public:
    DecoderProcess();
    ~DecoderProcess();                              // whatever it does, it ends
    Q_DISABLE_COPY_MOVE(DecoderProcess)

    // For all threads, which wait for each other. None when it has ended; the request's file is to blame when it did so
    // over this very request.
    template<typename Answer>
    std::optional<Answer> ask(const decoder::Request &request, int handle)
    {
        Answer answer;
        return ask(request, handle, &answer, sizeof answer) ? std::optional(answer) : std::nullopt;
    }
    void forget(quint32 file);
    void giveUp();                                  // who waits gets no answer; the process is of no use then

    bool hasEnded() const;
    bool hasDiedOf(quint32 file) const;             // or was given up over it
    bool wasSilent() const { return m_wasSilent; }  // for too long: the machine may be to blame

    static quint32 newNumber();                     // for a file
    static bool isAnyAsked();                       // somebody waits for an answer

    // What a process has died of isn't tried again while the program runs. `name` tells files apart.
    static void refuse(const QString &name);
    static bool isRefused(const QString &name);

private:
    bool ask(const decoder::Request &request, int handle, void *answer, size_t size);

    const SmallProgram m_program = SmallProgram::start(SmallProgram::Decoder);
    QMutex m_asking;
    std::atomic<bool> m_hasEnded = false;
    std::atomic<quint32> m_culprit = 0;
    std::atomic<bool> m_wasSilent = false;
};

#pragma once

#include "apart/decoder_messages.h"
#include "apart/small_program.h"
#include "trial.h"

#include <QMutex>

#include <functional>
#include <optional>

// A process that reads what strangers have sent. It may die of it, and nothing else does.
class DecoderProcess
{
public:
    static bool isPossible();                       // else the machine is too full for one

    DecoderProcess();
    ~DecoderProcess();                              // whatever it does, it ends
    Q_DISABLE_COPY_MOVE(DecoderProcess)

    // For all threads, which wait for each other. None when it has ended.
    template<typename Answer>
    std::optional<Answer> ask(const decoder::Request &request, int handle)
    {
        Answer answer;
        return ask(request, handle, &answer, sizeof answer) ? std::optional(answer) : std::nullopt;
    }
    void forget(quint32 file);
    void giveUp();                                  // who waits gets no answer; the process is of no use then
    bool hasEnded() const;

    Trial::Blame blameOf(quint32 file) const { return m_culprit == file ? m_blame.load() : Trial::None; }
    bool hadOthers() const { return m_files > 1; }

    static bool isAnyAsked();                       // somebody waits for an answer

    // Where the system doesn't let a process confine itself, it reads nothing. That is told once, on the program's thread.
    static bool isRefused();
    static std::function<void()> onRefusal;

private:
    bool ask(const decoder::Request &request, int handle, void *answer, size_t size);
    Trial::Blame learnEnd() const;

    const quint32 m_number = SmallProgram::newNumber();
    const int m_socket;
    QMutex m_asking;
    std::atomic<int> m_files = 0;                   // that it was given
    std::atomic<bool> m_hasEnded = false;
    std::atomic<bool> m_isGivenUp = false;
    std::atomic<quint32> m_culprit = 0;
    std::atomic<Trial::Blame> m_blame = Trial::None;
};

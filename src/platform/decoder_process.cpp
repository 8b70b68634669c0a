#include "decoder_process.h"

#include "apart/message_socket.h"

#include <QCoreApplication>

#include <cerrno>

#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

extern "C" {                                        // which the header of some releases doesn't say
#include <sys/pidfd.h>
}

using namespace decoder;

namespace {

constexpr timeval s_longestSilence{60, 0};          // it limits its own time; this is for one that only sleeps

std::atomic<int> s_waiting = 0;
std::atomic<bool> s_isRefused = false;

bool isHungUp(int socket)
{
    pollfd state{socket, POLLIN, 0};
    return poll(&state, 1, 0) > 0;                  // nothing comes that wasn't asked for
}

// None when it lives on: what has got hold of it may only have hung up.
std::optional<siginfo_t> endOf(pid_t process)
{
    constexpr int patience = 1000;                  // ms
    const int handle = pidfd_open(process, 0);
    pollfd state{handle, POLLIN, 0};
    const bool hasEnded = poll(&state, 1, patience) > 0;
    close(handle);
    siginfo_t end = {};
    return hasEnded && waitid(P_PID, id_t(process), &end, WEXITED | WNOHANG | WNOWAIT) == 0 ? std::optional(end) : std::nullopt;
}

void tellRefusal()
{
    if (s_isRefused.exchange(true))
        return;
    qWarning("no picture is shown: the system can't confine what reads them");
    QMetaObject::invokeMethod(qApp, [] {
        if (const auto tell = std::exchange(DecoderProcess::onRefusal, nullptr))
            tell();
    }, Qt::QueuedConnection);
}

} // namespace

std::function<void()> DecoderProcess::onRefusal;

DecoderProcess::DecoderProcess() : m_hasEnded(!m_program.isRunning())
{
    for (const int way : {SO_RCVTIMEO, SO_SNDTIMEO})
        setsockopt(m_program.socket, SOL_SOCKET, way, &s_longestSilence, sizeof s_longestSilence);
}

DecoderProcess::~DecoderProcess()
{
    if (!m_program.isRunning())
        return;
    close(m_program.socket);
    kill(m_program.process, SIGKILL);
    waitpid(m_program.process, nullptr, 0);
}

bool DecoderProcess::ask(const Request &request, int handle, void *answer, size_t size)
{
    const QMutexLocker lock(&m_asking);
    if (m_hasEnded)
        return false;
    if (isHungUp(m_program.socket) || !sendMessage(m_program.socket, request, handle)) {
        learnEnd();
        m_hasEnded = true;
        return false;
    }
    if (request.kind == Request::OpenAnimation || request.kind == Request::OpenPicture)
        ++m_files;
    ++s_waiting;
    const ssize_t received = TEMP_FAILURE_RETRY(recv(m_program.socket, answer, size, 0));
    const bool wasSilent = received < 0 && errno == EAGAIN;
    --s_waiting;
    if (received == ssize_t(size))
        return true;
    m_blame = wasSilent ? Trial::Perhaps : learnEnd();
    m_culprit = request.file;
    m_hasEnded = true;
    return false;
}

Trial::Blame DecoderProcess::learnEnd() const
{
    if (m_isGivenUp)
        return Trial::None;
    const auto end = endOf(m_program.process);
    if (end && end->si_code == CLD_EXITED && end->si_status == SmallProgram::cannotBeConfined)
        tellRefusal();
    return end ? Trial::blameFor(end->si_code, end->si_status) : Trial::Surely;
}

void DecoderProcess::forget(quint32 file)
{
    const Request request{.kind = Request::Close, .file = file};
    sendMessage(m_program.socket, request, -1, MSG_DONTWAIT);
}

void DecoderProcess::giveUp()
{
    m_isGivenUp = true;
    shutdown(m_program.socket, SHUT_RDWR);
}

bool DecoderProcess::hasEnded() const
{
    pollfd state{m_program.socket, 0, 0};
    return m_hasEnded || poll(&state, 1, 0) > 0;    // it may have been killed while nobody asked it
}

quint32 DecoderProcess::newNumber()
{
    static std::atomic<quint32> s_files = 0;
    return ++s_files;
}

bool DecoderProcess::isAnyAsked()
{
    return s_waiting > 0;
}

bool DecoderProcess::isRefused()
{
    return s_isRefused;
}

#include "decoder_process.h"

#include "apart/message_socket.h"

#include <QSet>

#include <cerrno>

#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace decoder;

namespace {

constexpr timeval s_longestSilence{60, 0};          // it limits its own time; this is for one that only sleeps

QMutex s_lock;
QSet<QString> s_refused;
std::atomic<int> s_waiting = 0;

bool isHungUp(int socket)
{
    pollfd state{socket, POLLIN, 0};
    return poll(&state, 1, 0) > 0;                  // nothing comes that wasn't asked for
}

} // namespace

DecoderProcess::DecoderProcess()
{
    if (!m_program.isRunning())
        qWarning("no picture is shown");
    for (const int way : {SO_RCVTIMEO, SO_SNDTIMEO})
        setsockopt(m_program.socket, SOL_SOCKET, way, &s_longestSilence, sizeof s_longestSilence);
    m_hasEnded = !m_program.isRunning();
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
    if (m_hasEnded || isHungUp(m_program.socket) || !sendMessage(m_program.socket, request, handle)) {
        m_hasEnded = true;
        return false;
    }
    ++s_waiting;
    const ssize_t received = TEMP_FAILURE_RETRY(recv(m_program.socket, answer, size, 0));
    --s_waiting;
    if (received == ssize_t(size))
        return true;
    m_wasSilent = received < 0 && errno == EAGAIN;
    m_culprit = request.file;
    m_hasEnded = true;
    return false;
}

void DecoderProcess::forget(quint32 file)
{
    const Request request{.kind = Request::Close, .file = file};
    sendMessage(m_program.socket, request, -1, MSG_DONTWAIT);
}

void DecoderProcess::giveUp()
{
    shutdown(m_program.socket, SHUT_RDWR);
}

bool DecoderProcess::hasEnded() const
{
    pollfd state{m_program.socket, 0, 0};
    return m_hasEnded || poll(&state, 1, 0) > 0;    // it may have been killed while nobody asked it
}

bool DecoderProcess::hasDiedOf(quint32 file) const
{
    return m_hasEnded && m_culprit == file;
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

void DecoderProcess::refuse(const QString &name)
{
    const QMutexLocker lock(&s_lock);
    s_refused.insert(name);
}

bool DecoderProcess::isRefused(const QString &name)
{
    const QMutexLocker lock(&s_lock);
    return s_refused.contains(name);
}

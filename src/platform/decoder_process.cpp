#include "decoder_process.h"

#include "apart/message_socket.h"

#include <QCoreApplication>

#include <cerrno>

#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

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

SmallProgram &program()
{
    static auto *const s_program = new SmallProgram(SmallProgram::Decoder);         // threads may still read while this one ends
    return *s_program;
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

bool DecoderProcess::isPossible()
{
    const DecoderProcess one;
    return program().deathOf(one.m_number).code != 0;
}

DecoderProcess::DecoderProcess() : m_socket(program().start(m_number))
{
    for (const int way : {SO_RCVTIMEO, SO_SNDTIMEO})
        setsockopt(m_socket, SOL_SOCKET, way, &s_longestSilence, sizeof s_longestSilence);
}

DecoderProcess::~DecoderProcess()
{
    close(m_socket);
    program().end(m_number);
}

bool DecoderProcess::ask(const Request &request, int handle, void *answer, size_t size)
{
    const QMutexLocker lock(&m_asking);
    if (m_hasEnded)
        return false;
    if (isHungUp(m_socket) || !sendMessage(m_socket, request, handle)) {
        learnEnd();
        m_hasEnded = true;
        return false;
    }
    if (request.kind == Request::OpenAnimation || request.kind == Request::OpenPicture)
        ++m_files;
    ++s_waiting;
    const ssize_t received = TEMP_FAILURE_RETRY(recv(m_socket, answer, size, 0));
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
    const SmallProgram::Death end = program().deathOf(m_number);
    if (end.code == CLD_EXITED && end.status == SmallProgram::cannotBeConfined)
        tellRefusal();
    return Trial::blameFor(end.code, end.status);
}

void DecoderProcess::forget(quint32 file)
{
    const Request request{.kind = Request::Close, .file = file};
    sendMessage(m_socket, request, -1, MSG_DONTWAIT);
}

void DecoderProcess::giveUp()
{
    m_isGivenUp = true;
    shutdown(m_socket, SHUT_RDWR);
}

bool DecoderProcess::hasEnded() const
{
    pollfd state{m_socket, 0, 0};
    return m_hasEnded || poll(&state, 1, 0) > 0;    // it may have been killed while nobody asked it
}

bool DecoderProcess::isAnyAsked()
{
    return s_waiting > 0;
}

bool DecoderProcess::isRefused()
{
    return s_isRefused;
}

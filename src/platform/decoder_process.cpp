#include "decoder_process.h"

#include <QFileInfo>
#include <QSet>

#include <cerrno>
#include <cstring>

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace decoder;

namespace {

constexpr timeval s_longestSilence{60, 0};          // it limits its own time; this is for one that only sleeps

QMutex s_lock;
QSet<QString> s_refused;
std::atomic<int> s_waiting = 0;

// The file that lay beside the program when it started: an update may put another one in its place.
int programFile()
{
    static const int s_file = [] {
        const QFileInfo program(QFile::symLinkTarget(QStringLiteral("/proc/self/exe")));
        return open(QFile::encodeName(program.path() + "/kolta-decoder").constData(), O_PATH | O_CLOEXEC);
    }();
    return s_file;
}

pid_t run(int socket)
{
    const QByteArray program = "/proc/self/fd/" + QByteArray::number(programFile());
    posix_spawn_file_actions_t handles;
    posix_spawn_file_actions_init(&handles);
    posix_spawn_file_actions_adddup2(&handles, socket, socketHandle);
    char name[] = "kolta-decoder";
    char *const arguments[] = {name, nullptr};
    pid_t process = -1;
    const int error = posix_spawn(&process, program.data(), &handles, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&handles);
    if (error == 0)
        return process;
    qWarning("no picture is shown: kolta-decoder can't be started: %s", std::strerror(error));
    return -1;
}

bool send(int socket, const Request &request, int handle)
{
    iovec place{const_cast<Request *>(&request), sizeof request};
    alignas(cmsghdr) char extras[CMSG_SPACE(sizeof handle)] = {};
    msghdr message{.msg_iov = &place, .msg_iovlen = 1, .msg_control = extras, .msg_controllen = sizeof extras};
    cmsghdr *extra = CMSG_FIRSTHDR(&message);
    extra->cmsg_level = SOL_SOCKET;
    extra->cmsg_type = SCM_RIGHTS;
    extra->cmsg_len = CMSG_LEN(sizeof handle);
    std::memcpy(CMSG_DATA(extra), &handle, sizeof handle);
    return sendmsg(socket, &message, MSG_NOSIGNAL) == sizeof request;
}

bool isHungUp(int socket)
{
    pollfd state{socket, POLLIN, 0};
    return poll(&state, 1, 0) > 0;                  // nothing comes that wasn't asked for
}

} // namespace

DecoderProcess::DecoderProcess()
{
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets) == 0) {
        m_socket = sockets[0];
        for (const int way : {SO_RCVTIMEO, SO_SNDTIMEO})
            setsockopt(m_socket, SOL_SOCKET, way, &s_longestSilence, sizeof s_longestSilence);
        m_process = run(sockets[1]);
        close(sockets[1]);
    }
    m_hasEnded = m_process < 0;
}

DecoderProcess::~DecoderProcess()
{
    if (m_socket >= 0)
        close(m_socket);
    if (m_process < 0)
        return;
    kill(m_process, SIGKILL);
    waitpid(m_process, nullptr, 0);
}

bool DecoderProcess::ask(const Request &request, int handle, void *answer, size_t size)
{
    const QMutexLocker lock(&m_asking);
    if (m_hasEnded || isHungUp(m_socket) || !send(m_socket, request, handle)) {
        m_hasEnded = true;
        return false;
    }
    ++s_waiting;
    const ssize_t received = TEMP_FAILURE_RETRY(recv(m_socket, answer, size, 0));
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
    ::send(m_socket, &request, sizeof request, MSG_NOSIGNAL | MSG_DONTWAIT);
}

void DecoderProcess::giveUp()
{
    shutdown(m_socket, SHUT_RDWR);
}

bool DecoderProcess::hasEnded() const
{
    pollfd state{m_socket, 0, 0};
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

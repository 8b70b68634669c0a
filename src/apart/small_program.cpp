#include "small_program.h"

#include "message_socket.h"

#include <QFile>
#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>

#include <array>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <utility>
#include <vector>

#include <fcntl.h>
#include <linux/landlock.h>
#include <linux/seccomp.h>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr std::array s_names{"kolta-decoder", "kolta-player", "kolta-room", "kolta-ffmpeg", "media-core/media-core.so"};
constexpr timeval s_longestSilence{0, 500'000};     // the first process does nothing that takes long

pid_t run(SmallProgram::File file, int socket)
{
    const QByteArray program = "/proc/self/fd/" + QByteArray::number(SmallProgram::handleOf(file));
    posix_spawn_file_actions_t handles;
    posix_spawn_file_actions_init(&handles);
    posix_spawn_file_actions_adddup2(&handles, socket, SmallProgram::socketHandle);
    char *const arguments[] = {const_cast<char *>(s_names[file]), nullptr};
    QByteArrayList variables;
    for (const QString &one : SmallProgram::environment())
        variables.append(one.toLocal8Bit());
    std::vector<char *> environment;
    for (QByteArray &one : variables)
        environment.push_back(one.data());
    environment.push_back(nullptr);
    pid_t process;
    const int error = posix_spawn(&process, program.data(), &handles, nullptr, arguments, environment.data());
    posix_spawn_file_actions_destroy(&handles);
    if (error == 0)
        return process;
    qWarning("%s can't be started: %s", s_names[file], std::strerror(error));
    return -1;
}

} // namespace

bool SmallProgram::canBeConfined()
{
    constexpr std::uint32_t refusal = SECCOMP_RET_ERRNO;
    return syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION) > 0
        && syscall(SYS_seccomp, SECCOMP_GET_ACTION_AVAIL, 0, &refusal) == 0;
}

// All are looked for when the first one starts, which is when this program does.
int SmallProgram::handleOf(File file)
{
    static const auto s_handles = [] {
        const QString folder = QFileInfo(QFile::symLinkTarget(QStringLiteral("/proc/self/exe"))).path();
        std::array<int, s_names.size()> handles;
        for (size_t i = 0; i < handles.size(); ++i)
            handles[i] = open(QFile::encodeName(folder + '/' + QLatin1String(s_names[i])).constData(), O_PATH | O_CLOEXEC);
        return handles;
    }();
    return s_handles[file];
}

QStringList SmallProgram::environment()
{
    static const QRegularExpression s_needed(QStringLiteral("^(HOME|LANG|(LC|LD|QT|XDG|PULSE|PIPEWIRE|ALSA|SSL_CERT|ASAN)_\\w+|\\w+_proxy)="),
                                             QRegularExpression::CaseInsensitiveOption);
    return QProcess::systemEnvironment().filter(s_needed);
}

std::uint32_t SmallProgram::newNumber()
{
    static std::atomic<std::uint32_t> s_copies = 0;
    return ++s_copies;
}

bool SmallProgram::isRunning() const
{
    pollfd state{m_socket, 0, 0};
    return m_first > 0 && poll(&state, 1, 0) == 0;
}

void SmallProgram::leave()
{
    close(std::exchange(m_socket, -1));
    if (m_first < 0)
        return;
    kill(m_first, SIGKILL);
    waitpid(std::exchange(m_first, -1), nullptr, 0);
}

void SmallProgram::load()
{
    leave();
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets) < 0)
        return;
    m_first = run(m_file, sockets[1]);
    m_socket = sockets[0];
    close(sockets[1]);
    setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &s_longestSilence, sizeof s_longestSilence);
}

int SmallProgram::start(std::uint32_t copy)
{
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets) < 0)
        return -1;
    const std::lock_guard lock(m_mutex);
    if (!isRunning())
        load();
    sendMessage(m_socket, Order{Order::Start, copy}, sockets[1], MSG_DONTWAIT);
    close(sockets[1]);
    return sockets[0];
}

void SmallProgram::end(std::uint32_t copy)
{
    const std::lock_guard lock(m_mutex);
    if (!sendMessage(m_socket, Order{Order::End, copy}, -1, MSG_DONTWAIT))
        leave();
}

// Nobody has seen it when the first process has gone, too.
SmallProgram::Death SmallProgram::deathOf(std::uint32_t copy)
{
    const std::lock_guard lock(m_mutex);
    if (!sendMessage(m_socket, Order{Order::Mourn, copy}, -1, MSG_DONTWAIT))
        return {copy};
    for (Death death{};;) {                         // an answer may have come too late for the one before
        const ssize_t size = TEMP_FAILURE_RETRY(recv(m_socket, &death, sizeof death, 0));
        if (size < 0)
            return {copy, CLD_KILLED, SIGKILL};     // one that has taken much memory takes long to end
        if (size != sizeof death)
            return {copy};
        if (death.copy == copy)
            return death;
    }
}

#include "small_program.h"

#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>

#include <array>
#include <cerrno>
#include <cstring>
#include <vector>

#include <fcntl.h>
#include <spawn.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr std::array s_names{"kolta-decoder", "kolta-player", "kolta-room", "media-core/media-core.so"};

// All are looked for when the first one starts, which is when this program does.
int fileOf(size_t name)
{
    static const auto s_files = [] {
        const QString folder = QFileInfo(QFile::symLinkTarget(QStringLiteral("/proc/self/exe"))).path();
        std::array<int, s_names.size()> files;
        for (size_t i = 0; i < files.size(); ++i)
            files[i] = open(QFile::encodeName(folder + '/' + QLatin1String(s_names[i])).constData(), O_PATH | O_CLOEXEC);
        return files;
    }();
    return s_files[name];
}

// What they need of the user's variables. Others may hold passwords.
std::vector<char *> environment()
{
    static const QRegularExpression s_needed(QStringLiteral("^(HOME|LANG|(LC|LD|QT|XDG|PULSE|PIPEWIRE|ALSA|SSL_CERT|ASAN)_\\w+|\\w+_proxy)="),
                                             QRegularExpression::CaseInsensitiveOption);
    std::vector<char *> needed;
    for (char **one = environ; *one; ++one) {
        if (s_needed.match(QString::fromLocal8Bit(*one)).hasMatch())
            needed.push_back(*one);
    }
    needed.push_back(nullptr);
    return needed;
}

} // namespace

int SmallProgram::mediaCore()
{
    return fileOf(s_names.size() - 1);
}

SmallProgram SmallProgram::start(Name name)
{
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets) < 0)
        return {};
    const QByteArray program = "/proc/self/fd/" + QByteArray::number(fileOf(name));
    posix_spawn_file_actions_t handles;
    posix_spawn_file_actions_init(&handles);
    posix_spawn_file_actions_adddup2(&handles, sockets[1], socketHandle);
    char *const arguments[] = {const_cast<char *>(s_names[name]), nullptr};
    SmallProgram started{.socket = sockets[0]};
    const int error = posix_spawn(&started.process, program.data(), &handles, nullptr, arguments, environment().data());
    posix_spawn_file_actions_destroy(&handles);
    close(sockets[1]);
    if (error == 0)
        return started;
    qWarning("%s can't be started: %s", s_names[name], std::strerror(error));
    close(sockets[0]);
    return {};
}

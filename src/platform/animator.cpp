#include "animator.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QFile>
#include <QFileInfo>

#include <cerrno>
#include <cstring>

#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace animator;

namespace {

constexpr timeval s_longestSilence{60, 0};          // it limits its own time; this is for one that only sleeps

// Memory that neither side can make smaller below the other.
int sharedMemory()
{
    const int memory = memfd_create("frames", MFD_CLOEXEC | MFD_ALLOW_SEALING);
    if (memory >= 0 && ftruncate(memory, memorySize) == 0)
        fcntl(memory, F_ADD_SEALS, F_SEAL_SHRINK | F_SEAL_GROW | F_SEAL_SEAL);
    return memory;
}

pid_t run(const QByteArray &program, int socket, int memory)
{
    posix_spawn_file_actions_t handles;
    posix_spawn_file_actions_init(&handles);
    posix_spawn_file_actions_adddup2(&handles, socket, socketHandle);
    posix_spawn_file_actions_adddup2(&handles, memory, memoryHandle);
    char *const arguments[] = {const_cast<char *>(program.data()), nullptr};
    pid_t process = -1;
    const int error = posix_spawn(&process, program.data(), &handles, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&handles);
    if (error == 0)
        return process;
    qWarning("nothing moves: %s can't be started: %s", program.data(), std::strerror(error));
    return -1;
}

// Another file may come to lie there.
QString nameOf(const QString &path)
{
    return path + QString::number(QFileInfo(path).lastModified().toMSecsSinceEpoch());
}

} // namespace

Animator::~Animator()
{
    end();
}

bool Animator::start()
{
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, sockets) != 0)
        return false;
    const int memory = sharedMemory();
    void *const shared = mmap(nullptr, memorySize, PROT_READ | PROT_WRITE, MAP_SHARED, memory, 0);
    if (shared != MAP_FAILED) {
        m_memory = static_cast<uchar *>(shared);
        m_process = run(QFile::encodeName(QCoreApplication::applicationDirPath() + "/kolta-animator"), sockets[1], memory);
    }
    ::close(memory);
    ::close(sockets[1]);
    setsockopt(sockets[0], SOL_SOCKET, SO_RCVTIMEO, &s_longestSilence, sizeof s_longestSilence);
    const QMutexLocker lock(&m_mutex);
    m_socket = sockets[0];
    return m_process > 0;
}

void Animator::end()
{
    {
        const QMutexLocker lock(&m_mutex);
        m_open.clear();
        if (m_socket >= 0)
            ::close(std::exchange(m_socket, -1));
    }
    if (m_memory)
        munmap(std::exchange(m_memory, nullptr), memorySize);
    if (m_process > 0) {
        kill(m_process, SIGKILL);
        waitpid(std::exchange(m_process, -1), nullptr, 0);
    }
}

// None when it has died over it, or nobody waits any more.
std::optional<Answer> Animator::ask(const Request &request)
{
    const std::stop_callback giveUp(m_stop, [this] { shutdown(m_socket, SHUT_RDWR); });
    Answer answer;
    const bool isAnswered = send(m_socket, &request, sizeof request, MSG_NOSIGNAL) == sizeof request
        && TEMP_FAILURE_RETRY(recv(m_socket, &answer, sizeof answer, 0)) == sizeof answer;
    return isAnswered ? std::optional(answer) : std::nullopt;
}

Animator::Film Animator::draw(quint32 file, const QString &path, const QList<int> &frames, QSize pixels)
{
    // It may die of another file that it holds. Alone, this one shows whether it can be drawn.
    for (int attempt = 0; attempt < 2; ++attempt) {
        if (m_process < 0 && !start()) {
            end();
            return {};
        }
        if (const auto film = tryToDraw(file, path, frames, pixels))
            return *film;
        end();
        if (m_stop.stop_requested())
            return {};
    }
    qInfo("an animation can't be drawn");
    m_refused.insert(nameOf(path));
    return {};
}

std::optional<Animator::Film> Animator::tryToDraw(quint32 file, const QString &path, const QList<int> &frames, QSize pixels)
{
    Film film = known(file);
    if (film.frameCount == 0) {
        QFile content(path);
        if (m_refused.contains(nameOf(path)) || !content.open(QIODevice::ReadOnly) || content.size() > qint64(memorySize))
            return Film();
        const qint64 size = content.read(reinterpret_cast<char *>(m_memory), memorySize);
        const auto opened = ask({.kind = Request::Open, .file = file, .size = std::uint32_t(std::max<qint64>(0, size))});
        if (!opened)
            return std::nullopt;
        film = {int(std::min<std::uint32_t>(opened->count, INT_MAX)), opened->rate, {}};
        if (film.frameCount == 0)
            return film;
        const QMutexLocker lock(&m_mutex);
        m_open.insert(file, film);
    }
    if (frames.isEmpty())
        return film;

    const qsizetype size = 4 * qsizetype(pixels.width()) * pixels.height();
    Request request{.kind = Request::Draw, .file = file, .width = std::uint32_t(pixels.width()), .height = std::uint32_t(pixels.height())};
    request.count = std::uint32_t(std::min({frames.size(), qsizetype(request.frames.size()), qsizetype(memorySize) / size}));
    std::copy_n(frames.begin(), request.count, request.frames.begin());
    const auto drawn = ask(request);
    if (!drawn)
        return std::nullopt;
    for (std::uint32_t i = 0; i < std::min(drawn->count, request.count); ++i) {
        film.frames.append(QImage(pixels, QImage::Format_ARGB32_Premultiplied));
        std::memcpy(film.frames.last().bits(), m_memory + i * size, size_t(size));
    }
    return film;
}

Animator::Film Animator::known(quint32 file)
{
    const QMutexLocker lock(&m_mutex);
    return m_open.value(file);
}

void Animator::forget(quint32 file)
{
    const QMutexLocker lock(&m_mutex);
    const Request request{.kind = Request::Close, .file = file};
    if (m_open.remove(file))
        send(m_socket, &request, sizeof request, MSG_NOSIGNAL | MSG_DONTWAIT);
}
